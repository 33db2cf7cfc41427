import { apiRequest } from '../client'
import type { Query } from '../serverAddress'

/** An action of the library; the rest of it belongs to the screens that show actions. */
export interface LibraryAction {
  id: string
  title: string
  /** Marked for use without network. */
  offline: boolean
  [member: string]: unknown
}

export const actionsApi = {
  library: (query: Query = {}, signal?: AbortSignal) =>
    apiRequest<{ items: LibraryAction[] }>('GET', '/api/actions/library', { query, signal }),
}
