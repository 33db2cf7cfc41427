import type { AskStreamEvent } from '@vandrel/shared/wire/conversations'
import { isApiError } from '@/api/errors'
import { chatApi } from '@/api/tables/chatApi'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { runUi } from '../guide'
import { changeByEvent } from './answerEvents'
import type { DecisionLog } from './decisionLog'
import { changeMessage } from './messages'
import type { Run, RunTable } from './runTable'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  table: RunTable
  decisionLog: DecisionLog
  /** The server has named the new conversation of a run. */
  onNewConversation: (id: string) => void
}

export type RunEvents = ReturnType<typeof createRunEvents>

const TERMINAL_EVENTS = ['done', 'error', 'stopped']
const ASKING_EVENTS = ['confirm', 'card', 'card_update', 'done']

/** What the events of a stream do to their run, its answer and the thread. */
export function createRunEvents({ thread, table, decisionLog, onNewConversation }: Parts) {
  const doneIntents = new Set<string>()

  function stopAtServer(run: Run, runId: string) {
    table.stoppedIds.add(runId)
    void chatApi.stopRun(runId).catch(ignoring(isApiError))
    run.stream?.abort()
  }

  function moveInto(run: Run, conversationId: string) {
    const isNew = run.conversationId === null
    run.conversationId = conversationId
    if (isNew && thread.activeId.value === null && thread.has(run.answer))
      thread.activeId.value = conversationId
    if (isNew) onNewConversation(conversationId)
  }

  function begin(run: Run, runId: string, conversationId: string) {
    run.runId = runId
    moveInto(run, conversationId)

    if (run.stopRequested) return stopAtServer(run, runId)
    if (!table.finishedIds.has(runId) && !table.stoppedIds.has(runId))
      return decisionLog.noteCardsOf(run.answer)

    run.silent = run.stopRequested = true // this device is through with that run
    if (table.finishedIds.has(runId)) run.stream?.abort()
    else stopAtServer(run, runId)
  }

  /** Only an answer that the user has asked for here, and is looking at, may steer the app. */
  function steer(run: Run, intent: { id: string }) {
    if (!run.asked || !thread.has(run.answer) || doneIntents.has(intent.id)) return
    if (intent.id) doneIntents.add(intent.id)
    void runUi(intent).catch(ignoring(isLoadFailure))
  }

  /** The thread may have been reloaded with the stored form of the answer. */
  function removeTwin({ answer }: Run, messageId: string) {
    thread.removeWhere((message) => message.id === messageId && message !== answer)
  }

  function dispatch(run: Run, event: AskStreamEvent) {
    if (!table.has(run)) return
    if (event.type === 'start') begin(run, event.runId, event.conversationId)
    if (run.stopRequested) return
    if (event.type === 'ui') return steer(run, event)

    if (TERMINAL_EVENTS.includes(event.type)) run.terminal = true
    if (event.type === 'done' && thread.has(run.answer)) removeTwin(run, event.messageId)
    changeMessage(run.answer, changeByEvent(run.answer, event))
    if (ASKING_EVENTS.includes(event.type)) decisionLog.applyTo(run.answer)
  }

  return { dispatch, moveInto, stopAtServer, removeTwin }
}
