import type { PackList } from '@vandrel/shared/wire/packs'
import { apiRequest } from '../client'

/** Ready-made sets of folders, forms and workflows for a trade. */
export const packsApi = {
  list: (signal?: AbortSignal) => apiRequest<PackList>('GET', '/api/packs', { signal }),
}
