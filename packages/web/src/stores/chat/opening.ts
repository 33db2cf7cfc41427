import type { ConversationDetail, StoredMessage } from '@vandrel/shared/wire/conversations'
import { ref } from 'vue'
import { explainFailure, isAbortError, isApiError, isRecordGone } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { dropCards } from '../shell/useCanvas'
import type { ConversationList } from './conversationList'
import { changeMessage, toThread, type ThreadMessage } from './messages'
import type { Outbox } from './outbox'
import type { RunDriver } from './runDriver'
import type { Run, RunTable } from './runTable'
import type { Thread } from './thread'
import type { TypedQuestion } from './typedQuestion'

interface Parts {
  thread: Thread
  table: RunTable
  driver: RunDriver
  list: ConversationList
  outbox: Outbox
  typedQuestion: TypedQuestion
}

/** On a slow line, the stored conversation doesn't know yet what was asked last. */
function unheardQuestion({ question, formerId }: Run, said: readonly ThreadMessage[]): ThreadMessage[] {
  const lastAnswer = said.findLast(({ role }) => role === 'assistant')
  const isUnheard = said.at(-1)?.role !== 'user' && (lastAnswer?.id ?? null) === formerId
  return question && isUnheard ? [question] : []
}

export type Opening = ReturnType<typeof createOpening>

/** Puts a conversation into the thread: what is stored, then the answer under way, then the questions that wait. */
export function createOpening({ thread, table, driver, list, outbox, typedQuestion }: Parts) {
  const opens = latest()
  /** What could not be opened is no more: there is no use in trying again. */
  const isGone = ref(false)

  function replaceThread(next: ThreadMessage[]) {
    typedQuestion.takeFailed(next)
    thread.show(next)
  }

  function show(id: string, { conversation, messages }: ConversationDetail) {
    const stored = toThread(messages)
    const run = table.of(id)
    const hasEnded = run && !conversation.running && driver.takeEnd(run, stored)
    const isOver = (message: ThreadMessage) => message.status !== 'streaming' && message.id !== run?.answer.id
    const said = run ? stored.filter(isOver) : stored
    const underWay = run ? [...unheardQuestion(run, said), run.answer] : []
    replaceThread([...said, ...underWay, ...outbox.waitingQuestions(id)])
    list.noteOpened(conversation)
    if (hasEnded) driver.finish(run)
    if (conversation.running || stored.some(({ status }) => status === 'streaming')) driver.reattach(id)
  }

  const isShown = ({ id, role }: StoredMessage) =>
    role === 'user' || thread.messages.value.some((message) => message.id === id)

  /**
   * With `force` the thread stays as it is until its new state is there, and also when that never comes; with
   * `onlyLonger` also when no answer is missing in it.
   */
  async function open(id: string, { force = false, onlyLonger = false } = {}) {
    if (!force && thread.activeId.value === id && thread.messages.value.length > 0) return
    const { signal, isCurrent } = opens.start()
    thread.activeId.value = id
    if (!force) replaceThread([])
    thread.openError.value = null
    thread.opening.value = true
    try {
      const detail = await api.conversations.get(id, signal)
      if (!isCurrent()) return
      if (onlyLonger && detail.messages.every(isShown)) list.noteOpened(detail.conversation)
      else show(id, detail)
    } catch (failure) {
      const explanation = explainFailure(failure)
      if (!isCurrent() || force || isAbortError(failure)) return
      thread.openError.value = explanation
      thread.activeId.value = null
      isGone.value = isRecordGone(failure)
    } finally {
      if (isCurrent()) {
        thread.opening.value = false
        outbox.flushIfReady()
      }
    }
  }

  /** Rights change: an answer that the server tells otherwise by now rests on papers that were withdrawn. */
  async function lookAgain() {
    const id = thread.activeId.value
    const detail = id && (await api.conversations.get(id).catch(ignoring(isApiError)))
    for (const stored of toThread(detail ? detail.messages : [])) {
      const shown = thread.messages.value.find((message) => message.id === stored.id)
      // It may have ended while the server was asked.
      if (shown?.status !== 'done' || stored.status !== 'done' || shown.text === stored.text) continue
      dropCards(shown.cards)
      changeMessage(shown, stored)
    }
  }

  /** Answers under way go on in the background. */
  function startNew() {
    opens.cancel()
    typedQuestion.takeFailed()
    thread.reset(outbox.waitingQuestions(null))
  }

  onSessionEnd(opens.cancel)

  return { open, lookAgain, startNew, isGone }
}
