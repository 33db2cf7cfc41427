import type { Task } from '@vandrel/shared/wire/tasks'
import { canRunTaskAction } from '@/stores/tasks/taskRules'

interface BatchStep {
  title: string
  /** Completes "Ja, 3 …". */
  verb: string
  icon: string
}

/** Tasks of one kind that ask for the same step. */
export interface BatchGroup extends BatchStep {
  kind: string
  actionId: string
  tasks: Task[]
}

/** The steps that may be taken for several tasks with one yes. */
export const BATCH_ACTION_META: ReadonlyMap<string, BatchStep> = new Map([
  ['confirm', { title: 'Belege ablegen', verb: 'ablegen', icon: 'box-archive' }],
  ['approve', { title: 'Freigaben erteilen', verb: 'freigeben', icon: 'circle-check' }],
  ['done', { title: 'Als erledigt markieren', verb: 'erledigen', icon: 'check' }],
])

const MOST_GROUPS = 6

/** Payments are never confirmed in bulk, and an approval is never just ticked off. */
export function groupBatchTasks(tasks: readonly Task[]): BatchGroup[] {
  const groups = new Map<string, BatchGroup>()
  for (const task of tasks) {
    const { kind, status, actions } = task
    const actionId = (actions.find(({ primary }) => primary) ?? actions[0])?.id ?? ''
    const step = BATCH_ACTION_META.get(actionId)
    if (!step || status !== 'open' || kind === 'pay' || !canRunTaskAction(kind, actionId)) continue

    const key = `${kind}:${actionId}`
    const group = groups.get(key) ?? { ...step, kind, actionId, tasks: [] }
    group.tasks.push(task)
    groups.set(key, group)
  }
  return [...groups.values()].filter((group) => group.tasks.length > 1).slice(0, MOST_GROUPS)
}
