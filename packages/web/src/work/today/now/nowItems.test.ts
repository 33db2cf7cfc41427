/*
 * Feeds tasks, deadlines and server hints to `buildNowItems` and checks the rows that come out:
 * their order, their words, their actions and what is folded together. All of it runs against one
 * fixed moment, so each date below is to be read as a distance from 12 March 2026. The last tests
 * turn to which rows are seen first.
 */
import type { FocusHint } from '@vandrel/shared/wire/today'
import { expect, it } from 'vitest'
import { deadlineOf, taskOf } from '@/testing/tasks'
import { buildNowItems, shownAtFirst } from './nowItems'

/**
 * Months count from 0, so this is March. Half an hour before midnight, the 13th must still be
 * "morgen" and the 12th not yet overdue: days count, not hours.
 */
const now = new Date(2026, 2, 12, 23, 30)
const document = { id: 'paper', title: 'Rechnung 7', docType: 'rechnung' }
const hint = (kind: FocusHint['kind'], id: string, to?: string): FocusHint => ({ id, kind, text: id, to })
const build = (input: Partial<Parameters<typeof buildNowItems>[0]>) =>
  buildNowItems({ tasks: [], deadlines: [], focus: [], canWrite: true, now, ...input })

it('ranks by urgency; among equals deadlines stand before hints and tasks', () => {
  const items = build({
    tasks: [
      taskOf('someday'),
      taskOf('tomorrow', { dueDate: '2026-03-13' }),
      taskOf('late', { dueDate: '2026-03-01' }),
    ],
    deadlines: [
      deadlineOf('discount', '2026-03-17'),
      deadlineOf('overdue', '2026-03-11', { caseName: 'Akte Weidner', note: 'Az. 3 C 12/26' }),
      deadlineOf('finished', '2026-03-12', { status: 'done' }),
      deadlineOf('far', '2026-04-01'),
    ],
    focus: [
      hint('bank', 'bank'),
      hint('deadline', 'd:unknown'),
      hint('skonto', 's:discount'),
      hint('deadline', 'd:overdue'),
      hint('deadline', 'd:finished'),
      hint('approval', 'never a row'),
    ],
  })
  // "discount" is five days off, but a skonto hint ranks at least 1; "unknown" has no date and
  // gets 2. "far" has no hint and isn't overdue, so it has no row, and "overdue" keeps one row
  // despite its hint.
  expect(items.map(({ key, rank }) => `${rank} ${key}`)).toEqual([
    '0 deadline:overdue',
    '0 task:late',
    '1 deadline:discount',
    '2 deadline:unknown',
    '2 task:tomorrow',
    '3 hint:bank',
    '4 task:someday',
  ])
  expect(items[0]).toMatchObject({
    meta: 'Seit gestern überfällig · Akte Weidner · Az. 3 C 12/26',
    primary: { id: 'deadline-done' },
  })
  // The deadline isn't in the list, so there is nothing to finish and no document to open, and the
  // words fall back to tomorrow.
  expect(items[3]).toMatchObject({ hint: 'morgen fällig', primary: null, more: [] })
})

it('names the colleague who looks after a deadline, so that nobody else does it, too', () => {
  const [petra, me] = [
    { id: 'petra', name: 'Petra Kern' },
    { id: 'me', name: 'Jonas Brand' },
  ]
  const deadlines = [
    deadlineOf('late', '2026-03-11', { owner: petra }),
    deadlineOf('today', '2026-03-12', { owner: petra }),
    deadlineOf('own', '2026-03-12', { owner: me }),
    deadlineOf('open to all', '2026-03-12', { owner: null }),
  ]
  // The deadlines that aren't overdue get a row only through a hint.
  const focus = ['today', 'own', 'open to all'].map((id) => ({
    ...hint('deadline', `d:${id}`),
    detail: 'heute',
  }))
  expect(build({ deadlines, focus, userId: 'me' }).map(({ meta }) => meta)).toEqual([
    'Seit gestern überfällig · Zuständig: Petra Kern',
    'heute · Zuständig: Petra Kern',
    'heute',
    'heute',
  ])
})

// Without a date the task would rank 4, and folding lowers that to 0. With one, its own
// "überfällig" is dropped, as the reminder already says it.
it.each([null, '2026-03-10'])(
  'folds an overdue deadline into the task of its document, due %s',
  (dueDate) => {
    const tasks = [taskOf('check', { kind: 'review', detail: 'Ein Wert ist unsicher.', document, dueDate })]
    expect(build({ tasks, deadlines: [deadlineOf('pay', '2026-03-10', { document })] })).toMatchObject([
      {
        key: 'task:check',
        rank: 0,
        tone: 'rose',
        meta: 'Zahlung: überfällig · Ein Wert ist unsicher.',
        deadlineIds: ['pay'],
      },
    ])
  },
)

