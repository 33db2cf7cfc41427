/*
 * Checks how a due date is worded and coloured, and how open deadlines are divided into near and
 * later ones.
 */
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { expect, it } from 'vitest'
import { dueInfo, dueLabel, splitDeadlinesByWeek } from './deadlineRules'

/**
 * Months count from zero, so this is 12 October. Ten minutes before midnight, tomorrow must still
 * be one day away.
 */
const LATE_ON_MONDAY = new Date(2026, 9, 12, 23, 50)

// Six days ahead still shows the weekday, seven the date. The year appears only from the same day
// next year on.
it.each([
  ['2026-10-09', 'überfällig', 'Seit 3 Tagen überfällig (Freitag, 09.10.)', 'rose'],
  ['2026-10-11', 'überfällig', 'Seit gestern überfällig (Sonntag, 11.10.)', 'rose'],
  ['2026-10-12', 'heute fällig', 'Heute fällig (Montag, 12.10.)', 'yellow'],
  ['2026-10-13', 'morgen fällig', 'Morgen fällig (Dienstag, 13.10.)', 'yellow'],
  ['2026-10-18', 'bis So', 'Sonntag, 18.10.', 'gray'],
  ['2026-10-19', 'bis 19.10.', 'Montag, 19.10.', 'gray'],
  ['2027-10-11', 'bis 11.10.', 'Montag, 11.10.', 'gray'],
  ['2027-10-12', 'bis 12.10.2027', 'Dienstag, 12.10.2027', 'gray'],
])('calls %s "%s"', (day, label, long, tone) => {
  const info = dueInfo(day, LATE_ON_MONDAY)
  expect([dueLabel(info), info.long, info.tone]).toEqual([label, long, tone])
})

it('counts a far cancellation as near, and leaves out what is done', () => {
  const deadlines = [
    { title: 'Vertrag', kind: 'cancellation', dueDate: '2026-11-21' },
    { title: 'Miete', kind: 'payment', dueDate: '2026-10-19' },
    { title: 'Zoll', kind: 'payment', dueDate: '2026-10-18' },
    { title: 'Öl', kind: 'payment', dueDate: '2026-10-18' },
    { title: 'Bezahlt', kind: 'payment', dueDate: '2026-10-13', status: 'done' },
  ].map((given) => ({ status: 'open', ...given }) as Deadline)
  const halves = Object.values(splitDeadlinesByWeek(deadlines, LATE_ON_MONDAY))
  // "Öl" precedes "Zoll" on the same day by German sorting; plain character order would reverse
  // them. The cancellation is 40 days off and still near.
  expect(halves.map((half) => half.map(({ title }) => title))).toEqual([['Öl', 'Zoll', 'Vertrag'], ['Miete']])
})
