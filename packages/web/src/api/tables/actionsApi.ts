import type { ActionLibrary } from '@vandrel/shared/wire/actions'
import { apiRequest } from '../client'
import type { Query } from '../serverAddress'

export const actionsApi = {
  library: (query: Query = {}, signal?: AbortSignal) =>
    apiRequest<ActionLibrary>('GET', '/api/actions/library', { query, signal }),
}
