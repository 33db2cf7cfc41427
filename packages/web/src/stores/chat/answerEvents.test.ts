/*
 * Feeds short lists of stream events into an empty answer and checks what has become of it. The
 * events go one by one through `changeByEvent`, and `changeMessage` lays each result over the
 * answer, so later events build on earlier ones. The last table tries `isAllDone` on plain lists
 * of cards, without a stream.
 */
import type { Card } from '@vandrel/shared'
import type { AskStreamEvent } from '@vandrel/shared/wire/conversations'
import { expect, it } from 'vitest'
import { changeByEvent } from './answerEvents'
import { isAllDone } from './isAllDone'
import { changeMessage, makeAnswerPlaceholder, visibleConfirms, visibleTables } from './messages'

/**
 * Puts a `start` for run `r` before the given events. It sets the status to `streaming`, without
 * which `stopped` would change no more than the id, and the run id by which cards expire.
 */
function answerAfter(...events: object[]) {
  const answer = makeAnswerPlaceholder('Frage')
  for (const event of [{ type: 'start', runId: 'r' }, ...events]) {
    changeMessage(answer, changeByEvent(answer, event as AskStreamEvent))
  }
  return answer
}

/**
 * The id serves as step id too, so `confirmCard('a')` and `asks('a')` speak of the same step.
 */
const confirmCard = (id: string, given?: object) => ({
  id,
  kind: 'confirm',
  runId: 'r',
  stepId: id,
  ...given,
})
const shows = (card: object) => ({ type: 'card', card })
const asks = (id: string) => ({ type: 'confirm', step: { id, preview: { title: 'Titel', rows: [] } } })
const works = (id: string, given?: object) => ({ type: 'step', step: { id, status: 'running', ...given } })

it('lays news of a step over what is known, and passes over what it does not know', () => {
  const answer = answerAfter(
    works('s', { label: 'Suche' }),
    works('s', { status: 'done', summary: '3' }),
    { type: 'token', text: 'falsch' },
    { type: 'reset' },
    { type: 'ping' },
    shows({ id: 'x', kind: 'unheard' }),
  )
  expect(answer).toMatchObject({
    text: '',
    cards: [],
    steps: [{ label: 'Suche', status: 'done', summary: '3' }],
  })
})

// The higher rank wins, and a missing status ranks 0 like `pending`: `approved` (2) stays against
// nothing (0), but `expired` (1) gives way to `approved` (2). The title comes from the later card
// in all cases.
it.each([
  ['approved', undefined, 'approved'],
  ['rejected', 'expired', 'rejected'],
  ['failed', 'pending', 'failed'],
  ['expired', 'approved', 'approved'],
])('makes of a card that is %s and then %s: %s', (old, next, status) => {
  const { cards } = answerAfter(shows(confirmCard('a', { status: old })), {
    type: 'card_update',
    card: confirmCard('a', { status: next, title: 'Neu' }),
  })
  expect(cards).toMatchObject([{ status, title: 'Neu' }])
})

it('ends with the listed cards first, of which alone a confirmation stays open', () => {
  const answer = answerAfter(
    ...[confirmCard('unlisted'), confirmCard('foreign', { runId: 'other' })].map(shows),
    shows(confirmCard('decided', { status: 'approved', result: 'Angelegt' })),
    works('w'),
    asks('inline'),
    { type: 'done', messageId: 'm', cards: [confirmCard('open'), confirmCard('decided'), 'no card'] },
  )
  // `decided` is listed without a status and keeps its approval and result. `unlisted` belongs to
  // run `r` and expires, while `foreign` belongs to another run and stays as it was. The string
  // among the listed cards is dropped.
  expect(answer.cards.map(({ id, status, result }) => [id, status, result])).toEqual([
    ['open', undefined, undefined],
    ['decided', 'approved', 'Angelegt'],
    ['unlisted', 'expired', undefined],
    ['foreign', undefined, undefined],
  ])
  expect(answer).toMatchObject({ id: 'm', confirms: [{ state: 'expired' }], steps: [{ status: 'done' }, {}] })
})

it.each([
  [
    { type: 'error', message: 'Kaputt.' },
    { status: 'error', error: 'Kaputt.' },
  ],
  [
    { type: 'stopped', messageId: 'm' },
    { status: 'aborted', id: 'm' },
  ],
])('leaves nothing open after %o', (event, expected) => {
  // `asks('s')` adds a waiting step beside the running `w`, hence two steps, and both end as
  // errors.
  expect(answerAfter(works('w'), asks('s'), shows(confirmCard('s')), event)).toMatchObject({
    ...expected,
    steps: [{ status: 'error' }, { status: 'error' }],
    confirms: [{ state: 'expired' }],
    cards: [{ status: 'expired' }],
  })
})

it('hides behind a card what the card shows', () => {
  const table = { type: 'table', columns: [], rows: [] }
  const answer = answerAfter(asks('a'), asks('b'), shows(confirmCard('a')), table)
  expect([visibleConfirms(answer).map(({ stepId }) => stepId), visibleTables(answer).length]).toEqual([
    ['b'],
    1,
  ])
  expect(visibleTables(answerAfter(table, shows({ id: 't', kind: 'table' })))).toEqual([])
})

const CALM = { kind: 'briefing', stats: { needsYou: 0 } }
const CHEER = { kind: 'notice', tone: 'success', text: 'Alles erledigt, schönen Abend.' }

// An empty task list doesn't stand in the way, but a deadline or a choice does. Something still in
// `processing` outweighs the cheerful notice.
it.each([
  [[CALM, { kind: 'tasks', taskIds: [] }], true],
  [[CALM, { kind: 'deadlines', deadlineIds: ['d'] }], false],
  [[CALM, { kind: 'choice' }], false],
  [[{ kind: 'briefing', stats: { needsYou: 0, processing: 1 } }, CHEER], false],
  [[CHEER], true],
  [[{ ...CHEER, tone: 'info' }], false],
])('takes %j for all done: %s', (cards, expected) => expect(isAllDone(cards as Card[])).toBe(expected))
