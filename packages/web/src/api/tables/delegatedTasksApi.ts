/*
 * Lists the tasks handed to colleagues, follows them up and sets when they escalate. A follow-up
 * can be recognised afterwards from the task's own entry in that list.
 */
import type { DelegatedTask, FollowUpResult } from '@vandrel/shared/wire/tasks'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { usableList, usableRecord } from '../usableAnswer'

/** The tasks that the user has given to colleagues. */
export const delegatedTasksApi = {
  delegated: (signal?: AbortSignal): Promise<DelegatedTask[]> =>
    apiRequest<DelegatedTask[]>('GET', '/api/tasks/delegated', { signal }).then(usableList),
  followUp: (id: string, body: object = {}) =>
    post<FollowUpResult>(path`/api/tasks/${id}/followup`, body, {
      async find(since) {
        const task = (await delegatedTasksApi.delegated()).find((one) => one.id === id)
        // A `followupAt` before `since` stems from an earlier follow-up and proves nothing about
        // this one; one at the very same millisecond counts.
        if (!task?.followupAt || Date.parse(task.followupAt) < since) return undefined
        return { followupAt: task.followupAt, assigneeName: task.assignee.name }
      },
    }).then(usableRecord),
  escalation: (id: string, body: { afterDays: number | null }) =>
    apiRequest<DelegatedTask>('PUT', path`/api/tasks/${id}/escalation`, { body }).then(usableRecord),
}
