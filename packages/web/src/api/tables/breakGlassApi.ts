import type { EmergencyAccess } from '@vandrel/shared/wire/people'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { api } from './api'

/** A colleague may have opened the same folder for the same reason, and hers can't be read with. */
async function ownAccesses() {
  const [{ user }, accesses] = await Promise.all([api.auth.me(), breakGlassApi.list()])
  return accesses.filter((access) => access.user.name === user.name)
}

/** Emergency access to a folder that one may not see otherwise. */
export const breakGlassApi = {
  list: (signal?: AbortSignal) => apiRequest<EmergencyAccess[]>('GET', '/api/access/breakglass', { signal }),
  candidates: (signal?: AbortSignal) =>
    apiRequest<{ folderId: string; label: string }[]>('GET', '/api/access/breakglass/candidates', { signal }),
  /** `password` is the user's own. */
  start: (body: { folderId: string; reason: string; password: string }) =>
    post<EmergencyAccess>(
      '/api/access/breakglass',
      body,
      inList(ownAccesses, { folderId: body.folderId, reason: body.reason, active: true }),
    ),
  end: (accessId: string) => post(path`/api/access/breakglass/${accessId}/end`, undefined, 'same'),
  documents: (accessId: string, signal?: AbortSignal) =>
    apiRequest<{ id: string; title: string }[]>('GET', path`/api/access/breakglass/${accessId}/documents`, {
      signal,
    }),
  file: (accessId: string, docId: string) =>
    fetchBlob(path`/api/access/breakglass/${accessId}/documents/${docId}/file`, { mayBePage: true }),
}
