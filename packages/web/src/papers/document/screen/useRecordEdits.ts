import { activeFacts, factInputText, isSameFactValue } from '@vandrel/shared'
import type { Fact } from '@vandrel/shared/wire/documents'
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import { errorMessage, isApiError, isKnownFailure, isUnreached } from '@/api/errors'
import { undoBy } from '@/design/feedback/undoBy'
import { rethrowUnless } from '@/platform/failures'
import { useDocumentsStore } from '@/stores/documents'
import { nextDeadlineHint } from '@/stores/tasks/deadlineRules'
import { toastError, useToast } from '@/stores/toasts'
import { runSeenTask } from '@/work/tasks/runSeenTask'

/** Changes to single entries of a document's record. `reload` fetches what the server has made of them. */
export function useRecordEdits(id: () => string, reload: () => void) {
  const documents = useDocumentsStore()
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
  async function setDeadline(deadlineId: string, wanted: Deadline['status']) {
    const docId = id()
    async function change(status: Deadline['status']) {
      const changed = await documents.setDeadlineStatus(docId, deadlineId, status)
      reload() // the head names the next one
      return changed
    }
    try {
      const changed = await change(wanted)
      if (wanted === 'open') toast.success('Wieder geöffnet.')
      else
        toast.success(
          `Erledigt.${nextDeadlineHint(changed)}`,
          undoBy(() => change('open')),
        )
    } catch (failure) {
      toastError(failure)
      rethrowUnless(failure, isKnownFailure)
    }
  }

  async function runTaskAction(task: Task, actionId: string) {
    if (await runSeenTask(task, actionId)) reload()
  }

  return { saveFact, decideLink, setDeadline, runTaskAction }
}
