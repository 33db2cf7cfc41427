import type { DelegatedTask, FollowUpResult } from '@vandrel/shared/wire/tasks'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableList, usableRecord } from '../usableAnswer'

/** The tasks that the user has given to colleagues. */
export const delegatedTasksApi = {
  delegated: (signal?: AbortSignal) =>
    apiRequest<DelegatedTask[]>('GET', '/api/tasks/delegated', { signal }).then(usableList),
  followUp: (id: string, body: object = {}) =>
    apiRequest<FollowUpResult>('POST', path`/api/tasks/${id}/followup`, { body }).then(usableRecord),
  escalation: (id: string, body: { afterDays: number | null }) =>
    apiRequest<DelegatedTask>('PUT', path`/api/tasks/${id}/escalation`, { body }).then(usableRecord),
}
