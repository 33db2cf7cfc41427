/*
 * Offers typed calls for absences, sick notes, leave balances, profiles and the rules behind them.
 * Calls that enter, cancel or decide an absence, or send a notice, give post a lookup that reads
 * the present state back and tells whether the request has already taken effect. For a new entry
 * it searches the team's range, for a cancellation or decision it reads the one absence, and for a
 * notice the balance. Each lookup yields undefined when it finds no such effect. The certificate
 * upload has no lookup and passes 'same'.
 */
import type { AbsencePolicy as AbsenceRules, SickNoteStatus } from '@vandrel/shared'
import type {
  Absence,
  AbsenceBalance,
  AbsencePolicy,
  AbsencePreview,
  AbsenceProfile,
  AbsenceRequest,
  BalanceChanges,
  ProfileChanges,
  SickNoteInfo,
  SickReport,
  SickReportResult,
  TeamAbsenceRange,
  TodayAbsentEntry,
} from '@vandrel/shared/wire/absences'
import { apiRequest } from '../client'
import { formOf } from '../formOf'
import { path } from '../path'
import { isMadeFrom, post } from '../post'
import { sessionOwner } from '../session'
import { usableList, usablePage, usableRecord } from '../usableAnswer'

const UPLOAD_TIMEOUT_MS = 120_000

/**
 * The preview calls its days from and to, where a request has start and end, so a request has to
 * be translated first.
 */
export type PreviewQuery = Pick<AbsenceRequest, 'kind' | 'startHalf' | 'endHalf' | 'userId'> & {
  from: string
  to: string
}

const team = (from: string, to: string, signal?: AbortSignal) =>
  apiRequest<TeamAbsenceRange>('GET', '/api/absences/team', { query: { from, to }, signal }).then(usablePage)

/** Somebody may ask again for the days of a request that was refused or withdrawn. */
const isOver = ({ status }: Absence) => status === 'rejected' || status === 'cancelled'

/** What got no answer may be entered all the same, and would be counted twice. */
async function findEntered({ kind, start, end, ...rest }: Partial<AbsenceRequest> & { start: string }) {
  // A flag left out becomes false, so that a request for whole days is not matched with a half day
  // on the same date.
  const halves = { startHalf: !!rest.startHalf, endHalf: !!rest.endHalf } // both halves of a day may be entered
  // Without an end, as in a report that leaves it open, the end is no part of the comparison. The
  // person has to be, because the range holds the absences of others too; if the request names
  // nobody, the owner of the session is meant.
  const entered = {
    kind,
    start,
    ...(end && { end }),
    ...halves,
    userId: rest.userId ?? sessionOwner()?.userId,
  }
  // With no end, the search covers the start day alone.
  const { items } = await team(start, end ?? start)
  return items.filter(isMadeFrom(entered)).find((one) => !isOver(one))
}

/** A decision is taken once: sent again, it would be refused as if a colleague had been faster. */
const nowWith = (id: string, status: Absence['status']) => ({
  // Only the status asked for counts as done. If an approval was sent and the absence now reads
  // rejected, the result is undefined, because somebody else decided otherwise. absencesApi is
  // declared further down, which works because this runs only when a request calls it.
  async find() {
    const absence = await absencesApi.get(id)
    return absence.status === status ? absence : undefined
  },
})

