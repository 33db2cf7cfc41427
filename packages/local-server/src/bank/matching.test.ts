/*
 * Checks which pairs likeliestPairs keeps, and how many warnings each gets, when bookings and
 * invoices compete for each other.
 */
import { expect, it } from 'vitest'
import { likeliestPairs, type Match } from './matching'

/**
 * The booking's id is also its day, and the number is the invoice's month, so "d1" sorts before
 * "d2" and invoice 1 is older than 2. The cast allows leaving out the other fields.
 */
const pair = (booking: string, number: string, confidence = 0.95) =>
  ({
    id: `${booking}~${number}`,
    booking: { id: booking, day: booking },
    invoice: { number, document: { id: number, documentDate: `2026-0${number}-01`, tags: [] } },
    confidence,
    warnings: [],
  }) as unknown as Match

it.each<[string, Match[], [id: string, warnings: number][]]>([
  ['the likeliest', [pair('a', '1', 0.7), pair('a', '2')], [['a~2', 0]]],
  ['the oldest of equal ones, with a warning', [pair('a', '2'), pair('a', '1')], [['a~1', 1]]],
  [
    'each once, when there are as many bookings as equal invoices',
    [pair('a', '1'), pair('a', '2'), pair('b', '1'), pair('b', '2')],
    [
      ['a~1', 0],
      ['b~2', 0],
    ],
  ],
  [
    'each month’s debit with its own bill',
    [pair('d2', '1'), pair('d2', '2'), pair('d1', '1'), pair('d1', '2')],
    [
      ['d1~1', 0],
      ['d2~2', 0],
    ],
  ],
])('pairs bookings and invoices: %s', (_case, pairs, expected) => {
  expect(likeliestPairs(pairs).map(({ id, warnings }) => [id, warnings.length])).toEqual(expected)
})
