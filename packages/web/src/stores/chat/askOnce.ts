import type { AskRequest } from '@vandrel/shared/wire/conversations'
import { isApiError } from '@/api/errors'
import { CLOCKS_DIFFER_MS, isMadeFrom } from '@/api/post'
import type { StreamEvent } from '@/api/stream'
import { api } from '@/api/tables/api'
import { chatApi } from '@/api/tables/chatApi'
import { answeredIds, isRefusal, unsureCalls } from '@/api/unsureCalls'
import { ignoring } from '@/platform/failures'
import type { RunEvents } from './runEvents'
import type { Run } from './runTable'

/** The conversation in which the server has heard a question. */
async function whereHeard({ question, conversationId }: AskRequest, formerId: string | null, since: number) {
  const begun = conversationId
    ? [{ id: conversationId }]
    : (await api.conversations.list()).filter(
        ({ id, updatedAt }) => Date.parse(updatedAt) >= since && !answeredIds().has(id),
      )
  for (const { id } of begun) {
    const { messages } = await api.conversations.get(id)
    const later = messages.slice(messages.findIndex((message) => message.id === formerId) + 1)
    if (later.some(isMadeFrom({ role: 'user', content: question }, since))) return id
  }
  return null
}

/**
 * Asks a question and tells its answer. When the line breaks, the server may have heard it all the same: then that
 * answer is followed, whether at once or when the question is asked again, and nothing is proposed twice.
 */
export const createAskOnce =
  ({ moveInto }: Pick<RunEvents, 'moveInto'>) =>
  async (run: Run, request: AskRequest, onEvent: (event: StreamEvent) => void, signal: AbortSignal) => {
    const { place: _place, ...content } = request
    const key = JSON.stringify(['/api/ask', content])
    const [unsure, answered] = [unsureCalls(), answeredIds()]
    const since = Date.now() - CLOCKS_DIFFER_MS
    const look = unsure.get(key) ?? (() => whereHeard(request, run.formerId, since))

    async function followHeard() {
      const id = (await look().catch(ignoring(isApiError))) as string | null | undefined
      if (!id) return false
      unsure.delete(key)
      moveInto(run, id)
      await chatApi.live(id, onEvent, signal)
      return true
    }

    try {
      if (unsure.has(key) && (await followHeard())) return
      await api.ask.stream(request, onEvent, signal)
      unsure.delete(key)
    } catch (failure) {
      if (run.runId || signal.aborted || isRefusal(failure)) throw failure
      unsure.set(key, look)
      if (!(await followHeard())) throw failure
    } finally {
      if (run.conversationId) answered.add(run.conversationId)
    }
  }
