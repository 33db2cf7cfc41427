import { apiRequest } from './client'
import type { PackList } from './records'

/** Ready-made sets of folders, forms and workflows for a trade. */
export const packsApi = {
  list: (signal?: AbortSignal) => apiRequest<PackList>('GET', '/api/packs', { signal }),
}
