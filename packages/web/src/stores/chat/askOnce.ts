import type { AskRequest } from '@vandrel/shared/wire/conversations'
import { isApiError } from '@/api/errors'
import { isMadeFrom } from '@/api/post'
import { madeSince } from '@/api/serverClock'
import type { StreamEvent } from '@/api/stream'
import { api } from '@/api/tables/api'
import { chatApi } from '@/api/tables/chatApi'
import { answeredIds, isRefusal, unsureCalls } from '@/api/unsureCalls'
import { ignoring } from '@/platform/failures'
import type { RunEvents } from './runEvents'
import { wordsOf } from './outboxEntries'
import type { Run } from './runTable'

/**
 * Looks for the conversation in which the server has heard a question, after all that was answered here before it. The
 * list of conversations may lead to its own answer while the question's line still hangs.
 */
function whereHeard({ question, conversationId }: AskRequest, askedAt = Date.now()) {
  const answeredBefore = new Set(answeredIds())
  return async () => {
    const conversations = await api.conversations.list()
    const since = madeSince(askedAt) // only now: the list may be the first answer to tell the server's time
    for (const { id, updatedAt } of conversations) {
      if (Date.parse(updatedAt) < since || (conversationId ?? id) !== id) continue
      const { messages } = await api.conversations.get(id)
      const answered = messages.findLastIndex((message) => answeredBefore.has(message.id))
      if (messages.slice(answered + 1).some(isMadeFrom({ role: 'user', content: question }, since))) return id
    }
  }
}

const keyOf = ({ question, conversationId }: AskRequest) => `ask ${conversationId} ${wordsOf(question)}`

/** Whether the server has heard what a closed page had just asked. If it can't tell, `askOnce` looks again. */
export async function wasHeard({ question, askedAt }: { question: string; askedAt?: number }) {
  if (!askedAt) return false
  const unsure = unsureCalls()
  const look = whereHeard({ question }, askedAt)
  const id = await look().catch(ignoring(isApiError))
  if (!id) unsure.set(keyOf({ question }), look)
  return !!id
}

/**
 * Asks a question and tells its answer. When the line breaks, the server may have heard it all the same: then that
 * answer is followed, whether at once or when the question is asked again, and nothing is proposed twice.
 */
export async function askOnce(
  run: Run,
  request: AskRequest,
  { moveInto }: RunEvents,
  onEvent: (event: StreamEvent) => void,
  signal: AbortSignal,
) {
  const unsure = unsureCalls()
  const key = keyOf(request)
  const look = unsure.get(key) ?? whereHeard(request)

  async function followHeard() {
    const id = await look().catch(ignoring(isApiError))
    if (id) {
      moveInto(run, id as string)
      await chatApi.live(id as string, onEvent, signal)
    }
    return id
  }

  try {
    if (!unsure.has(key) || !(await followHeard())) await api.ask.stream(request, onEvent, signal)
    unsure.delete(key)
  } catch (failure) {
    if (run.runId || signal.aborted || isRefusal(failure)) throw failure
    unsure.set(key, look)
    if (!(await followHeard())) throw failure
    unsure.delete(key)
  }
}
