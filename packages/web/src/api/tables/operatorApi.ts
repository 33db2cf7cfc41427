import type { DevHandbook, LegalText, OperatorDetails, OperatorStatus } from '@vandrel/shared/wire/operator'
import type { AuthSession } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableRecord } from '../usableAnswer'

const act = (method: 'POST' | 'PUT', address: string, body: object) =>
  apiRequest<unknown>(method, address, { body })

/** What the operator of a server offers, and the pages from which he runs it. */
export const operatorApi = {
  /** A session in the public demo firm. */
  demoStart: () =>
    apiRequest<AuthSession>('POST', '/api/demo/start', { body: {}, auth: false }).then(usableRecord),
  confirmStatus: () => apiRequest<unknown>('GET', '/api/auth/confirm/status'),
  confirmResend: () => act('POST', '/api/auth/confirm/resend', {}),
  addSamples: () => act('POST', '/api/sample-data', { confirm: true }),
  removeSamples: () => act('POST', '/api/sample-data/remove', { confirm: true }),

  betrieb: (signal?: AbortSignal) =>
    apiRequest<OperatorStatus>('GET', '/api/dev/betrieb', { signal }).then(usableRecord),
  backupNow: () => act('POST', '/api/dev/betrieb/sicherung', { confirm: true }),
  saveOperator: (details: Partial<OperatorDetails>) => act('PUT', '/api/dev/betrieb/angaben', details),
  confirmLegal: ({ id, version }: Pick<LegalText, 'id' | 'version'>) =>
    act('POST', path`/api/dev/betrieb/rechtstexte/${id}/freigeben`, { confirm: true, version }),
  resolveError: (fingerprint: string) =>
    act('POST', path`/api/dev/betrieb/fehler/${fingerprint}/erledigt`, {}),

  handbook: (signal?: AbortSignal) =>
    apiRequest<DevHandbook>('GET', '/api/dev/handbuch', { signal, timeoutMs: 60_000 }),
}
