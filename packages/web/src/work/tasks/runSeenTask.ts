import { activeFacts, factInputText } from '@vandrel/shared'
import type { Task, TaskBatchResult } from '@vandrel/shared/wire/tasks'
import { errorMessage } from '@/api/errors'
import { settleTasks } from '@/api/tables/settleTasks'
import { attempt } from '@/design/states/useAction'
import { confirm } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { isRejection } from '@/stores/tasks/taskRules'
import { useTodayStore } from '@/stores/tasks/today'
import { tellingOfTurn } from './turnBack'

/** Asks before what nobody can take back: a refusal, and leaving out a task that colleagues may have, too. */
export async function isSureOf({ kind, title }: Task, actionId: string) {
  if (isRejection(actionId, kind))
    return confirm({
      title: 'Wirklich ablehnen?',
      text: `„${title}“ – wer aus dem Team gefragt hat, bekommt gleich Bescheid.`,
      confirmLabel: 'Ja, ablehnen',
      danger: true,
    })
  if (actionId !== 'dismiss') return true
  return confirm({
    title: 'Aufgabe weglassen?',
    text: `„${title}“ ist dann weg, auch bei allen, die sie außer Dir sehen.`,
    confirmLabel: 'Ja, weglassen',
  })
}

/** Runs a task's action, but approves only what the user has seen: the file or a value may be another by now. */
export async function runSeenTask(task: Task, actionId: string) {
  const today = useTodayStore()
  if (today.busy[task.id]) return null
  if (!(await isSureOf(task, actionId))) return null
  if (actionId === 'approve') {
    today.busy[task.id] = actionId // on a slow line, the look takes long enough for a second press
    const isAsSeen = await attempt(() => expectAsSeen(task))
    delete today.busy[task.id]
    if (!isAsSeen) return null
  }
  const tell = tellingOfTurn(task, actionId, () => today.refresh({ silent: true }))
  return today.runTaskAction(task.id, actionId, task, tell)
}

/** The same for several at once: a paper that is another by now is left out, with the reason. */
export async function settleSeenTasks(tasks: readonly Task[], actionId: string): Promise<TaskBatchResult> {
  const looks = await Promise.allSettled(actionId === 'approve' ? tasks.map(expectAsSeen) : [])
  const changed = looks.flatMap((look, at) =>
    look.status === 'rejected' ? { id: tasks[at]!.id, message: errorMessage(look.reason) } : [],
  )
  const ids = tasks.map(({ id }) => id).filter((id) => !changed.some((one) => one.id === id))
  const { done, failed } = ids.length > 0 ? await settleTasks(ids, actionId) : { done: [], failed: [] }
  return { done, failed: [...changed, ...failed] }
}

export async function expectAsSeen({ document }: Task) {
  if (!document) return
  const docId = document.id
  const documents = useDocumentsStore()
  const held = () => {
    const doc = documents.details[docId]
    return doc && [doc.sha256, ...activeFacts(doc.facts).map(factInputText)].join('\n')
  }
  const seen = held()
  if (!seen) return // approved by its title alone
  await documents.fetchDetail(docId)
  if (held() !== seen)
    throw new Error('Jemand hat dieses Dokument inzwischen geändert. Bitte prüf es noch einmal.')
}
