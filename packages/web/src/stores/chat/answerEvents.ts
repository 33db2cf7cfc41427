/*
 * Translates the events of an answer's stream into changes of that answer. `changeByEvent` picks
 * the change by the event's type and returns it without touching the answer; the caller has to
 * apply it before the next event, since text, steps and cards build on what is already there. An
 * answer ends through `completed`, `failed`, `aborted` or `settled`, which close confirmations
 * that can no longer be given. Steps, confirmations and cards are matched by id, so repeated news
 * changes an entry in place.
 */
import { isCard, type Card } from '@vandrel/shared'
import type {
  AskConfirmEvent,
  AskDoneEvent,
  AskStreamEvent,
  ChatStep,
} from '@vandrel/shared/wire/conversations'
import {
  cardsAmong,
  emptyLists,
  FAILED_TEXT,
  INTERRUPTED_TEXT,
  type InlineConfirm,
  type MessageChange,
  type ThreadMessage,
} from './messages'

type Answer = Readonly<ThreadMessage>

/** What an event of the stream changes in its answer. */
export function changeByEvent(answer: Answer, event: AskStreamEvent): MessageChange {
  switch (event.type) {
    case 'token':
      return { text: answer.text + (event.text ?? '') }
    case 'start':
      // Empties the text as well, so a stream that starts over builds the answer anew instead of
      // appending to the old words.
      return { ...emptyLists(), runId: event.runId, text: '', status: 'streaming', error: null }
    case 'reset':
      return { text: '' }
    case 'step':
      return { steps: withStep(answer.steps, event.step) }
    case 'confirm':
      return askingFor(answer, event)
    case 'citations':
      return { citations: event.citations ?? [] }
    case 'table':
      return { tables: [...answer.tables, { columns: event.columns, rows: event.rows }] }
    case 'card':
    case 'card_update':
      // An update for a card that isn't there yet adds it, just as `card` does. What `isCard`
      // refuses changes nothing.
      return isCard(event.card) ? { cards: withCard(answer.cards, event.card) } : {}
    case 'done':
      return completed(answer, event)
    case 'error':
      return failed(answer, event.message || FAILED_TEXT)
    case 'stopped':
      // The id is taken over even when `aborted` yields nothing because the answer was no longer
      // streaming.
      return { ...aborted(answer), ...(event.messageId && { id: event.messageId }) }
    default:
      return {}
  }
}

export const failed = (answer: Answer, error: string): MessageChange => ({
  ...brokenOff(answer),
  status: 'error',
  error,
})

/**
 * Unlike `failed`, this leaves an answer alone that has already ended, so a late stop can't
 * overwrite its status.
 */
export const aborted = (answer: Answer): MessageChange =>
  answer.status === 'streaming' ? { ...brokenOff(answer), status: 'aborted' } : {}

/** For an answer whose stream has ended without a last word: it is what has come. */
export function settled(answer: Answer): MessageChange {
  const { text, tables, confirms, cards } = answer
  // Steps and citations don't count as content: an answer with blank text and two steps, but no
  // table, confirmation or card, is treated as interrupted.
  const hasContent = text.trim() !== '' || [tables, confirms, cards].some((list) => list.length > 0)
  return hasContent
    ? { status: 'done', confirms: expireConfirms(confirms) }
    : failed(answer, INTERRUPTED_TEXT)
}

/** Puts an item in the place of its former self, or at the end. */
function upsert<Item>(list: readonly Item[], item: Item, idOf: (item: Item) => string, merge = latter<Item>) {
  const isSame = (other: Item) => idOf(other) === idOf(item)
  // Keeps the order: putting a new `b` into `[a, b, c]` gives `[a, b, c]` with `b` merged, while
  // an unknown `d` goes to the end.
  return list.some(isSame) ? list.map((old) => (isSame(old) ? merge(old, item) : old)) : [...list, item]
}

const latter = <Item>(_old: Item, next: Item) => next
const idOf = ({ id }: { id: string }) => id

/**
 * Later news may carry just the fields that changed; a label from the first event survives a
 * second one without it.
 */
