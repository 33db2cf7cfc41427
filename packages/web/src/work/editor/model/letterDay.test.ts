/*
 * Checks when the due day follows the date of a letter, and when it stays as it was chosen.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { dateLetter, dateLetterAnew } from './letterDay'

afterEach(() => void vi.useRealTimers())

it.each([
  ['the usual term', '2026-12-29', '2027-01-29'],
  ['a chosen day that is over', '2026-12-20', '2027-01-20'],
  ['a chosen day that is still to come', '2027-01-31', '2027-01-31'],
  ['a chosen day before its own', '2026-12-10', '2027-01-10'],
  ['what is no day', '10 Tage', '10 Tage'],
])('moves %s with a letter that goes out later', (_, dueDate, moved) => {
  const meta = { date: '2026-12-15', dueDate, paymentDays: 14 }
  // A moved day keeps its distance: 20 December is 5 days after the 15th and becomes 20 January.
  // One that lay 5 days before the date still does so afterwards.
  dateLetterAnew(meta, '2027-01-15')
  expect(meta).toMatchObject({ date: '2027-01-15', dueDate: moved })
})

it('lets no invoice fall due before its day, when that was emptied first or is today by itself', () => {
  // A letter without a date counts from today, so the clock is fixed: 2 January and 14 days make
  // the 16th.
  vi.useFakeTimers({ now: new Date('2027-01-02T12:00') })
  const meta = { date: '2026-12-15', dueDate: '2026-12-29' }
  dateLetter(meta, '')
  expect(meta).toEqual({ date: '', dueDate: '2027-01-16' })
  // The emptied date counts as today, so the 16th is still the usual term and moves along.
  dateLetter(meta, '2027-02-01')
  expect(meta).toEqual({ date: '2027-02-01', dueDate: '2027-02-15' })

  const undated = { dueDate: '2026-12-29' }
  dateLetterAnew(undated, '')
  expect(undated).toEqual({ dueDate: '2027-01-16' })
})

it.each([
  ['a due day beside which the year was mistyped', '2027-02-15', '2026-01-02'],
  ['a term of years', '2029-01-31', '2027-01-02'],
])('leaves %s', (_, dueDate, day) => {
  const meta = { date: '2027-01-03', dueDate }
  // Only a former term between 182 and 365 days is set back by a year. Here 43 days are too few,
  // and two years too many.
  dateLetter(meta, day)
  expect(meta).toEqual({ date: day, dueDate })
})
