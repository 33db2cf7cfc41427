import { activeFacts, factInputText } from '@vandrel/shared'
import type { Task } from '@vandrel/shared/wire/tasks'
import { attempt } from '@/design/states/useAction'
import { confirm } from '@/stores/confirm'
import { useDocumentsStore } from '@/stores/documents'
import { isRejection } from '@/stores/tasks/taskRules'
import { useTodayStore } from '@/stores/tasks/today'
import { tellingOfTurn } from './turnBack'

/** Asks before a refusal, which nobody can take back. */
export const isSureOf = async ({ kind, title }: Task, actionId: string) =>
  !isRejection(actionId, kind) ||
  confirm({
    title: 'Wirklich ablehnen?',
    text: `„${title}“ – wer gefragt hat, bekommt gleich Bescheid.`,
    confirmLabel: 'Ja, ablehnen',
    danger: true,
  })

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
