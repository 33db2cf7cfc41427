import { formatWeekdayDate, makeCard, type Card } from '@vandrel/shared'
import type { BriefingCardData } from '@vandrel/shared/wire/cards'

const TOP_KINDS: readonly string[] = ['briefing', 'choice', 'open', 'events']
const MOST_DEADLINES = 3

function shortened(card: Card): Card {
  const { kind, deadlineIds, total } = card
  if (kind !== 'deadlines' || !Array.isArray(deadlineIds)) return card
  return { ...card, deadlineIds: deadlineIds.slice(0, MOST_DEADLINES), total: total ?? deadlineIds.length }
}

/** What the empty chat shows at once, and what waits under "Mehr für heute". */
export const splitStartCards = (cards: readonly Card[]) => ({
  top: cards.filter(({ kind }) => TOP_KINDS.includes(kind)),
  further: cards.filter(({ kind }) => !TOP_KINDS.includes(kind)).map(shortened),
})

/** Greets the user while the server can't tell what the day holds. */
export const fallbackBriefing = (greeting: string, now = new Date()) =>
  makeCard('briefing', {
    greeting,
    dateLabel: formatWeekdayDate(now),
    stats: { filed: 0, linked: 0, needsYou: 0 },
  }) as BriefingCardData
