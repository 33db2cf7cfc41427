/*
 * Offers typed calls to list, create, change, mark and run actions. The library and detail calls
 * stand outside the object because create needs both: its lookup searches the library for the new
 * action and then fetches the detail by id.
 */
import type {
  ActionDetail,
  ActionLibrary,
  ActionRunInputs,
  CustomActionPayload,
  LibraryAction,
} from '@vandrel/shared/wire/actions'
import type { ActionRunResult } from '@vandrel/shared/wire/conversations'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import type { Query } from '../serverAddress'
import { usablePage, usableRecord } from '../usableAnswer'

const get = (id: string, signal?: AbortSignal) =>
  apiRequest<ActionDetail>('GET', path`/api/actions/${id}`, { signal }).then(usableRecord)
const library = (query: Query = {}, signal?: AbortSignal) =>
  apiRequest<ActionLibrary>('GET', '/api/actions/library', { query, signal }).then(usablePage)

export const actionsApi = {
  /** The suggestions, best first. */
  ranked: (query: Query = {}, signal?: AbortSignal) =>
    apiRequest<{ items: LibraryAction[] }>('GET', '/api/actions', { query, signal }).then(usablePage),
  library,
  get,

  /** `known` are the own actions so far: one that looks the same is another. */
  create: (body: CustomActionPayload, known: readonly LibraryAction[]) => {
    // Asking for custom entries only keeps a supplied action with the same content from being
    // taken for the new one. The limit of 1000 bounds how much of the library is searched.
    const listed = inList(() => library({ limit: 1000 }), { ...body, custom: true }, known)
    return post<ActionDetail>('/api/actions', body, {
      known,
      async find(since, before) {
        // A library entry is not the detail that create promises, so a hit is fetched again by its
        // id. Without a hit, undefined is returned and no second request is made.
        const made = await listed.find(since, before)
        return made && get(made.id)
      },
    }).then(usableRecord)
  },
  // Takes either the whole action or just the shared flag, at the same address.
  update: (id: string, body: CustomActionPayload | { shared: boolean }) =>
    apiRequest<ActionDetail>('PUT', path`/api/actions/${id}`, { body }).then(usableRecord),
  remove: (id: string) => apiRequest('DELETE', path`/api/actions/${id}`),

  favorite: (id: string, favorite?: boolean) =>
    post<{ favorite: boolean }>(path`/api/actions/${id}/favorite`, { favorite }, 'same').then(usableRecord),
  hidden: (id: string, hidden?: boolean) =>
    post<{ hidden: boolean }>(path`/api/actions/${id}/hidden`, { hidden }, 'same').then(usableRecord),
  run: (id: string, inputs?: ActionRunInputs) =>
    post<ActionRunResult>(path`/api/actions/${id}/run`, { inputs }, 'same').then(usableRecord),
}
