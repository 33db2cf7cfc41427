/*
 * Offers typed calls for folders, document filing, dropzones, backfill, packs and learned rules.
 * Reads, patches and deletions written out here go through apiRequest; creations and other actions
 * go through post, which gets either 'same' or a lookup that searches the server for the record a
 * request may already have made. Many answers pass a usable check before the caller sees them.
 * Nothing is cached here: the two list calls kept outside the object serve both its list members
 * and the lookups of its create calls.
 */
import type { SkippedDocument } from '@vandrel/shared/wire/documentRecord'
import type {
  BackfillJournalEntry,
  BackfillPreview,
  BackfillRequest,
  DocumentFiling,
  FieldValue,
  FilingZone,
  Folder,
  FolderField,
  FolderTablePage,
  FolderTreeResponse,
} from '@vandrel/shared/wire/folders'
import type { FilingSummary } from '@vandrel/shared/wire/filingSummary'
import type { PackList } from '@vandrel/shared/wire/packs'
import { toldApart } from '@/platform/toldApart'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, isMadeFrom, post } from '../post'
import { usableList, usablePage, usableRecord } from '../usableAnswer'
import { getFolder, moveDocuments, uploadToDropzone } from './placingCalls'

/**
 * Counted in UTF-16 units, as slice counts, and after trimming: a leading space does not use up
 * one of the 200.
 */
const SEARCH_TEXT_MAX = 200
const FILTERS_MAX = 20
const ROWS_MAX = 200

export interface FolderTableQuery {
  sort?: string
  dir?: 'asc' | 'desc'
  q?: string
  filters?: readonly unknown[]
  cursor?: string | null
  limit?: number
  /** `false` leaves out what lies in subfolders. */
  subfolders?: boolean
}

/** The query of a folder table, within the limits of the server. */
export function folderTableQuery({ sort, dir, q, filters, cursor, limit, subfolders }: FolderTableQuery) {
  // Spreading a falsy value adds nothing, so whatever is unset, blank or empty stays out of the
  // query. A limit is first cut to a whole number and then held between 1 and 200: 2.7 gives 2, -3
  // gives 1 and 500 gives 200. 0 never gets that far, because it is falsy, and is left out like a
  // missing limit. The flag for subfolders is compared with false itself, so that undefined does
  // not count as a no.
  return {
    ...(sort && { sort }),
    ...(dir && { dir }),
    ...(q?.trim() && { q: q.trim().slice(0, SEARCH_TEXT_MAX) }),
    ...(filters?.length && { filters: JSON.stringify(filters.slice(0, FILTERS_MAX)) }),
    ...(cursor && { cursor }),
    ...(limit && { limit: Math.min(ROWS_MAX, Math.max(1, Math.trunc(limit))) }),
    ...(subfolders === false && { subfolders: 'false' }),
  }
}

const folders = (signal?: AbortSignal) => apiRequest<Folder[]>('GET', '/api/folders', { signal })

const zones = (signal?: AbortSignal) =>
  apiRequest<FilingZone[]>('GET', '/api/dropzones', { signal }).then(usableList)

