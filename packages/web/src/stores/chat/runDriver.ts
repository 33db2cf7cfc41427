import type { AskRequest, AskStreamEvent, StoredMessage } from '@vandrel/shared/wire/conversations'
import { explainFailure, isAbortError, isApiError } from '@/api/errors'
import { watchSession } from '@/api/session'
import type { StreamEvent } from '@/api/stream'
import { api } from '@/api/tables/api'
import { chatApi } from '@/api/tables/chatApi'
import { answeredIds } from '@/api/unsureCalls'
import { rethrowUnless } from '@/platform/failures'
import { aborted, failed, settled } from './answerEvents'
import { askOnce } from './askOnce'
import {
  changeMessage,
  INTERRUPTED_TEXT,
  makeAnswerPlaceholder,
  toThread,
  type ThreadMessage,
} from './messages'
import { wordsOf } from './outboxEntries'
import type { RunEvents } from './runEvents'
import type { Run, RunTable } from './runTable'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  table: RunTable
  events: RunEvents
  /** Online, and in front of the user. */
  canResume: () => boolean
  onFinished: (run: Run) => void
}

export type RunDriver = ReturnType<typeof createRunDriver>

type OpenStream = (onEvent: (event: StreamEvent) => void, signal: AbortSignal) => Promise<void>

/**
 * How a stream has ended. `incomplete`: it closed before the answer's end. `empty`: it gave no event.
 * `lost`: the line broke. `unsent`: it broke before the server had taken a question that can wait.
 */
type Outcome = 'ended' | 'incomplete' | 'empty' | 'lost' | 'unsent'

const IMMEDIATE_RETRIES = 3
/** The line is good when a stream has held for so long: many proxies cut it after a minute, however often it is opened. */
const STEADY_MS = 20_000
const RESUME_DELAYS_MS = [400, 2000, 5000, 15_000, 30_000, 30_000, 30_000, 30_000]

const isTransient = (failure: unknown) =>
  isApiError(failure) && (failure.isNetwork || [502, 503, 504].includes(failure.status))

/** An answer that was picked up on its way knows no question. */
const isAnswerTo = (question: string | null, stored: ThreadMessage) =>
  !question || wordsOf(stored.question ?? '') === wordsOf(question)

function takeContent(answer: ThreadMessage, stored: ThreadMessage) {
  const { key: _key, question: _question, ...content } = stored
  changeMessage(answer, content)
}

