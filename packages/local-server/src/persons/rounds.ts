import { todayIso, type ReturnAnswer, type ReturnKind } from '@vandrel/shared'
import type { NewReturnRound, ReturnRound, ReturnRoundItem } from '@vandrel/shared/wire/persons'
import { firmTable, type Firm, staff } from '../core/session'
import { childrenOf, type StoredPerson } from './records'

interface StoredAnswer {
  status: ReturnAnswer
  answeredBy: string | null
  /** `link` for the parents' own. */
  via: 'link' | null
}

export interface StoredRound extends Required<NewReturnRound> {
  id: string
  createdAt: string
  /** By the child's record. */
  answers: Record<string, StoredAnswer>
}

export const returnRounds = firmTable<StoredRound>('returnRounds', {
  missing: 'Diesen Rücklauf gibt es nicht mehr.',
  visibleTo: staff,
})

/** How a round of each kind can be answered, besides not at all. */
export const ANSWERS: Record<ReturnKind, ReturnAnswer[]> = {
  einverstaendnis: ['zugestimmt', 'abgelehnt'],
  lesebestaetigung: ['gelesen'],
  geld: ['gelesen', 'bezahlt'],
}

const NONE: StoredAnswer = { status: 'offen', answeredBy: null, via: null }
export const answerOf = (round: StoredRound, child: StoredPerson) => round.answers[child.id] ?? NONE

export const newestFirst = (a: StoredRound, b: StoredRound) => b.createdAt.localeCompare(a.createdAt)

/** Of a request whose day has passed, the parents of a child that came later are asked nothing. */
export const concerns = ({ group, dueDate, createdAt }: StoredRound, child: StoredPerson) =>
  (!group || child.group === group) &&
  (!dueDate || child.createdAt <= createdAt || todayIso(new Date(child.createdAt)) <= dueDate)

export const childrenAsked = (firm: Firm, round: StoredRound) =>
  childrenOf(firm).filter((child) => concerns(round, child))

export function setAnswer(
  firm: Firm,
  { id, answers }: StoredRound,
  child: StoredPerson,
  answer: StoredAnswer,
) {
  return returnRounds(firm).patch(id, { answers: { ...answers, [child.id]: answer } })
}

/** Money is returned once it is paid: who has only read the letter shows by name, and still as open. */
export function describeItem(round: StoredRound, child: StoredPerson): ReturnRoundItem {
  const answer = answerOf(round, child)
  const isUnpaid = round.kind === 'geld' && answer.status === 'gelesen'
  return { akteId: child.id, name: child.name, ...answer, ...(isUnpaid && { status: 'offen' }) }
}

export function describeRound(firm: Firm, round: StoredRound): ReturnRound {
  const { id, kind, title, dueDate } = round
  const items = childrenAsked(firm, round).map((child) => describeItem(round, child))
  const open = items.filter(({ status }) => status === 'offen').length
  const counts = { done: items.length - open, open, total: items.length }
  return { id, kind, title, dueDate, counts, items }
}
