import { ablageApi } from './ablageApi'
import { api } from './api'

/** What the assistant's chat asks of the server. */
export const chatApi = {
  folders: (signal?: AbortSignal) => ablageApi.folders.list(signal),
  dropzones: (signal?: AbortSignal) => ablageApi.dropzones.list(signal),
  cases: (signal?: AbortSignal) => api.cases.list({ status: 'active', limit: 200 }, signal),
}
