import { activeFacts, factInputText, isSameFactValue } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import { errorMessage, isApiError, isKnownFailure, isUnreached } from '@/api/errors'
import { undoBy } from '@/design/feedback/undoBy'
import { attempt } from '@/design/states/useAction'
import { rethrowUnless } from '@/platform/failures'
import { useDocumentsStore } from '@/stores/documents'
import { toastError, useToast } from '@/stores/toasts'
import { useTodayStore } from '@/stores/tasks/today'

/** Changes to single entries of a document's record. `reload` fetches what the server has made of them. */
export function useRecordEdits(id: () => string, reload: () => void) {
  const documents = useDocumentsStore()
  const today = useTodayStore()
  const toast = useToast()

  /** The user's own last try that got no answer: it may stand there now. */
  let unheard = ''

  /**
   * A failure is passed on: the list shows it under the field. So is what a colleague has made of the value `seen`: only a
   * second press replaces it.
   */
  async function saveFact(factId: string, text: string, seen: Fact) {
    const docId = id()
    const facts = activeFacts((await documents.fetchDetail(docId)).facts)
    const now = facts.find((fact) => fact.id === factId) ?? facts.find(({ key }) => key === seen.key)
    const value = now && factInputText(now)
    const isOwn = (typed: string) => !!now && isSameFactValue(now, typed)
    if (value && value !== factInputText(seen) && ![text, unheard].some(isOwn))
      throw new Error(`Inzwischen steht hier „${value}“. Soll Dein Wert gelten, speichere bitte noch einmal.`)
    try {
      await documents.editFact(docId, now?.id ?? factId, text)
    } catch (failure) {
      if (isUnreached(failure)) unheard = text
      const isBeingRead = isApiError(failure) && failure.status === 409 && failure.code === 'processing'
      if (!now || isBeingRead) toast.info(errorMessage(failure)) // the field is gone
      throw failure
    }
  }

  /** A failure is passed on: the chain shows it. */
  async function decideLink(linkId: string, decision: 'confirm' | 'reject') {
    await documents.decideLink(id(), linkId, decision)
    reload()
  }

  /** A slip of the finger would end the time to cancel a contract. */
  async function finishDeadline(deadlineId: string) {
    const docId = id()
    async function change(status: Deadline['status']) {
      await documents.setDeadlineStatus(docId, deadlineId, status)
      reload() // the head names the next one
    }
    try {
      await change('done')
      toast.success(
        'Erledigt.',
        undoBy(() => change('open')),
      )
    } catch (failure) {
      toastError(failure)
      rethrowUnless(failure, isKnownFailure)
    }
  }

  async function runTaskAction(task: Task, actionId: string) {
    if (today.busy[task.id]) return
    if (actionId === 'approve') {
      today.busy[task.id] = actionId // on a slow line, the look takes long enough for a second press
      const isAsShown = await attempt(expectUnchanged)
      delete today.busy[task.id]
      if (!isAsShown) return
    }
    if (await today.runTaskAction(task.id, actionId, task)) reload()
  }

  /** An approval is for what the page shows: the file or a value may be another by now. */
  async function expectUnchanged() {
    const shown = () => {
      const doc = documents.details[id()]
      return doc && [doc.sha256, ...activeFacts(doc.facts).map(factInputText)].join('\n')
    }
    const seen = shown()
    await documents.fetchDetail(id())
    if (shown() !== seen)
      throw new Error('Jemand hat dieses Dokument inzwischen geändert. Bitte prüf es noch einmal.')
  }

  return { saveFact, decideLink, finishDeadline, runTaskAction }
}
