import type { DocumentNote } from '@vandrel/shared/wire/documentRecord'
import type { ConfirmAnswer } from '@vandrel/shared/wire/conversations'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableList, usableRecord } from '../usableAnswer'
import { ablageApi } from './ablageApi'
import { api } from './api'

/** What the assistant's chat asks of the server. */
export const chatApi = {
  confirm: (runId: string, body: { stepId: string; approve: boolean }) =>
    apiRequest<ConfirmAnswer>('POST', path`/api/ask/${runId}/confirm`, { body, timeoutMs: 60_000 }).then(
      usableRecord,
    ),
  folders: (signal?: AbortSignal) => ablageApi.folders.list(signal),
  dropzones: (signal?: AbortSignal) => ablageApi.dropzones.list(signal),
  cases: (signal?: AbortSignal) => api.cases.list({ status: 'active', limit: 200 }, signal),

  notes: (documentId: string, signal?: AbortSignal) =>
    apiRequest<DocumentNote[]>('GET', path`/api/documents/${documentId}/notes`, { signal }).then(usableList),
  addNote: (documentId: string, body: string) =>
    apiRequest<DocumentNote>('POST', path`/api/documents/${documentId}/notes`, { body: { body } }),
}
