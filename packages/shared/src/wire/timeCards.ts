import type { Card } from '../pendro/cards'

export interface DeadlinesCardData extends Card {
  kind: 'deadlines'
  deadlineIds: string[]
  title?: string
  /** How many deadlines the answer is about, when the card shows only some. */
  total?: number
}

export interface EventsCardData extends Card {
  kind: 'events'
  from: string
  to: string
  title?: string
}

export interface AbsencesCardData extends Card {
  kind: 'absences'
  /** `balance` shows one's own leave account in the year of `from`. */
  mode: 'balance' | 'team'
  from: string
  to: string
  /** Limits the team to these people. */
  userIds?: string[]
  title?: string
}
