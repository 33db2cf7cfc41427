/*
 * Reads the lookup lists and their entries, saves a cost centre, and imports entries from CSV in
 * two steps. `preview` sends the whole text and `confirm` only an import id, so the rows don't
 * travel a second time. Reads and import steps hand their answers through `usablePage` or
 * `usableRecord`; `saveCostCenter` returns what `post` gives.
 */
import type {
  LookupEntryPage,
  LookupImportPreview,
  LookupImportResult,
  LookupList,
  LookupListKey,
  LookupMapping,
} from '@vandrel/shared/wire/lookups'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

const IMPORT_TIMEOUT_MS = 60_000

/** The firm's suppliers and cost centres. */
export const lookupsApi = {
  lists: (signal?: AbortSignal) =>
    apiRequest<{ items: LookupList[] }>('GET', '/api/lookups', { signal }).then(usablePage),
  // An empty `q` is turned into undefined, so a cleared search box asks the same as no search.
  entries: (list: LookupListKey, q?: string, signal?: AbortSignal) =>
    apiRequest<LookupEntryPage>('GET', path`/api/lookups/${list}/entries`, {
      query: { q: q || undefined },
      signal,
    }).then(usablePage),
  saveCostCenter: (code: string, name: string) =>
    post('/api/lookups/kostenstellen/entries', { code, name }, 'same'),
  /** Reads the text of a CSV file; nothing changes until it is confirmed. */
  preview: (list: LookupListKey, csv: string, mapping?: LookupMapping) =>
    post<LookupImportPreview>(
      path`/api/lookups/${list}/import/preview`,
      { csv, ...(mapping && { mapping }) },
      'same',
      { timeoutMs: IMPORT_TIMEOUT_MS },
    ).then(usableRecord),
  confirm: (importId: string) =>
    post<LookupImportResult>(path`/api/lookups/imports/${importId}/confirm`, undefined, 'same', {
      timeoutMs: IMPORT_TIMEOUT_MS,
    }).then(usableRecord),
}
