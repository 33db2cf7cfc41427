/*
 * Lists, creates, changes and removes the firm's Pendro profiles, and lists the tools known to the
 * server. `create` uses `list` to look for a profile that already fits the request. Lists and
 * changed profiles are checked before they are returned; `get` hands on its answer as it came.
 */
import type { PendroConfig, PendroTool } from '@vandrel/shared/wire/pendros'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { usableList, usableRecord } from '../usableAnswer'

/**
 * A new profile is sent without `enabled`; that can only be set through `patch`.
 */
export type PendroBody = Omit<PendroConfig, 'id' | 'enabled'>

/** The firm's profiles of Pendro: the general one, and the know-how of its subjects. */
export const pendrosApi = {
  list: (signal?: AbortSignal): Promise<PendroConfig[]> =>
    apiRequest<PendroConfig[]>('GET', '/api/pendros', { signal }).then(usableList),
  get: (id: string, signal?: AbortSignal) =>
    apiRequest<PendroConfig>('GET', path`/api/pendros/${id}`, { signal }),
  tools: (signal?: AbortSignal) =>
    apiRequest<PendroTool[]>('GET', '/api/pendros/tools', { signal }).then(usableList),
  // The whole body serves as the description to look for, not the name alone.
  create: (body: PendroBody) =>
    post<PendroConfig>('/api/pendros', body, inList(pendrosApi.list, body)).then(usableRecord),
  patch: (id: string, body: Partial<Omit<PendroConfig, 'id'>>) =>
    apiRequest<PendroConfig>('PATCH', path`/api/pendros/${id}`, { body }).then(usableRecord),
  remove: (id: string) => apiRequest('DELETE', path`/api/pendros/${id}`),
}