/** Leave, sick reports, leave accounts and the firm's rules for them. */
export const absencesApi = {
  list: (query: { from?: string; to?: string } = {}, signal?: AbortSignal) =>
    apiRequest<{ items: Absence[] }>('GET', '/api/absences', { query, signal }),
  create: (body: AbsenceRequest) =>
    post<{ absence: Absence }>('/api/absences', body, {
      // Wraps the absence in the shape the server answers with; undefined passes through when
      // nothing was found.
      async find() {
        const absence = await findEntered(body)
        return absence && { absence }
      },
    }).then(usableRecord),
  reportSick: (body: SickReport) =>
    post<SickReportResult>('/api/absences/sick', body, {
      // The lookup does not work out overlaps, so a null from here does not prove that no leave is
      // affected.
      async find() {
        const absence = await findEntered(body)
        return absence && { absence, overlapsVacation: null }
      },
    }).then(usableRecord),
  preview: (query: PreviewQuery, signal?: AbortSignal) =>
    apiRequest<AbsencePreview>('GET', '/api/absences/preview', { query, signal }).then(usableRecord),
  team,
  today: (signal?: AbortSignal) =>
    apiRequest<{ items: TodayAbsentEntry[] }>('GET', '/api/absences/today', { signal }).then(usablePage),

  get: (id: string, signal?: AbortSignal): Promise<Absence> =>
    apiRequest<Absence>('GET', path`/api/absences/${id}`, { signal }).then(usableRecord),
  update: (id: string, body: { expectedEnd: string | null }) =>
    apiRequest<unknown>('PATCH', path`/api/absences/${id}`, { body }),
  cancel: (id: string) => post<unknown>(path`/api/absences/${id}/cancel`, {}, nowWith(id, 'cancelled')),
  // The lookup follows the decision: approve true looks for approved, false for rejected.
  decide: (id: string, body: { approve: boolean; note?: string }) =>
    post<unknown>(
      path`/api/absences/${id}/decide`,
      body,
      nowWith(id, body.approve ? 'approved' : 'rejected'),
    ),

  sick: (id: string, signal?: AbortSignal) =>
    apiRequest<SickNoteInfo>('GET', path`/api/absences/${id}/sick`, { signal }),
  patchSick: (id: string, body: { certificateStatus: SickNoteStatus }) =>
    apiRequest<unknown>('PATCH', path`/api/absences/${id}/sick`, { body }),
  // A File keeps its own name, and the name argument then has no effect. Only a bare Blob is
  // wrapped, with its type carried over. The file travels in the form, hence no body.
  uploadCertificate: (id: string, file: Blob, name = 'AU.jpg') =>
    post<unknown>(path`/api/absences/${id}/certificate`, undefined, 'same', {
      form: formOf({ file: file instanceof File ? file : new File([file], name, { type: file.type }) }),
      timeoutMs: UPLOAD_TIMEOUT_MS,
    }),

  balance: (query: { year?: number; userId?: string } = {}, signal?: AbortSignal) =>
    apiRequest<AbsenceBalance>('GET', '/api/absences/balance', { query, signal }).then(usableRecord),
  balances: (year: number, signal?: AbortSignal) =>
    apiRequest<AbsenceBalance[]>('GET', '/api/absences/balances', { query: { year }, signal }).then(
      usableList,
    ),
  patchBalance: (userId: string, year: number, body: BalanceChanges) =>
    apiRequest<AbsenceBalance>('PUT', path`/api/absences/balances/${userId}/${year}`, { body }).then(
      usableRecord,
    ),
  sendNotice: (userId: string, year: number, body: { text?: string; channel?: 'app' } = {}) =>
    post<AbsenceBalance>(path`/api/absences/balances/${userId}/${year}/notice`, body, {
      // A notice from an earlier time must not pass for this one. Both sides are milliseconds:
      // with since at 1000, a notice sent at 900 gives undefined and one at 1000 gives the
      // balance. A missing or unreadable time gives undefined too.
      async find(since) {
        const balance = await absencesApi.balance({ userId, year })
        return balance.noticeSentAt && Date.parse(balance.noticeSentAt) >= since ? balance : undefined
      },
    }).then(usableRecord),

  settings: (signal?: AbortSignal) =>
    apiRequest<AbsencePolicy>('GET', '/api/absences/settings', { signal }).then(usableRecord),
  // Sends the rules as the shared package types them and gets back the wire type, which has the
  // same name there; hence the alias in the import.
  saveSettings: (body: AbsenceRules) =>
    apiRequest<AbsencePolicy>('PUT', '/api/absences/settings', { body }).then(usableRecord),
  profiles: (signal?: AbortSignal) =>
    apiRequest<AbsenceProfile[]>('GET', '/api/absences/profiles', { signal }).then(usableList),
  saveProfile: (userId: string, body: ProfileChanges) =>
    apiRequest<AbsenceProfile>('PUT', path`/api/absences/profiles/${userId}`, { body }).then(usableRecord),
}
