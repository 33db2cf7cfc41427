import { hasInjectionContext, inject } from 'vue'
import { routerKey } from 'vue-router'
import { isApiError } from '@/api/errors'
import { watchSession } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { useToast } from '../toasts'
import type { ConversationList } from './conversationList'
import { conversationTitle, shortQuestionTitle } from './conversations'
import type { Run } from './runTable'
import type { Thread } from './thread'

/** The server needs a moment to end a run that was stopped. */
const RELOAD_AFTER_STOP_MS = 800

/** Gives the function that tells the server, the list and a user who is looking elsewhere that a run has ended. */
export function createRunEndNews({ thread, list }: { thread: Thread; list: ConversationList }) {
  const router = hasInjectionContext() ? inject(routerKey, null) : null
  const toast = useToast()

  const isInSight = ({ answer, conversationId }: Run) =>
    thread.viewing.value && thread.activeId.value === conversationId && thread.has(answer)

  function announce(id: string, question: string) {
    const listed = list.find(id)
    const title = listed ? conversationTitle(listed) : shortQuestionTitle(question)
    const onClick = () => void router?.push({ name: 'chat-c', params: { id } }).catch(ignoring(isLoadFailure))
    toast.success(`Antwort fertig: ‚${title}‘`, { action: { label: 'Öffnen', onClick } })
  }

  return async function tellEnd(run: Run) {
    const { answer, conversationId } = run
    const isSameSession = watchSession()
    if (conversationId) list.noteActivity(conversationId)
    if (run.stopRequested)
      return void setTimeout(() => isSameSession() && void list.load(), RELOAD_AFTER_STOP_MS)

    const wasSeen = isInSight(run)
    // A question that the server has not taken stands in no conversation, so nothing else would tell of it.
    if (answer.status === 'error' && answer.question && !run.runId && !answer.id && !wasSeen) {
      toast.error(`‚${shortQuestionTitle(answer.question)}‘ wurde nicht gesendet. ${answer.error}`)
    }
    if (conversationId && wasSeen) await chatApi.markSeen(conversationId).catch(ignoring(isApiError))
    const isKnown = answer.status === 'done' && thread.has(answer)
    if (isSameSession()) await list.load({ own: isKnown ? conversationId : null })
    if (isSameSession() && conversationId && answer.status === 'done' && !wasSeen && !isInSight(run)) {
      announce(conversationId, answer.question ?? '')
    }
  }
}
