/*
 * Sends approvals and rejections of waiting steps to the server and carries the outcome back into
 * the chat. A decision can come from a confirm inside an answer, from a card, or from a pending
 * approval outside the thread. Each path asks the server first, then notes the status in the
 * shared decision log and applies that log to the messages in the thread. When a card or approval
 * makes the run resume, the run driver follows its conversation; otherwise the conversation list
 * is loaded again.
 */
import type { Card } from '@vandrel/shared'
import type { ConfirmRequest, ConfirmResult, PendingApproval } from '@vandrel/shared/wire/conversations'
import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { chatApi } from '@/api/tables/chatApi'
import type { ConversationList } from './conversationList'
import type { DecisionLog } from './decisionLog'
import {
  cardsAmong,
  changeMessage,
  makeLocalAnswer,
  type InlineConfirm,
  type ThreadMessage,
} from './messages'
import type { RunDriver } from './runDriver'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  driver: RunDriver
  list: ConversationList
  decisionLog: DecisionLog
  celebrateIfAllDone: (cards: readonly Card[]) => void
}

/** What a decision needs to know of a confirm card. */
interface AskingCard {
  id: string
  runId: string
  stepId: string
}

const isUnknownStep = (failure: unknown) => isApiError(failure) && failure.status === 404

const statusFor = (approve: boolean) => (approve ? 'approved' : 'rejected')

/**
 * Replaces the whole list instead of changing one entry, because messages are only shallowly
 * reactive and a change inside an entry would wake nothing.
 */
function setConfirmState(answer: ThreadMessage, stepId: string, state: InlineConfirm['state']) {
  answer.confirms = answer.confirms.map((confirm) =>
    confirm.stepId === stepId ? { ...confirm, state } : confirm,
  )
}

function setCardStatus(answer: ThreadMessage | undefined, id: string, status: string) {
  changeMessage(answer, { cards: answer?.cards.map((card) => (card.id === id ? { ...card, status } : card)) })
}

/** The user's yes or no to a step that waits for it. Failures reach the caller, who shows them. */
export function createDecisions({ thread, driver, list, decisionLog, celebrateIfAllDone }: Parts) {
  /** The step may stand in the thread under another key by now, or have been decided outside the chat. */
  function record(runId: string, stepId: string, status: string) {
    decisionLog.note(runId, stepId, status)
    thread.messages.value.forEach(decisionLog.applyTo)
  }

  async function confirm(key: string, stepId: string, approve: boolean) {
    const answer = thread.find(key)
    const stateNow = () => answer?.confirms.find((confirm) => confirm.stepId === stepId)?.state
    // A second click while the first request is under way ends here, so one step is not decided
    // twice from this answer.
    if (!answer?.runId || stateNow() === 'sending') return
    const { runId } = answer

    setConfirmState(answer, stepId, 'sending')
    let status: string | undefined
    try {
      status = (await api.ask.confirm(runId, { stepId, approve })).status
    } catch (failure) {
      // The state is put back only if it is still 'sending': whatever was set during the request
      // stands. A 404 gives 'expired', while other failures give 'pending', so the user can try
      // again.
      if (stateNow() === 'sending')
        setConfirmState(answer, stepId, isUnknownStep(failure) ? 'expired' : 'pending')
      throw failure
    }
    setConfirmState(answer, stepId, statusFor(approve))
    record(runId, stepId, status ?? statusFor(approve)) // another device may have been faster
  }

  function showFollowUp({ id, runId, stepId }: AskingCard, { text = '', cards, messageId }: ConfirmResult) {
    // The card may come back under another id, so the same run and step identify it as well.
    const isDecidedCard = (card: Card) =>
      card.kind === 'confirm' && (card.id === id || (card.runId === runId && card.stepId === stepId))
    const others = cardsAmong(cards).filter((card) => !isDecidedCard(card))
    if (!text && others.length === 0) return
    thread.append(makeLocalAnswer(text ?? '', others, messageId))
    celebrateIfAllDone(others)
  }

  async function confirmCard(
    key: string | null | undefined,
    card: AskingCard,
    approve: boolean,
    { items, inputs }: Pick<ConfirmRequest, 'items' | 'inputs'> = {},
  ) {
    const answer = key ? thread.find(key) : undefined
    if (answer?.busyCards.includes(card.id)) return
    const { runId, stepId } = card
    // Remembered before the request, since the user may open another conversation before the reply
    // arrives.
    const askedIn = thread.activeId.value
    let result: ConfirmResult

    changeMessage(answer, { busyCards: [...(answer?.busyCards ?? []), card.id] })
    try {
      // A rejection makes this `false`, which spreads to nothing: inputs and items travel only
      // with a yes.
      const chosen = approve && { ...(items && { items }), ...(inputs && { inputs }) }
      result = await chatApi.confirm(runId, { stepId, approve, ...chosen })
    } catch (failure) {
      if (isUnknownStep(failure)) setCardStatus(answer, card.id, 'expired')
      throw failure
    } finally {
      // Filters the list as it is now, so that other cards which became busy meanwhile stay busy.
      changeMessage(answer, { busyCards: answer?.busyCards.filter((id) => id !== card.id) })
    }

    const status = result.status ?? statusFor(approve)
    setCardStatus(answer, card.id, status)
    record(runId, stepId, status)
    // The resumed run brings its own answer, so neither a follow-up message nor a reload of the
    // list is needed here.
    if (result.resumed && result.conversationId) return driver.follow(result.conversationId)
    const isShown = thread.activeId.value === askedIn
    if (isShown) showFollowUp(card, result)
    void list.load({ own: isShown ? askedIn : null })
  }

  // Works without a message or busy mark; the caller gets the result and has to prevent double
  // clicks itself.
  async function decideApproval(approval: PendingApproval, approve: boolean): Promise<ConfirmResult> {
    const { runId, stepId } = approval
    const result = await chatApi.confirm(runId, { stepId, approve })
    record(runId, stepId, result.status ?? statusFor(approve))
    const conversationId = result.conversationId ?? approval.conversationId
    if (result.resumed && conversationId) driver.follow(conversationId)
    else void list.load()
    return result
  }

  return { confirm, confirmCard, decideApproval }
}
