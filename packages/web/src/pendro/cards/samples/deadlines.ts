/*
 * Lists deadlines by id and answers with the records behind them. Due dates are counted from
 * today, so the overdue one stays overdue whenever the samples are loaded.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { DeadlinesCardData } from '@vandrel/shared/wire/timeCards'
import { deadlineOf } from '../../../testing/tasks'
import type { CardSamples } from '../sampleKit'

const inDays = (days: number) => addDays(todayIso(), days)

const overdue = deadlineOf('mahnung', inDays(-3), {
  title: 'Zahlung Sägen-Lang',
  amount: 153.75,
  document: { id: 'mahnung-3318', title: 'Mahnung 3318' },
  owner: { id: 'miriam', name: 'Miriam Kessler' },
})
const soon = deadlineOf('tuev', inDays(1), { title: 'Bus zum TÜV anmelden', kind: 'reminder' })
const paid = deadlineOf('autohaus', inDays(8), {
  title: 'Zahlung Autohaus Remstal',
  amount: 524.31,
  status: 'done',
})

/**
 * 'unbekannt' has no record in the answers. The ids also run in another order than the list the
 * server returns, which starts with the paid one.
 */
const card: DeadlinesCardData = {
  id: 'deadlines',
  kind: 'deadlines',
  deadlineIds: ['mahnung', 'unbekannt', 'tuev', 'autohaus'],
}
const answers = {
  'GET /api/deadlines': [paid, soon, overdue],
  'PATCH /api/deadlines/mahnung': { ...overdue, status: 'done' },
  'PATCH /api/deadlines/tuev': { ...soon, status: 'done' },
}

/**
 * A total of 9 is more than the four ids given, so the card stands for a longer list.
 */
export const samples = {
  open: { card: { ...card, total: 9 }, answers },
  asGuest: { card, host: { canWrite: false }, answers },
  none: { card: { ...card, deadlineIds: [] }, answers },
} satisfies CardSamples<DeadlinesCardData>
