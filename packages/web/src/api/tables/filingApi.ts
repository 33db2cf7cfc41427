/*
 * Sends the work on files to the server: stamping, editing pages, signing, combining, splitting,
 * export and import. Small changes go as JSON, files as forms with time limits of several minutes.
 * An export or import is a run: the starting call answers with it, and later calls name it by
 * `runId`. For an import the run is created first, then files are added and folders may be
 * proposed, and `startImport` sends the chosen mapping. Adding a stamp is the one step that first
 * looks at what colleagues have done meanwhile.
 */
import type {
  ChosenFolder,
  ExportRun,
  FolderProposal,
  ImportOptions,
  ImportRun,
} from '@vandrel/shared/wire/dataTransfer'
import type { DocumentSource } from '@vandrel/shared/wire/documents'
import type {
  CombineResult,
  DocumentStamp,
  PageEditRequest,
  PagePlace,
  SignRequest,
  SplitResult,
  SplitSuggestion,
  StampKind,
} from '@vandrel/shared/wire/documentTools'
import { overtakenBy } from '../changes'
import { apiRequest, fetchBlob } from '../client'
import { formOf } from '../formOf'
import { path } from '../path'
import { inList, isNoneOf, post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/**
 * Texts sent along with the combined files. Those that are empty don't reach the form: a `title`
 * of '' leaves no field behind.
 */
export interface CombineOptions {
  source?: DocumentSource
  title?: string | null
  caseId?: string | null
  capturedAt?: string
}

/** Work on the files themselves: stamps, pages, signatures, joining and splitting, export and import. */
export const filingApi = {
  stamps: (docId: string, signal?: AbortSignal): Promise<{ items: DocumentStamp[] }> =>
    apiRequest<{ items: DocumentStamp[] }>('GET', path`/api/documents/${docId}/stamps`, { signal }).then(
      usablePage,
    ),
  /**
   * `known` are the document's stamps so far. A colleague may have checked it, too: `byName` is the user's. But a bill is
   * paid, and comes, only once.
   */
  async addStamp(docId: string, body: { kind: StampKind }, known: readonly DocumentStamp[], byName?: string) {
    const address = path`/api/documents/${docId}/stamps`
    // Used twice: to look for a colleague's stamp before posting, and by `inList` to recognise the
    // user's own.
    const stamps = () => filingApi.stamps(docId)
    // For 'checked' this is false without a request. For other kinds it is a stamp of the same
    // kind that isn't in `known` and bears another name. The user's own is passed over here, so
    // that the lookup below can still find it after a lost answer.
    const theirs =
      body.kind !== 'checked' &&
      (await stamps()).items
        .filter(isNoneOf(known))
        .find((stamp) => stamp.kind === body.kind && stamp.byName !== byName)
    // Stops before anything is sent. If `known` is empty and the list now holds a colleague's
    // stamp of this kind, the user reads who set it instead of adding a second one.
    if (theirs)
      throw overtakenBy(address, `${theirs.byName} hat hier inzwischen schon „${theirs.label}“ gestempelt.`)
    // `byName` belongs to the comparison only, not to the body: a colleague's 'checked' stamp must
    // not pass for the user's.
    return post<DocumentStamp>(address, body, inList(stamps, { ...body, byName }, known))
  },
  moveStamp: (docId: string, stampId: string, body: PagePlace) =>
    apiRequest<DocumentStamp>('PATCH', path`/api/documents/${docId}/stamps/${stampId}`, { body }),
  removeStamp: (docId: string, stampId: string) =>
    apiRequest('DELETE', path`/api/documents/${docId}/stamps/${stampId}`),
  stampedBlob: (docId: string) => fetchBlob(path`/api/documents/${docId}/stamped`),
  setZoneAutoStamp: (zoneId: string, enabled: boolean) =>
    apiRequest('PUT', path`/api/dropzones/${zoneId}/auto-stamp`, { body: { enabled } }),

  editPages: (docId: string, body: PageEditRequest) =>
    post(path`/api/documents/${docId}/pages`, body, 'same', { timeoutMs: 120_000 }),
  sign: (docId: string, body: SignRequest) =>
    post(path`/api/documents/${docId}/sign`, body, 'same', { timeoutMs: 120_000 }),
  signature: (signal?: AbortSignal) =>
    apiRequest<{ image: string | null }>('GET', '/api/me/signature', { signal }),
  saveSignature: (image: string) => apiRequest('PUT', '/api/me/signature', { body: { image } }),
  deleteSignature: () => apiRequest('DELETE', '/api/me/signature'),

  // The keys `file0`, `file1` and so on keep the order of `files`: b.jpg before a.jpg stays that
  // way. They are spread last, so the texts come before the files in the form.
  combine: (files: readonly File[], { source, title, caseId, capturedAt }: CombineOptions = {}) =>
    post<CombineResult>('/api/documents/combine', undefined, 'same', {
      form: formOf({
        source,
        title,
        caseId,
        capturedAt,
        ...Object.fromEntries(files.map((file, i) => [`file${i}`, file])),
      }),
      timeoutMs: 180_000,
    }).then(usableRecord),
  splitSuggestion: (docId: string, signal?: AbortSignal) =>
    apiRequest<SplitSuggestion>('GET', path`/api/documents/${docId}/split-suggestion`, { signal }),
  // `keepOriginal` is sent even when the caller leaves it out, as false.
  split: (docId: string, startsAt: readonly number[], keepOriginal = false) =>
    post<SplitResult>(
      path`/api/documents/${docId}/split`,
      { startsAt, keepOriginal, confirm: true },
      'same',
      { timeoutMs: 180_000 },
    ),

  /** The latest first. */
  exports: () => apiRequest<{ items: ExportRun[] }>('GET', '/api/exports').then(usablePage),
  // Answers with the run, not with the finished export; `exportRun` asks for its state and
  // `exportLink` for the address to download from.
  startExport: () => post<ExportRun>('/api/exports', undefined, 'same').then(usableRecord),
  exportRun: (runId: string) => apiRequest<ExportRun>('GET', path`/api/exports/${runId}`),
  exportLink: (runId: string) =>
    apiRequest<{ url: string }>('GET', path`/api/exports/${runId}/link`).then(usableRecord),

  // Has to come first, because adding files, proposing folders, starting and cancelling all need
  // the id of this run.
  createImport: () => post<ImportRun>('/api/imports', undefined, 'same').then(usableRecord),
  importRun: (runId: string) => apiRequest<ImportRun>('GET', path`/api/imports/${runId}`).then(usableRecord),
  /** `relativePath` is the file's place inside a chosen folder. */
  addImportFile: (runId: string, file: File, relativePath?: string) =>
    post(path`/api/imports/${runId}/files`, undefined, 'same', {
      form: formOf({ path: relativePath, file }),
      timeoutMs: 300_000,
    }),
  // Folders without a target are dropped from the mapping: { a: 'f1', b: '' } is sent as { a: 'f1'
  // }.
  startImport: (runId: string, { mapping, skipDuplicates }: ImportOptions) =>
    post<ImportRun>(
      path`/api/imports/${runId}/start`,
      { mapping: withTarget(mapping), skipDuplicates, confirm: true },
      'same',
    ).then(usableRecord),
  cancelImport: (runId: string) =>
    post<ImportRun>(path`/api/imports/${runId}/cancel`, undefined, 'same').then(usableRecord),
  folderProposal: (runId: string) =>
    apiRequest<FolderProposal>('GET', path`/api/imports/${runId}/folder-proposal`).then(usableRecord),
  // Sends only the folders that were chosen from the proposal; the answer counts created and
  // reused ones separately.
  createProposedFolders: (runId: string, folders: readonly ChosenFolder[]) =>
    post<{ created: number; reused: number }>(
      path`/api/imports/${runId}/folder-proposal`,
      { folders, confirm: true },
      'same',
    ).then(usableRecord),
}

/** The server sorts the folders without a target by its own rules. */
export const withTarget = (mapping: ImportOptions['mapping']) =>
  Object.fromEntries(Object.entries(mapping).filter(([, folderId]) => folderId))