/** Folders and their columns, the filing of documents, filing zones, packs and learned rules. */
export const ablageApi = {
  folders: {
    tree: (signal?: AbortSignal) =>
      apiRequest<FolderTreeResponse>('GET', '/api/folders/tree', { signal }).then(usablePage),
    list: folders,
    get: getFolder,
    // The total of 0 is part of the description to look for, so a folder with the same values that
    // already has another total is not meant. It comes last and wins over a total in the body.
    create: (body: object) => post<Folder>('/api/folders', body, inList(folders, { ...body, total: 0 })),
    patch: (id: string, body: object) => apiRequest<Folder>('PATCH', path`/api/folders/${id}`, { body }),
    // Contents are reported as moved. The destination can be null, so check it before reading its
    // name.
    remove: (id: string) =>
      apiRequest<{
        movedDocuments: number
        movedFolders: number
        movedTo: { id: string; name: string } | null
      }>('DELETE', path`/api/folders/${id}`),
    reorder: (body: object) => post('/api/folders/reorder', body, 'same'),
    // Callers may pass raw input, such as an untrimmed search text, since each query goes through
    // folderTableQuery first.
    table: (id: string, query: FolderTableQuery = {}, signal?: AbortSignal) =>
      apiRequest<FolderTablePage>('GET', path`/api/folders/${id}/table`, {
        query: folderTableQuery(query),
        signal,
      }).then(usablePage),
    moveDocuments,

    fields: {
      list: (folderId: string, signal?: AbortSignal) =>
        apiRequest<FolderField[]>('GET', path`/api/folders/${folderId}/fields`, { signal }),
      /** A colleague may have added the same one since those were loaded that are `known`. */
      async create(folderId: string, body: object, known: readonly FolderField[]): Promise<FolderField> {
        // One lookup serves twice: it runs at once, before anything is sent, and is then handed to
        // post. A hit on the first run is returned and no POST goes out, so the caller may receive
        // a column that somebody else made. The arrow function reads ablageApi only when it is
        // called, by which time the object is complete.
        const same = inList(() => ablageApi.folders.fields.list(folderId), body, known)
        return (await same.find(0)) ?? post(path`/api/folders/${folderId}/fields`, body, same)
      },
      patch: (folderId: string, fieldId: string, body: object) =>
        apiRequest<FolderField>('PATCH', path`/api/folders/${folderId}/fields/${fieldId}`, { body }),
      remove: (folderId: string, fieldId: string) =>
        apiRequest('DELETE', path`/api/folders/${folderId}/fields/${fieldId}`),
      reorder: (folderId: string, orderedIds: string[]) =>
        post(path`/api/folders/${folderId}/fields/reorder`, { orderedIds }, 'same'),
    },
  },

  documents: {
    // The values are the body itself, while the answer wraps them in a member of that name.
    fields: (id: string, values: object) =>
      apiRequest<{ values: Record<string, FieldValue> }>('PATCH', path`/api/documents/${id}/fields`, {
        body: values,
      }),
    ablage: (id: string, signal?: AbortSignal) =>
      apiRequest<DocumentFiling>('GET', path`/api/documents/${id}/ablage`, { signal }),
    // The answer can list skipped documents, so a call that succeeds need not have changed every
    // id it was given.
    tags: (body: { documentIds: string[]; add?: string[]; remove?: string[] }) =>
      post<{ items: { id: string; tags: string[] }[]; skipped?: SkippedDocument[] }>(
        '/api/documents/tags',
        body,
        'same',
      ),
    organize: (id: string) => post<FilingSummary>(path`/api/documents/${id}/organize`, {}, 'same'),
  },

  refile: () => post<{ moved: number }>('/api/ablage/refile', {}, 'same'),

  backfill: {
    preview: (body: BackfillRequest) =>
      post<BackfillPreview>('/api/ablage/backfill/preview', body, 'same', { timeoutMs: 90_000 }).then(
        usableRecord,
      ),
    journal: (signal?: AbortSignal) =>
      apiRequest<BackfillJournalEntry[]>('GET', '/api/ablage/journal', { signal }).then(usableList),
    // Takes the id of a journal entry, not that of a folder or document.
    undo: (entryId: string) =>
      post<{ text: string }>(path`/api/ablage/journal/${entryId}/undo`, {}, 'same', {
        timeoutMs: 60_000,
      }).then(usableRecord),
  },

  dropzones: {
    list: zones,
    /** To choose among those of all projects. */
    choices: async (signal?: AbortSignal) =>
      toldApart(await zones(signal), ({ folder }) => folder?.path.at(-2)),
    // The same address as the full list, narrowed by the case.
    forCase: (caseId: string, signal?: AbortSignal) =>
      apiRequest<FilingZone[]>('GET', '/api/dropzones', { query: { caseId }, signal }).then(usableList),
    get: (id: string, signal?: AbortSignal) =>
      apiRequest<FilingZone>('GET', path`/api/dropzones/${id}`, { signal }),
    create: (body: object) =>
      post<FilingZone>('/api/dropzones', body, {
        // Several zones may match the body, so the first match without documents is taken for the
        // new one: with counts of 3 and 0 it is the second. If each match already holds documents,
        // nothing is found.
        find: async () =>
          (await zones()).filter(isMadeFrom(body)).find(({ documentCount }) => !documentCount),
      }),
    patch: (id: string, body: object) =>
      apiRequest<FilingZone>('PATCH', path`/api/dropzones/${id}`, { body }),
    remove: (id: string) => apiRequest('DELETE', path`/api/dropzones/${id}`),
    upload: uploadToDropzone,
  },

  packs: {
    list: (signal?: AbortSignal) => apiRequest<PackList>('GET', '/api/packs', { signal }),
    apply: (packId: string) => post(path`/api/packs/${packId}/apply`, {}, 'same', { timeoutMs: 60_000 }),
  },

  learned: {
    list: (signal?: AbortSignal) => apiRequest('GET', '/api/ablage/learned', { signal }),
    remove: (all = false) =>
      apiRequest('DELETE', '/api/ablage/learned', { query: { all: all ? 'true' : '' } }),
  },
}
