import { onSessionEnd } from '@/api/session'
import { changeMessage, type ThreadMessage } from './messages'

interface Decision {
  status: 'approved' | 'rejected'
  result?: unknown
}

export type DecisionLog = ReturnType<typeof createDecisionLog>

const isDecided = (status: unknown) => status === 'approved' || status === 'rejected'

/**
 * What the user has said to which step. A stream that is told again asks again; without this, a step that was
 * carried out would look open, and in the end expired.
 */
export function createDecisionLog() {
  const decisions = new Map<string, Decision>()
  const keyOf = (runId: unknown, stepId: unknown) => `${runId} ${stepId}`

  function note(runId: unknown, stepId: unknown, status: unknown, result?: unknown) {
    if (isDecided(status)) decisions.set(keyOf(runId, stepId), { status, ...(result != null && { result }) })
  }

  /** Before an answer is emptied: its cards may know of decisions made elsewhere. */
  function noteCardsOf({ cards }: ThreadMessage) {
    for (const card of cards)
      if (card.kind === 'confirm') note(card.runId, card.stepId, card.status, card.result)
  }

  function applyTo(answer: ThreadMessage) {
    if (answer.confirms.length === 0 && !answer.cards.some(({ kind }) => kind === 'confirm')) return
    changeMessage(answer, {
      confirms: answer.confirms.map((confirm) => {
        const decision = decisions.get(keyOf(answer.runId, confirm.stepId))
        return decision ? { ...confirm, state: decision.status } : confirm
      }),
      cards: answer.cards.map((card) => {
        const isOpen = card.kind === 'confirm' && !isDecided(card.status) && card.status !== 'failed'
        const decision = isOpen && decisions.get(keyOf(card.runId, card.stepId))
        return decision ? { ...card, ...decision } : card
      }),
    })
  }

  onSessionEnd(() => decisions.clear())

  return { note, noteCardsOf, applyTo }
}
