/*
 * Decides from an answer's cards whether all work is done: a briefing's numbers count first, and a
 * success notice only without one.
 */
import { isRecord, type Card } from '@vandrel/shared'

const isFilled = (list: unknown) => Array.isArray(list) && list.length > 0

const asksForWork = (card: Card) =>
  card.kind === 'choice' ||
  (card.kind === 'tasks' && isFilled(card.taskIds)) ||
  (card.kind === 'deadlines' && isFilled(card.deadlineIds))

const saysAllDone = ({ kind, tone, text }: Card) =>
  kind === 'notice' && tone === 'success' && /alles erledigt/i.test(String(text))

/** Whether the cards tell that nothing is left to do. */
export function isAllDone(cards: readonly Card[]): boolean {
  const briefing = cards.find(({ kind }) => kind === 'briefing')
  if (!briefing) return cards.some(saysAllDone)
  const { stats } = briefing
  // `needsYou` must be exactly 0, so a missing number counts as not done.
  return isRecord(stats) && stats.needsYou === 0 && !stats.processing && !cards.some(asksForWork)
}
