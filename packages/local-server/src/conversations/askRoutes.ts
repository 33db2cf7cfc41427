/*
 * Handles questions and their streamed answers, and the decisions on the steps that those answers
 * propose. Asking starts a run in a new or existing conversation and streams it; the live route
 * joins the same run again. Proposed steps wait as pending until they are confirmed or declined,
 * and may be replanned before that. When a decision yields a report, it is added to the step's
 * conversation as an assistant message.
 */
import type { ConfirmResult, PendingApproval } from '@vandrel/shared/wire/conversations'
import { findAction } from '../actions/library'
import type { Api, Call } from '../core/subject'
import { decideBackfill } from '../filing/backfill'
import { eventStream } from '../http/eventStream'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import type { Question } from '../pendro/answerQuestion'
import { pendros } from '../pendro/profiles'
import { previewOf } from '../pendro/proposals'
import { confirmCardOf, decideStep, findStep, replanStep, steps } from '../pendro/steps'
import { changeMessage } from '../team/messages'
import { tellMessage } from '../team/tellMessage'
import { addMessage, conversations, messages, startConversation } from './conversations'
import { runOf, startRun, type Run } from './runs'

const QUESTION = { label: 'Die Frage', max: 8000 }
const LABEL = { label: 'Die Kurzform', max: 500 }
const MOST_ATTACHMENTS = 10
const MOST_IN_CONTEXT = 20

/** Asking, following and stopping an answer, and the yes or no to what it proposes. */
export function askRoutes(api: Api) {
  api.post('/ask', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const question = readQuestion(input)
    const action = input.has('actionId')
      ? await findAction(session, input.optionalText('actionId'))
      : undefined
    const conversationId = input.optionalText('conversationId')
    const chosen = pendros(session).get(input.optionalText('pendroId'))
    // An existing conversation keeps its own pendro and case; the one chosen in the request counts
    // only for a new conversation.
    const { id, pendroId, caseId } = conversationId
      ? conversations(session).require(conversationId)
      : startConversation(session, { ...question, pendroId: chosen?.id }, action?.title)
    return streamOf(c, startRun(session, id, { ...question, pendroId, caseId }))
  })

  api.get('/chat/conversations/:id/live', (c) => {
    const run = runOf(c.var.session, conversations(c.var.session).require(c.req.param('id')).id)
    // Without a run to follow, the answer is an empty 204, not an error.
    return run ? streamOf(c, run) : c.body(null, 204)
  })

  api.post('/chat/runs/:runId/stop', (c) => {
    const { id, conversationId } = messages(c.var.session).require(c.req.param('runId'))
    const run = runOf(c.var.session, conversationId)
    // The conversation may have moved on to another run, so it is stopped only if the ids match.
    // The caller gets 204 either way.
    if (run?.id === id) run.stop()
    return c.body(null, 204)
  })

  api.get('/approvals', (c) => {
    const { session } = c.var
    const waiting = steps(session).where('status', 'pending').reverse()
    return c.json(
      waiting.map(({ id, runId, conversationId, proposal }): PendingApproval => {
        const { title, rows, items = [] } = previewOf(proposal)
        const conversationTitle = conversations(session).get(conversationId)?.title ?? null
        // Single items are shown as rows ahead of the proposal's own, so the list needs no
        // separate form for them.
        const listed = items.map(({ label }) => ({ label: 'Aufgabe', after: label }))
        return { id, runId, stepId: id, conversationId, conversationTitle, title, rows: [...listed, ...rows] }
      }),
    )
  })

  api.post('/ask/:runId/replan', async (c) => {
    const input = await readInput(c)
    // Replanning changes the inputs and returns a new card; the yes or no still has to come
    // through confirm.
    const step = findStep(c.var.session, c.req.param('runId'), input.optionalText('stepId'))
    return c.json({ card: confirmCardOf(replanStep(c.var.session, step, input.part('inputs'))) })
  })

  api.post('/ask/:runId/confirm', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    // Read first because the guest check below concerns approval alone: a guest may still decline.
    const approve = input.flag('approve')
    // Guests may ask, and somebody may have become one since the step was proposed.
    if (approve && session.role === 'guest')
      throw forbidden('Als Gast kannst Du hier nur lesen, nichts ändern.')
    // The run id may belong to a backfill, which has no step to look up. It is therefore tried
    // first, and findStep runs only if there was none.
    const backfill = decideBackfill(session, c.req.param('runId'), approve)
    if (backfill) return c.json(backfill)

    const step = findStep(session, c.req.param('runId'), input.optionalText('stepId'))
    // Undefined means that no selection was sent, which differs from an empty list, where nothing
    // was selected.
    const itemIds = input.has('items') ? input.texts('items') : undefined
    const { status, report } = decideStep(session, step, { approve, itemIds, inputs: input.part('inputs') })
    // Asked in a team channel: colleagues see the proposal there, too.
    if (!step.conversationId) tellMessage(session, 'message_updated', changeMessage(session, step.runId, {}))
    const result: ConfirmResult = { status, resumed: false, ...report }
    // A step from a team channel has no conversation to add the report to, so the result goes back
    // without a message id.
    if (!report || !step.conversationId) return c.json(result)
    const { id } = addMessage(session, step.conversationId, {
      role: 'assistant',
      content: report.text,
      cards: report.cards,
    })
    return c.json({ ...result, conversationId: step.conversationId, messageId: id } satisfies ConfirmResult)
  })
}

/**
 * The connection only follows the run, so /ask and the live route can share this for the same one.
 */
const streamOf = (c: Call, run: Run) => eventStream(c, (send, end) => run.follow({ send, end }))

function readQuestion(input: Input): Question {
  const text = input.optionalText('question', QUESTION) ?? ''
  const attachments = input.has('attachments') ? input.texts('attachments', MOST_ATTACHMENTS) : []
  // Attachments alone are enough for a question; only a request with neither text nor attachments
  // is refused.
  if (!text && attachments.length === 0) throw invalid('question', 'Die Frage fehlt.')
  const context = input.part('context')
  return {
    text,
    label: input.optionalText('label', LABEL) ?? undefined,
    attachments,
    context: {
      documentIds: context.has('documentIds') ? context.texts('documentIds', MOST_IN_CONTEXT) : [],
      folderId: context.optionalText('folderId') ?? undefined,
      caseId: context.optionalText('caseId') ?? undefined,
    },
  }
}
