/*
 * Feeds made-up documents to the pure functions of `documentReadings` and compares what they leave
 * over: tasks, deadlines, chips and changed fields. Each list mixes entries that must stay with
 * some that must go, so a lost condition shows up as a surplus entry.
 */
import type { BankAlert } from '@vandrel/shared/wire/documentRecord'
import type { Task } from '@vandrel/shared/wire/tasks'
import { expect, it } from 'vitest'
import { documentDetail } from '@/testing/documents'
import { deadlineOf } from '@/testing/tasks'
import { classificationChanges, extraChips, finishedEarly, openTasks } from './documentReadings'

it.each([
  ['needs_review', ['pay']],
  ['filed', ['review', 'pay']],
] as const)('lists, while %s, no task that is worked elsewhere on the screen', (status, listed) => {
  const tasks = ['review', 'bank', 'pay'].map((id) => ({ id, kind: id, status: 'open' }) as Task)
  // `old` drops out as done and `bank` because an alert names its id. `review` is left out only
  // while the status is `needs_review`.
  const doc = documentDetail('a', { status, tasks: [...tasks, { id: 'old', status: 'done' } as Task] })
  const bank = { alerts: [{ taskId: 'bank' } as BankAlert], hold: null }
  expect(openTasks(doc, bank).map(({ id }) => id)).toEqual(listed)
})

it('keeps an objection that was ticked off within reach until its day', () => {
  const deadlines = [
    deadlineOf('open', '2027-01-20', { kind: 'objection' }),
    deadlineOf('slip', '2027-01-20', { kind: 'objection', status: 'done' }),
    deadlineOf('over', '2027-01-19', { kind: 'objection', status: 'done' }),
    deadlineOf('paid', '2027-01-20', { status: 'done', document: { id: 'a', title: 'Leim' } }),
  ]
  // Today is 2027-01-20. `slip` is due that very day and still counts, `over` was due the day
  // before. A voided document offers none.
  const idsOf = (status: 'filed' | 'voided') =>
    finishedEarly(documentDetail('a', { deadlines, status }), '2027-01-20').map(({ id }) => id)
  expect([idsOf('filed'), idsOf('voided')]).toEqual([['slip'], []])
})

it('shows no chip twice', () => {
  // Case must not matter: `RECHNUNG` equals the label of the type. Only the date is not shown
  // elsewhere.
  const chips = ['RECHNUNG', 'e-Rechnung', 'Im Papierkorb', 'bis 20.03.'].map((label) => ({
    label,
    tone: 'gray' as const,
  }))
  expect(extraChips(documentDetail('a', { docType: 'rechnung', isEinvoice: true, chips }))).toEqual([
    chips[3],
  ])
})

// Titles are trimmed before they are compared, so ` Holz ` is no change, and a blank one is never
// sent. A `caseId` of null is sent, as it takes the document out of its project.
it.each([
  [{ title: ' Holz ' }, {}],
  [{ title: '  ', caseId: null }, { caseId: null }],
  [
    { title: 'Leim ', docType: 'angebot' },
    { title: 'Leim', docType: 'angebot' },
  ],
])('sends of the classification %j only %j', (chosen, changes) => {
  const filed = { title: 'Holz', docType: 'rechnung' }
  const doc = documentDetail('a', {
    ...filed,
    case: { id: 'c', name: 'Küche', number: null, kind: 'project' },
  })
  expect(classificationChanges(doc, { ...filed, caseId: 'c', ...chosen })).toEqual(changes)
})