// A skonto row has no words about its day, so the hint's detail becomes the reminder; the other
// kind is built from its label and day.
it.each([
  ['cancellation', 'deadline', 'Kündigung: heute fällig'],
  ['skonto', 'skonto', 'Bis heute bezahlen, spart 26,11 €'],
] as const)(
  'says what is due, though the paper still waits for its check: %s',
  (kind, hintKind, expected) => {
    const today = '2026-03-12'
    const tasks = [taskOf('check', { kind: 'review', detail: 'Es fehlt: Art', document, dueDate: today })]
    const deadlines = [deadlineOf('d', today, { kind, document })]
    const focus = [{ ...hint(hintKind, 'd:d'), detail: 'Bis heute bezahlen, spart 26,11 €' }]
    expect(build({ tasks, deadlines, focus })[0]!.meta).toContain(`${expected} · `)
  },
)

it('names the day of a deadline that the deadline book leads to, weeks ahead', () => {
  const tasks = [taskOf('check', { kind: 'review', document })]
  // The hint's id gives "d", what follows the colon. The deadline is found, so its real date is
  // told and not the "morgen fällig" that stands in for an unknown one.
  const deadlines = [deadlineOf('d', '2026-04-08', { kind: 'objection', document })]
  expect(build({ tasks, deadlines, focus: [hint('deadline', 'deadline:d')] })[0]!.meta).toContain(
    'Einspruch: bis 08.04.',
  )
})

// One review task covers one waiting document, so the hint goes; with two waiting it stays, and
// its rank 3 puts it before the undated task.
it.each([
  [1, ['task:check']],
  [2, ['hint:review', 'task:check']],
])('points to reviews only when tasks don’t cover all %i', (needsReview, keys) => {
  const tasks = [taskOf('check', { kind: 'review', document })]
  const items = build({ tasks, needsReview, focus: [hint('review', 'review', '/ablage')] })
  expect(items.map(({ key }) => key)).toEqual(keys)
})

it.each([
  [
    'an approval is decided, never ticked off',
    { kind: 'approve' },
    ['done', 'approve', 'dismiss', 'open'],
    true,
    ['approve', 'Ablehnen'],
  ],
  ['a guest may only open', { document }, ['confirm', 'snooze'], false, ['Öffnen']],
  ['a guest gets nothing without a document', {}, ['done', 'open'], false, [undefined]],
])('%s', (_case, details, actionIds, canWrite, labels) => {
  // Opening needs a document and everything else needs `canWrite`. If no action is left, a
  // document still gives "Öffnen"; without one, `primary` is null and its label undefined.
  const [row] = build({ tasks: [taskOf('task', details, actionIds)], canWrite })
  expect([row?.primary, ...row!.more].map((action) => action?.label)).toEqual(labels)
})

it('shows the deadlines that end today or tomorrow at first, however much is overdue', () => {
  const bills = Array.from({ length: 7 }, (_, at) => deadlineOf(`bill ${at}`, '2026-03-01'))
  const items = build({
    tasks: [taskOf('today', { dueDate: '2026-03-12' })],
    deadlines: [
      ...bills,
      deadlineOf('discount', '2026-03-17'),
      deadlineOf('appeal', '2026-03-12'),
      deadlineOf('objection', '2026-03-13'),
    ],
    focus: [hint('skonto', 's:discount'), hint('deadline', 'd:appeal'), hint('deadline', 'd:objection')],
  })
  // The first five places go to bills. Of the later rows, only those with the words for today or
  // tomorrow stay: the discount and the task have no such words, though both rank 1.
  expect(shownAtFirst(items).map(({ refId }) => refId)).toEqual([
    ...bills.slice(0, 5).map(({ id }) => id),
    'appeal',
    'objection',
  ])
})

it('lists what colleagues ask for before the papers of an imported folder', () => {
  const papers = Array.from({ length: 7 }, (_, at) =>
    taskOf(`paper ${at}`, { kind: 'review', createdAt: '2026-03-12T08:00:00Z' }),
  )
  const dated = taskOf('dated', { kind: 'review', dueDate: '2026-03-16' })
  // All nine rows have rank 4, so the order of the tasks decides: reviews without a date go behind
  // the rest.
  const items = build({ tasks: [...papers, taskOf('leave', { kind: 'approve' }), dated] })
  expect(items.slice(0, 2).map(({ refId }) => refId)).toEqual(['dated', 'leave'])
})
