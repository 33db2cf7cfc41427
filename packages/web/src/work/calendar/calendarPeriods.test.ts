/*
 * Pins the date arithmetic of the calendar views to fixed dates: the days a view spans and its
 * label, where a step lands, whether it counts as showing today, and where a new event begins.
 */
import { expect, it } from 'vitest'
import { calendarViewLabel, newEventDay, shiftViewAnchor, viewRange, viewShowsToday } from './calendarPeriods'

const TODAY = '2026-03-12'

// Both ends of a range belong to it. March 2026 begins on a Sunday, so its grid runs 42 days from
// Monday 23 February to 5 April.
it.each([
  ['tag', '2026-03-12', '2026-03-12', '2026-03-12', 'Heute · 12. März 2026'],
  ['tag', '2026-03-03', '2026-03-03', '2026-03-03', 'Dienstag, 3. März 2026'],
  ['woche', '2026-03-08', '2026-03-02', '2026-03-08', 'KW 10 · 2.–8. März 2026'],
  ['woche', '2026-03-30', '2026-03-30', '2026-04-05', 'KW 14 · 30. März – 5. April 2026'],
  ['woche', '2026-01-01', '2025-12-29', '2026-01-04', 'KW 1 · 29. Dezember 2025 – 4. Januar 2026'],
  ['woche', '2027-01-03', '2026-12-28', '2027-01-03', 'KW 53 · 28. Dezember 2026 – 3. Januar 2027'],
  ['monat', '2026-03-31', '2026-02-23', '2026-04-05', 'März 2026'],
  ['agenda', '2026-10-20', '2026-10-20', '2026-11-02', '20. Oktober – 2. November 2026'],
  ['team', '2026-03-04', '2026-03-02', '2026-03-29', 'Team · 2.–29. März 2026'],
] as const)('%s at %s', (view, anchor, from, to, label) => {
  expect(viewRange(view, anchor)).toEqual({ from, to })
  expect(calendarViewLabel(view, anchor, TODAY)).toBe(label)
})

it.each([
  ['tag', '2026-12-31', 1, '2027-01-01'],
  ['woche', '2026-03-25', 1, '2026-04-01'],
  ['monat', '2026-01-31', 1, '2026-02-01'],
  ['monat', '2026-01-15', -1, '2025-12-01'],
  ['agenda', '2026-11-01', -1, '2026-10-18'],
  ['team', '2026-03-04', 1, '2026-03-16'],
] as const)('steps %s from %s by %i', (view, anchor, steps, next) => {
  expect(shiftViewAnchor(view, anchor, steps, 14)).toBe(next)
})

// February's grid runs from 26 January to 8 March and so contains 1 March, yet only the anchor's
// own month counts.
it('does not count the neighbouring month’s days as the month', () => {
  expect(viewShowsToday('monat', '2026-02-10', '2026-03-01')).toBe(false)
})

// The week of 6 May lacks today and offers its Monday; the month view falls back to today.
it.each([
  ['tag', '2026-05-06', '2026-05-06'],
  ['woche', '2026-05-06', '2026-05-04'],
  ['woche', '2026-03-09', TODAY],
  ['monat', '2026-05-06', TODAY],
] as const)('begins a new event in %s at %s on %s', (view, anchor, day) => {
  expect(newEventDay(view, anchor, TODAY)).toBe(day)
})
