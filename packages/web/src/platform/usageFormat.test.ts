/*
 * Checks how usage figures, days and names are written in German, and from which share on a
 * warning colour applies.
 */
import { expect, it } from 'vitest'
import { formatEuroCents, formatLongDate, joinOr, usageTone } from './usageFormat'

it.each([
  [3, '3 €'],
  [0.1, '0,10 €'],
  [12.5, '12,50 €'],
  [1234.567, '1.234,57 €'],
  [2.999, '3 €'],
])('shows %s euros as %s', (amount, text) => {
  expect(formatEuroCents(amount)).toBe(text)
})

// 23:30 UTC on 28 February is already 00:30 on 1 March in Berlin; missing and unreadable values
// give an empty text.
it.each([
  ['2026-02-28T23:30:00Z', false, '1. März'],
  ['2026-03-05', true, '5. März 2026'],
  ['soon', false, ''],
  [null, false, ''],
])('writes the day of %s out', (value, withYear, text) => {
  expect(formatLongDate(value, withYear)).toBe(text)
})

it('joins names as one says them', () => {
  expect([[], ['Anna'], ['Anna', 'Bert'], ['Anna', 'Bert', 'Cem']].map(joinOr)).toEqual([
    '',
    'Anna',
    'Anna oder Bert',
    'Anna, Bert oder Cem',
  ])
})

it('warns from 80 %, and again when nothing is left', () => {
  expect([null, 79.9, 80, 100].map(usageTone)).toEqual(['gray', 'gray', 'yellow', 'rose'])
})
