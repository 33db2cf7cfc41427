/*
 * Serves the conversations of the signed-in person: listing, reading, changing, deleting, and
 * taking a question back or returning it. Records are looked up through the tables of the caller's
 * session. Where messages are deleted or taken back, a live run is stopped first, so that it can't
 * write to them afterwards. Taking back only marks messages with a `rewindId`, which is what makes
 * the return possible.
 */
import { randomUUID } from 'node:crypto'
import type { ConversationDetail, RewindResult } from '@vandrel/shared/wire/conversations'
import { ownCaseId } from '../cases/cases'
import { together, type Session } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { readInput } from '../http/input'
import { notFound, Refusal } from '../http/refusal'
import { steps } from '../pendro/steps'
import { askRoutes } from './askRoutes'
import { conversations, messages, threadOf, type Message, type StoredConversation } from './conversations'
import { addDemoConversations } from './demoConversations'
import { describeConversation, describeMessage } from './describe'
import { runOf } from './runs'

/**
 * The times are ISO strings in UTC, so comparing them as text compares them as times.
 */
const newestFirst = (a: StoredConversation, b: StoredConversation) => b.updatedAt.localeCompare(a.updatedAt)

const conversationOf = (c: Call) => conversations(c.var.session).require(c.req.param('id'))

/**
 * Gives the conversation as it is after the change, so the answer to a read already says `unread:
 * false`. One that was seen before isn't written again.
 */
function markSeen(c: Call) {
  const conversation = conversationOf(c)
  return conversation.unread
    ? conversations(c.var.session).patch(conversation.id, { unread: false })
    : conversation
}

export default {
  guestsMayWrite: ['/conversations', '/ask', '/chat/runs'],

  routes(api) {
    askRoutes(api)

    api.get('/conversations', (c) => {
      const { session } = c.var
      return c.json(
        conversations(session)
          .sorted(newestFirst)
          .map((one) => describeConversation(session, one)),
      )
    })

    api.get('/conversations/:id', (c) => {
      const { session } = c.var
      const conversation = markSeen(c)
      return c.json({
        conversation: describeConversation(session, conversation),
        messages: threadOf(session, conversation.id).map((message) => describeMessage(session, message)),
      } satisfies ConversationDetail)
    })

    api.post('/conversations/:id/seen', (c) => {
      markSeen(c)
      return c.body(null, 204)
    })

    api.patch('/conversations/:id', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // Only members present in the request get into `changes`; the others keep their stored
      // value.
      const changes: Partial<StoredConversation> = {}
      if (input.has('title')) changes.title = input.optionalText('title', { label: 'Der Titel', max: 200 })
      if (input.has('pinned')) changes.pinned = input.flag('pinned')
      if (input.has('caseId')) changes.caseId = ownCaseId(session, input.optionalText('caseId'))
      return c.json(describeConversation(session, conversations(session).patch(c.req.param('id'), changes)))
    })

    api.delete('/conversations/:id', (c) => {
      const { session } = c.var
      const { id } = conversationOf(c)
      // Must come before the removal: stopping writes the words said so far into the answer's
      // message, which has to exist for that.
      runOf(session, id)?.stop()
      together(session, () => {
        for (const message of messages(session).where('conversationId', id))
          messages(session).remove(message.id)
        for (const step of steps(session).where('conversationId', id)) steps(session).remove(step.id)
        conversations(session).remove(id)
      })
      return c.body(null, 204)
    })

    api.post('/conversations/:id/rewind', async (c) => {
      const { session } = c.var
      const messageId = (await readInput(c)).optionalText('messageId')
      const { id } = conversationOf(c)
      // Searches all messages, not just the thread, because a question already taken back must be
      // found again when the call is repeated.
      const question = messages(session)
        .where('conversationId', id)
        .find((message) => message.id === messageId && message.role === 'user')
      if (!question) throw notFound('Diese Frage gibt es nicht mehr.')
      // The answer to the first call may have got lost.
      if (question.rewindId) return c.json({ text: question.content, rewindId: question.rewindId })
      const thread = threadOf(session, id)
      // Stopped before its messages are marked. An answer that went on would be kept later and
      // offer steps for a question that is no longer there.
      runOf(session, id)?.stop()
      const rewindId = randomUUID()
      // Takes the question and all after it: in a thread of four, the question at place 2 goes
      // together with its answer at place 3. `indexOf` compares objects, so both reads must give
      // the same one for the question.
      setRewound(session, id, thread.slice(thread.indexOf(question)), rewindId)
      return c.json({ text: question.content, rewindId } satisfies RewindResult)
    })

    api.post('/conversations/:id/rewind/:rewindId/undo', (c) => {
      const { session } = c.var
      const { id } = conversationOf(c)
      const all = messages(session).where('conversationId', id)
      const isOurs = ({ rewindId }: Message) => rewindId === c.req.param('rewindId')
      const first = all.findIndex(isOurs)
      if (first < 0) throw notFound('Das lässt sich nicht mehr zurückholen.')
      // Only a standing question after the first returned message blocks the way. With Q1, A1, Q2,
      // A2 and the last two taken back, `first` is 2; a new Q3 behind them leads to 409. Messages
      // under another `rewindId` don't count.
      if (all.slice(first).some(({ rewindId, role }) => !rewindId && role === 'user'))
        throw new Refusal(409, 'moved_on', 'Das Gespräch ist inzwischen weitergegangen.')
      setRewound(session, id, all.filter(isOurs), null)
      return c.body(null, 204)
    })
  },

  demoAfter: ['documents', 'deadlines', 'tasks'],
  addDemo: addDemoConversations,
} satisfies Subject

/** Takes messages back, or returns them with null. What they propose waits only while they stand; what was done stays. */
function setRewound(
  session: Session,
  conversationId: string,
  affected: readonly Message[],
  rewindId: string | null,
) {
  // Steps that were approved or rejected match neither `from` value, so they keep their status in
  // both directions.
  const [from, to] = rewindId ? (['pending', 'expired'] as const) : (['expired', 'pending'] as const)
  together(session, () => {
    conversations(session).patch(conversationId, { updatedAt: new Date().toISOString() }) // other devices look at this
    for (const { id } of affected) {
      messages(session).patch(id, { rewindId })
      for (const step of steps(session).where('runId', id)) {
        if (step.status === from) steps(session).patch(step.id, { status: to })
      }
    }
  })
}
