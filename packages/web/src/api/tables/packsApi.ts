import type { PackApplication, PackItem, PackList } from '@vandrel/shared/wire/packs'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

/** Ready-made sets of folders, forms and workflows for a trade. */
export const packsApi = {
  list: (signal?: AbortSignal) => apiRequest<PackList>('GET', '/api/packs', { signal }),
  apply: (packId: string) =>
    post<PackApplication>(path`/api/packs/${packId}/apply`, {}, 'same', { timeoutMs: 90_000 }).then(
      usableRecord,
    ),
  /** The kinds of documents and the deadline rules of an applied pack. */
  items: (packId: string, signal?: AbortSignal) =>
    apiRequest<{ items: PackItem[] }>('GET', path`/api/packs/${packId}/items`, { signal }).then(usablePage),
  setItem: (packId: string, { kind, key, enabled }: Pick<PackItem, 'kind' | 'key' | 'enabled'>) =>
    apiRequest<PackItem>('PATCH', path`/api/packs/${packId}/items`, { body: { kind, key, enabled } }).then(
      usableRecord,
    ),
}