const withStep = (steps: readonly ChatStep[], step: ChatStep) =>
  upsert(steps, step, idOf, (old, next) => ({ ...old, ...next }))

const withCard = (cards: readonly Card[], card: Card) => upsert(cards, card, idOf, mergeCard)

/**
 * A status that isn't listed here, such as `pending`, and a missing one rank 0. At equal rank the
 * later news wins.
 */
const CONFIRM_RANKS: Record<string, number> = { expired: 1, failed: 1, approved: 2, rejected: 2 }

const rankOf = ({ status }: Card) => CONFIRM_RANKS[String(status)] ?? 0

/** News of a confirm card never takes back a decision. */
function mergeCard(old: Card | undefined, next: Card): Card {
  if (old?.kind !== 'confirm' || next.kind !== 'confirm' || rankOf(old) <= rankOf(next)) return next
  // Only the status and an existing result come from the old card; title and the rest are taken
  // from the new one.
  return { ...next, status: old.status, ...(old.result != null && { result: old.result }) }
}

/**
 * One event changes two lists: the confirmation to be answered, and its step, which now waits.
 * Both carry the step's id. A second request for the same step replaces the first and is pending
 * again.
 */
function askingFor(answer: Answer, { step: { id, tool, label, preview } }: AskConfirmEvent): MessageChange {
  const rows = [...(preview?.rows ?? [])]
  const confirm: InlineConfirm = { stepId: id, tool, label, title: preview?.title, rows, state: 'pending' }
  return {
    confirms: upsert(answer.confirms, confirm, ({ stepId }) => stepId),
    steps: withStep(answer.steps, { id, tool, label, status: 'waiting' }),
  }
}

const isPendingConfirm = ({ kind, status }: Card) => kind === 'confirm' && (status ?? 'pending') === 'pending'

const expireConfirms = (confirms: readonly InlineConfirm[]) =>
  confirms.map((confirm): InlineConfirm =>
    ['pending', 'sending'].includes(confirm.state) ? { ...confirm, state: 'expired' } : confirm,
  )

/**
 * Cards of other runs keep their state, because the end of this run says nothing about them.
 */
const expireCards = (cards: readonly Card[], runId: string | null) =>
  cards.map((card) =>
    isPendingConfirm(card) && card.runId === runId ? { ...card, status: 'expired' } : card,
  )

const endSteps = (steps: readonly ChatStep[], open: ChatStep['status'][], status: ChatStep['status']) =>
  steps.map((step) => (open.includes(step.status) ? { ...step, status } : step))

const brokenOff = (answer: Answer): MessageChange => ({
  confirms: expireConfirms(answer.confirms),
  cards: expireCards(answer.cards, answer.runId),
  steps: endSteps(answer.steps, ['running', 'waiting'], 'error'),
})

/** The cards that `done` lists come first. Only those can wait for a decision after their run has ended. */
function finalCards({ cards, runId }: Answer, listed: readonly Card[]): Card[] {
  const former = new Map(cards.map((card) => [card.id, card]))
  const unlisted = cards.filter((card) => !listed.some(({ id }) => id === card.id))
  // With `x` pending and `a` approved, both of this run, and `b` and `a` listed, the result is
  // `b`, `a` still approved, then `x` expired.
  return [...listed.map((card) => mergeCard(former.get(card.id), card)), ...expireCards(unlisted, runId)]
}

/**
 * An empty text or an empty list of citations in the event doesn't wipe out what was streamed, but
 * an empty list of suggestions does replace the old one. Steps that wait stay waiting; just the
 * running ones become done.
 */
const completed = (answer: Answer, event: AskDoneEvent): MessageChange => ({
  id: event.messageId,
  text: event.text || answer.text,
  citations: event.citations?.length ? event.citations : answer.citations,
  steps: endSteps(answer.steps, ['running'], 'done'),
  confirms: expireConfirms(answer.confirms),
  cards: finalCards(answer, cardsAmong(event.cards)),
  suggestions: event.suggestions ?? answer.suggestions,
  status: 'done',
  error: null,
  createdAt: answer.createdAt ?? new Date().toISOString(),
  ...(event.usage && { usage: event.usage }),
})
