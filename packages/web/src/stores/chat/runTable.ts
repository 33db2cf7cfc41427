import { computed, shallowReactive, shallowRef } from 'vue'
import { onSessionEnd } from '@/api/session'
import type { ThreadMessage } from './messages'

/** An answer that this device follows until it has ended, over as many streams as that takes. */
export interface Run {
  /** The very message that the thread shows, if it shows it. */
  readonly answer: ThreadMessage
  /** Null until the server has named a new conversation. */
  conversationId: string | null
  runId: string | null
  /** Ends the open stream; null while there is none. */
  stream: AbortController | null
  stopRequested: boolean
  /** The stream was lost; the run waits to resume. */
  detached: boolean
  /** The open stream has told how the answer ends. */
  terminal: boolean
  retries: number
  resumeTimer?: ReturnType<typeof setTimeout>
  /** Nobody is told of its end. */
  silent: boolean
  /** Asked on this device into the open thread. */
  asked: boolean
  /** The message that asked it there. */
  question?: ThreadMessage
  /** The answer that stood last when this one was asked for. */
  formerId: string | null
  /** Gives back what was taken out of the conversation for this question, in case the server never gets it. */
  giveBack?: () => Promise<unknown>
}

export type RunTable = ReturnType<typeof createRunTable>

/** The runs under way. A token changes nothing in here. */
export function createRunTable() {
  const runs = shallowRef<readonly Run[]>([])
  const finishedIds = new Set<string>()
  const stoppedIds = new Set<string>()

  const runningIds = computed(
    () =>
      new Set(
        runs.value.flatMap((run) => (run.conversationId && !run.stopRequested ? run.conversationId : [])),
      ),
  )

  const has = (run: Run) => runs.value.includes(run)

  const of = (conversationId: string | null) =>
    conversationId ? runs.value.find((run) => run.conversationId === conversationId) : undefined

  function register(
    answer: ThreadMessage,
    conversationId: string | null,
    {
      asked = false,
      question,
      formerId = null,
      giveBack,
    }: Partial<Pick<Run, 'asked' | 'question' | 'formerId' | 'giveBack'>> = {},
  ): Run {
    const run = shallowReactive<Run>({
      answer,
      conversationId,
      runId: null,
      stream: null,
      stopRequested: false,
      detached: false,
      terminal: false,
      retries: 0,
      silent: false,
      asked,
      question,
      formerId,
      giveBack,
    })
    runs.value = [...runs.value, run]
    return run
  }

  function clearResume(run: Run) {
    clearTimeout(run.resumeTimer)
    run.resumeTimer = undefined
  }

  function drop(run: Run) {
    runs.value = runs.value.filter((other) => other !== run)
    clearResume(run)
    run.stream?.abort()
    run.stream = null
  }

  onSessionEnd(() => runs.value.forEach(drop))

  return { runs, runningIds, finishedIds, stoppedIds, has, of, register, clearResume, drop }
}
