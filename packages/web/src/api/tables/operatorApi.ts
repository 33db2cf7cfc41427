/*
 * Starts a demo session, handles the confirmation mail and sample data, and serves the operator's
 * own pages under `/api/dev`. Most changes go through the shared helper `act`, which leaves the
 * answer untyped and unchecked. Only the demo start passes `auth: false`, since it is the call
 * that yields a session.
 */
import type { DevHandbook, LegalText, OperatorDetails, OperatorStatus } from '@vandrel/shared/wire/operator'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'

const act = (address: string, body: object) => post<unknown>(address, body, 'same')

/** What the operator of a server offers, and the pages from which he runs it. */
export const operatorApi = {
  /** A session in the public demo firm. */
  demoStart: () => post<AuthSession>('/api/demo/start', {}, 'same', { auth: false }).then(usableRecord),
  confirmStatus: () => apiRequest<unknown>('GET', '/api/auth/confirm/status'),
  confirmResend: () => act('/api/auth/confirm/resend', {}),
  addSamples: () => act('/api/sample-data', { confirm: true }),
  // `confirm: true` is filled in here, so any question to the user has to come before the call.
  removeSamples: () => act('/api/sample-data/remove', { confirm: true }),

  betrieb: (signal?: AbortSignal) =>
    apiRequest<OperatorStatus>('GET', '/api/dev/betrieb', { signal }).then(usableRecord),
  backupNow: () => act('/api/dev/betrieb/sicherung', { confirm: true }),
  saveOperator: (details: Partial<OperatorDetails>) =>
    apiRequest<unknown>('PUT', '/api/dev/betrieb/angaben', { body: details }),
  // The version is sent with the id, so the confirmation names one wording of the text and not
  // just the text.
  confirmLegal: ({ id, version }: Pick<LegalText, 'id' | 'version'>) =>
    act(path`/api/dev/betrieb/rechtstexte/${id}/freigeben`, { confirm: true, version }),
  resolveError: (fingerprint: string) => act(path`/api/dev/betrieb/fehler/${fingerprint}/erledigt`, {}),

  // Allowed a full minute, and returned without the `usableRecord` check that `betrieb` makes.
  handbook: (signal?: AbortSignal) =>
    apiRequest<DevHandbook>('GET', '/api/dev/handbuch', { signal, timeoutMs: 60_000 }),
}
