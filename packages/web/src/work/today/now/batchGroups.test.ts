/*
 * Checks which tasks may share one yes, and that their groups keep the order of the list. The
 * tasks come in pairs because a group of one is dropped, so an empty result has to come from
 * another rule.
 */
import { expect, it } from 'vitest'
import { taskOf } from '@/testing/tasks'
import { groupBatchTasks } from './batchGroups'

const two = (kind: string, actionIds: string[], status = 'open') =>
  [1, 2].map((number) => taskOf(`${kind}${number}`, { kind, status }, actionIds))

it('groups tasks by kind and step, in the order in which they come', () => {
  const groups = groupBatchTasks([
    ...two('review', ['confirm', 'open']),
    taskOf('lone'),
    ...two('approve', ['approve']),
  ])
  expect(groups.map(({ verb, tasks }) => [verb, tasks.length])).toEqual([
    ['ablegen', 2],
    ['freigeben', 2],
  ])
})

// "done" and "approve" are both batch steps: the approvals stay out because `canRunTaskAction`
// refuses "done" for their kind.
it.each([
  ['payments', two('pay', ['done'])],
  ['approvals that would be ticked off without a decision', two('approve', ['done', 'approve'])],
  ['tasks that only lead somewhere', two('review', ['open', 'confirm'])],
  ['tasks that are put off', two('custom', ['done'], 'snoozed')],
])('never groups %s', (_case, tasks) => expect(groupBatchTasks(tasks)).toEqual([]))
