/*
 * Covers the record of a single document: accesses, trash, legal holds, retention decisions,
 * versions, dates and checks. Where a change must not happen twice, `post` gets a lookup built on
 * the reads of the same object: the protection answers for trash, restore and holds, the version
 * list for uploads and restored versions. Bulk trash looks at every id by itself and goes on with
 * those that are left. The helpers above `docRecordApi` refer to it before it is defined, which
 * works because they use it only once they are called.
 */
import type {
  AccessPurpose,
  BookingPeriodInfo,
  DocumentAccessLog,
  DocumentProtection,
  DocumentVersion,
  DocumentVersionList,
  InvoiceRequirementsCheck,
  PurgeDecision,
  PurgeDecisionResult,
  SimilarDocument,
  TrashManyResult,
  VersionComparison,
} from '@vandrel/shared/wire/documentRecord'
import { reportUnless } from '@/platform/failures'
import { apiRequest } from '../client'
import { isApiError } from '../errors'
import { fewAtOnce } from '../fewAtOnce'
import { formOf } from '../formOf'
import { path } from '../path'
import { inList, isMadeFrom, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'
import { withRest } from '../withRest'
import { api } from './api'

/**
 * Bulk trash needs one protection request per id to see what is done, so `trashedOf` passes this
 * limit to `fewAtOnce`.
 */
const LOOKS_AT_ONCE = 8

/**
 * One lookup for both directions. With `isWanted` true it finds a document that has a `trash`
 * entry, with false one that has none; in the opposite state it gives undefined, so the change
 * counts as not made yet.
 */
const whenTrashed = (id: string, isWanted: boolean) => ({
  async find() {
    const protection = await docRecordApi.loadProtection(id)
    return !!protection.trash === isWanted ? protection : undefined
  },
})

/**
 * Asks again about each id and keeps those that are in the trash now. They are added as the
 * answers arrive, so the order can differ from `ids`.
 */
async function trashedOf(ids: readonly string[]) {
  const trashed: string[] = []
  await fewAtOnce(LOOKS_AT_ONCE, ids, async (id) => {
    if (await whenTrashed(id, true).find()) trashed.push(id)
  })
  return trashed
}

/** The version that holds a file since then. */
const newVersion = (
  id: string,
  fileIn: (versions: readonly DocumentVersion[]) => Pick<DocumentVersion, 'fileName' | 'sizeBytes'>,
) => ({
  // `fileIn` gets the loaded list because a restore learns the expected file only from it, while
  // an upload knows it beforehand.
  async find(since: number) {
    const versions = await docRecordApi.loadVersions(id)
    const { fileName, sizeBytes } = fileIn(versions.items)
    // Name and size alone would also fit an older version with the same file. The match must
    // therefore be the current one and made since then.
    const isThere = versions.items.some(isMadeFrom({ current: true, fileName, sizeBytes }, since))
    return isThere ? versions : undefined
  },
})

/** What only the document's own screen asks: accesses, protection, versions, dates and checks. */
export const docRecordApi = {
  /** Nobody waits for it, and a note that is lost must not disturb the download it tells of. */
  recordAccess: async (id: string, purpose: AccessPurpose) => {
    try {
      await post(path`/api/documents/${id}/access`, { purpose }, 'same')
    } catch (error) {
      // The error goes to `reportUnless` and is not thrown again, so the promise resolves even
      // when the note fails. `isApiError` names the kind of failure that is expected here.
      reportUnless(error, isApiError)
    }
  },
  loadAccessLog: (id: string, signal?: AbortSignal) =>
    apiRequest<DocumentAccessLog>('GET', path`/api/documents/${id}/access`, { signal }).then(usableRecord),

  loadProtection: (id: string, signal?: AbortSignal): Promise<DocumentProtection> =>
    apiRequest<DocumentProtection>('GET', path`/api/documents/${id}/protection`, { signal }).then(
      usableRecord,
    ),
  trashDocument: (id: string, reason: string) =>
    post(path`/api/documents/${id}/trash`, reason ? { reason } : {}, whenTrashed(id, true)),
  /** Takes at most 200 ids. */
  trashMany: (ids: readonly string[], reason?: string): Promise<TrashManyResult> =>
    post<TrashManyResult>(
      '/api/documents/trash-many',
      { ids, confirm: true, ...(reason && { reason }) },
      withRest(
        ids,
        () => trashedOf(ids),
        async (left, done) => {
          // Everything was trashed already, so no further request is needed, and nothing is known
          // to be skipped.
          if (left.length === 0) return { trashed: done, skipped: [] }
          // Calls itself with the rest, so this second request has the same lookup if its answer
          // is lost, too. With a done and b and c left, an answer that trashes b and skips c
          // becomes trashed [a, b] and skipped [c].
          const { trashed, skipped } = await docRecordApi.trashMany(left, reason)
          return { trashed: [...done, ...trashed], skipped }
        },
      ),
    ),
  restoreDocument: (id: string) => post(path`/api/documents/${id}/restore`, {}, whenTrashed(id, false)),
  // The hold is looked up among the document's `holds` by reason and scope, so one with the same
  // reason but another scope isn't mistaken for it.
  setLegalHold: (id: string, reason: string) =>
    post(
      path`/api/documents/${id}/legal-hold`,
      { reason },
      inList(async () => (await docRecordApi.loadProtection(id)).holds, { reason, scope: 'document' }),
    ),
  releaseLegalHold: (holdId: string, note: string) =>
    post(path`/api/legal-holds/${holdId}/release`, { note }, 'same'),
  // The endpoint takes a list of decisions; this sends a list of one, and the answer is a list as
  // well.
  decidePurgeReview: (taskId: string, documentId: string, decision: PurgeDecision) =>
    post<{ results: PurgeDecisionResult[] }>(
      path`/api/retention/purge-review/${taskId}/decide`,
      { decisions: [{ documentId, decision }] },
      'same',
    ),

  loadVersions: (id: string, signal?: AbortSignal): Promise<DocumentVersionList> =>
    apiRequest<DocumentVersionList>('GET', path`/api/documents/${id}/versions`, { signal }).then(
      usableRecord,
    ),
  // The note is trimmed first, so a blank one is left out of the form. The body is undefined
  // because the form carries everything, and the time limit is two minutes.
  uploadVersion: (id: string, file: File, note = '') =>
    post<{ current: number }>(
      path`/api/documents/${id}/versions`,
      undefined,
      newVersion(id, () => ({ fileName: file.name, sizeBytes: file.size })),
      { form: formOf({ note: note.trim(), file }), timeoutMs: 120_000 },
    ),
  // `versionNo` must be in the document's version list, because the lookup takes the expected name
  // and size from that entry and then checks them against the current version.
  restoreVersion: (id: string, versionNo: number) =>
    post(
      path`/api/documents/${id}/versions/${versionNo}/restore`,
      {},
      newVersion(id, (versions) => versions.find((one) => one.versionNo === versionNo)!),
    ),
  compareVersions: (id: string, versionNo: number) =>
    apiRequest<VersionComparison>('GET', path`/api/documents/${id}/versions/${versionNo}/compare`, {
      timeoutMs: 60_000,
    }),

  // Bank tasks are closed through the general task actions: 'done' carries the note as its
  // payload, 'dismiss' has none.
  confirmBankTask: (taskId: string, note: string) =>
    api.tasks.action(taskId, { actionId: 'done', payload: { note } }),
  dismissBankTask: (taskId: string) => api.tasks.action(taskId, { actionId: 'dismiss' }),

  /** `null` goes back to the day of the capture. */
  setReceivedDate: (id: string, date: string | null) =>
    apiRequest('PUT', path`/api/documents/${id}/received`, { body: { date } }),
  loadInvoiceCheck: (id: string, signal?: AbortSignal) =>
    apiRequest<InvoiceRequirementsCheck>('GET', path`/api/documents/${id}/ustg14`, { signal }),
  loadBookingPeriod: (id: string, signal?: AbortSignal) =>
    apiRequest<BookingPeriodInfo>('GET', path`/api/documents/${id}/booking-period`, { signal }).then(
      usableRecord,
    ),
  /** `null` goes back to the automatic month. */
  setBookingPeriod: (id: string, period: string | null) =>
    apiRequest<BookingPeriodInfo>('PUT', path`/api/documents/${id}/booking-period`, { body: { period } }),
  loadSimilarDocuments: (id: string, signal?: AbortSignal) =>
    apiRequest<{ items: SimilarDocument[] }>('GET', path`/api/documents/${id}/similar`, { signal }).then(
      usablePage,
    ),
}