/** Follows each answer until it has really ended. */
export function createRunDriver({ thread, table, events, canResume, onFinished }: Parts) {
  async function drive(run: Run, open: OpenStream, canWait = false): Promise<Outcome> {
    const stream = (run.stream = new AbortController())
    run.terminal = run.detached = false
    let hasEvents = false
    const openedAt = Date.now()
    const isOver = () => stream.signal.aborted || run.terminal || run.stopRequested

    try {
      await open((event) => {
        hasEvents = true
        events.dispatch(run, event as AskStreamEvent)
      }, stream.signal)
    } catch (failure) {
      if (isOver() || isAbortError(failure)) return 'ended'
      if (isTransient(failure) && canWait && !run.runId) return 'unsent'
      if (isTransient(failure) && run.conversationId) return 'lost'
      changeMessage(run.answer, failed(run.answer, explainFailure(failure)))
      return 'ended'
    } finally {
      if (run.stream === stream) run.stream = null
      if (hasEvents && Date.now() - openedAt > STEADY_MS) run.retries = 0
    }
    if (isOver()) return 'ended'
    if (!hasEvents) return 'empty'
    return run.conversationId ? 'incomplete' : 'ended'
  }

  async function handle(run: Run, outcome: Outcome): Promise<void> {
    if (!table.has(run)) return
    if (outcome === 'unsent') return table.drop(run)
    if (outcome === 'lost') {
      run.detached = true
      return scheduleResume(run)
    }
    if (outcome === 'incomplete' && run.retries < IMMEDIATE_RETRIES) {
      run.retries += 1
      return followLive(run)
    }
    if (outcome === 'empty') return handle(run, await fetchStoredAnswer(run))
    finish(run)
  }

  /**
   * Sends the question of a run. With `canWait`, a question that the line did not carry ends its run without a
   * trace, and the result is false. So it is for any question whose session ended before the server took it.
   */
  async function send(run: Run, request: AskRequest, { canWait = false } = {}): Promise<boolean> {
    if (!table.has(run)) return true // stopped before it went out
    const isSameSession = watchSession()
    const outcome = await drive(run, (...stream) => askOnce(run, request, events, ...stream), canWait)
    await handle(run, outcome)
    const isCutOff = !isSameSession() && !run.runId && !run.stopRequested
    return outcome !== 'unsent' && !isCutOff
  }

  async function followLive(run: Run) {
    const { conversationId } = run
    if (!conversationId) return
    await handle(run, await drive(run, (onEvent, signal) => chatApi.live(conversationId, onEvent, signal)))
  }

  /** The run ended while nobody listened. What has come so far is only its beginning, and must not pass for all. */
  async function fetchStoredAnswer(run: Run): Promise<Outcome> {
    if (!run.conversationId) return 'ended'
    let messages: StoredMessage[] = []
    try {
      messages = (await api.conversations.get(run.conversationId)).messages
    } catch (failure) {
      rethrowUnless(failure, isApiError)
      if (isTransient(failure)) return 'lost'
    }
    if (table.has(run)) takeStoredAnswer(run, messages)
    return 'ended'
  }

  /** The newest stored answer may still be that to the question before, if this one never reached the server. */
  function takeStoredAnswer(run: Run, messages: readonly StoredMessage[]) {
    const { answer } = run
    const interrupt = () => changeMessage(answer, failed(answer, INTERRUPTED_TEXT))
    const stored = toThread(messages).findLast(({ role }) => role === 'assistant')
    if (!stored?.id || stored.status === 'streaming') return interrupt()
    const isOfOtherQuestion = !isAnswerTo(answer.question, stored)
    const isShown = thread.messages.value.some((message) => message.id === stored.id && message !== answer)
    if (isOfOtherQuestion || (isShown && !run.runId)) return interrupt()

    if (thread.has(answer)) events.removeTwin(run, stored.id)
    takeContent(answer, stored)
  }

  /**
   * The stored conversation may hold the whole answer while its stream is still on the way. The run then takes it
   * from there, and can be finished.
   */
  function takeEnd({ answer, runId, asked, formerId }: Run, messages: readonly ThreadMessage[]): boolean {
    const stored = messages.findLast(({ role }) => role === 'assistant')
    if (!stored?.id || stored.status === 'streaming' || !isAnswerTo(answer.question, stored)) return false
    // Before the server has named the run, this may be the last answer to the same question.
    const isNew = asked && stored.status === 'done' && stored.id !== formerId
    if (answer.question && !runId && !isNew) return false
    takeContent(answer, stored)
    return true
  }

  function scheduleResume(run: Run) {
    const delay = RESUME_DELAYS_MS[run.retries]
    if (run.resumeTimer || delay === undefined) return
    run.retries += 1
    run.resumeTimer = setTimeout(() => {
      table.clearResume(run)
      if (canResume()) resume(run)
    }, delay)
  }

  function resume(run: Run) {
    if (!table.has(run) || !run.detached || run.stream) return
    table.clearResume(run)
    void followLive(run)
  }

  /** Picks up the answer that the server is giving in a conversation, unless a run follows it already. */
  function reattach(conversationId: string) {
    if (table.of(conversationId)) return
    const isOrphan = (message: Run['answer']) =>
      message.status === 'streaming' && !table.runs.value.some(({ answer }) => answer === message)
    const shown =
      thread.activeId.value === conversationId ? thread.messages.value.findLast(isOrphan) : undefined
    void followLive(table.register(shown ?? makeAnswerPlaceholder(''), conversationId))
  }

  /** Like `reattach`, for an answer that has only just begun: the open thread gets a place for it. */
  function follow(conversationId: string) {
    if (table.of(conversationId)) return
    if (thread.activeId.value === conversationId) thread.append(makeAnswerPlaceholder(''))
    reattach(conversationId)
  }

  function finish(run: Run) {
    if (!table.has(run)) return
    const { answer } = run
    if (answer.status === 'streaming')
      changeMessage(answer, run.stopRequested ? aborted(answer) : settled(answer))
    table.drop(run)
    if (answer.id) answeredIds().add(answer.id)
    if (run.runId) table.finishedIds.add(run.runId)
    if (!run.silent) onFinished(run)
  }

  /** Stops the answers of the open thread. One whose id is not known keeps its stream until that tells it. */
  function abort() {
    for (const run of table.runs.value) {
      if (run.stopRequested || !thread.has(run.answer)) continue
      run.stopRequested = true
      changeMessage(run.answer, aborted(run.answer))
      if (run.runId) events.stopAtServer(run, run.runId)
      if (!run.stream) finish(run)
    }
  }

  const resumeDetached = () => table.runs.value.forEach(resume)

  return { send, reattach, follow, takeEnd, finish, abort, resumeDetached }
}
