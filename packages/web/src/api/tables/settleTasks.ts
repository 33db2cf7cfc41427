/*
 * Sends one action for a batch of tasks and, where part of it has already been carried out,
 * continues with the remaining ids by calling itself.
 */
import type { TaskBatchResult } from '@vandrel/shared/wire/tasks'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'
import { withRest } from '../withRest'
import { api, TASK_OUTCOMES } from './api'

/** Takes the same step for several tasks. */
export const settleTasks = (ids: readonly string[], actionId: string): Promise<TaskBatchResult> =>
  post<TaskBatchResult>(
    '/api/tasks/batch',
    { ids, actionId },
    withRest(
      ids,
      async () => {
        // Asks for all statuses, since the tasks looked for have already reached the action's
        // outcome.
        const tasks = await api.tasks.list({ status: 'all' })
        return tasks.filter(({ status }) => status === TASK_OUTCOMES[actionId]).map(({ id }) => id)
      },
      async (left, settled) => {
        // With [a] settled and a repeat that does [b] but fails [c], the result is done [a, b],
        // failed [c].
        if (left.length === 0) return { done: settled, failed: [] }
        const { done, failed } = await settleTasks(left, actionId)
        return { done: [...settled, ...done], failed }
      },
    ),
    { timeoutMs: 60_000 },
  ).then(usableRecord)
