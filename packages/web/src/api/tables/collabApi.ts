import type { EditPresence, PresenceHeartbeat } from '@vandrel/shared/wire/presence'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'

/** Who else edits a draft or a form. */
export const collabApi = {
  /** Looks without announcing oneself. */
  state: (key: string) => apiRequest<EditPresence>('GET', path`/api/collab/${key}`),
  heartbeat: (key: string, body: PresenceHeartbeat) =>
    post<EditPresence>(path`/api/collab/${key}/heartbeat`, body, 'same'),
}
