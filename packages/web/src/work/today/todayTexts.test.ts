/*
 * Pins the exact German wording and the hour limits of the texts on the day's screen, singular and
 * plural included.
 */
import { expect, it } from 'vitest'
import { buildTodaySummary, greetingAt, standInSentence } from './todayTexts'

// Minute 59 proves that the hour alone decides: 10:59 is still morning, 11:59 already day.
it.each([
  [10, 'Miriam', 'Guten Morgen, Miriam'],
  [11, '', 'Guten Tag'],
  [18, '', 'Guten Abend'],
])('greets at %i:59', (hour, name, greeting) =>
  expect(greetingAt(new Date(2026, 2, 12, hour, 59), name)).toBe(greeting),
)

it.each([
  [0, 'Seit gestern nichts Neues · nichts offen'],
  [1, '1 abgelegt seit gestern · 1 braucht Dich · 1 wird gerade gelesen'],
  [2, '2 abgelegt seit gestern · 2 brauchen Dich · 2 werden gerade gelesen'],
])('sums up a day with %i of everything', (count, line) => {
  // One count fills all three numbers; at 0 the part about reading drops out.
  const summary = buildTodaySummary({ filedSinceYesterday: count }, count, count)
  expect(summary.map(({ text }) => text).join(' · ')).toBe(line)
})

it('tells who covers for whom, and what was left open', () => {
  const entry = {
    absentId: 'j',
    absentName: 'Jonas',
    standInId: 'l',
    standInName: 'Leyla',
    until: '2026-03-16',
    openTasks: 0,
    pendingApprovals: 0,
  }
  // Reader m is neither of the two and gets both names; l is Leyla herself, so the sentence says
  // Du.
  expect(standInSentence(entry, 'm')).toBe('Leyla vertritt Jonas bis Montag, 16. März.')
  expect(standInSentence({ ...entry, openTasks: 1, pendingApprovals: 2 }, 'l')).toBe(
    'Du vertrittst Jonas bis Montag, 16. März. Bei Jonas war schon offen: 1 offene Aufgabe, 2 Freigaben warten.',
  )
})
