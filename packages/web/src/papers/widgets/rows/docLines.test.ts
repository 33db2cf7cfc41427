/*
 * Checks the short texts of a document row, the amount and the line below the title, and the
 * choice of the placeholder's line widths.
 */
import { expect, it } from 'vitest'
import { docSubline, formatAmount, PLACEHOLDER_SHAPES, placeholderLines } from './docLines'

/**
 * Amounts carry a no-break space before the currency; with a plain blank the expected texts stay
 * readable.
 */
const plain = (text: string) => text.replaceAll('\u00a0', ' ')

it.each([
  [1234.5, null, '1.234,50 €'],
  [0, 'eur', '0,00 €'],
  [1234.5, 'usd', '1.234,50 USD'],
  [1234.5, 'Taler', '1.234,50 Taler'],
  [NaN, 'USD', ''],
  [null, 'EUR', ''],
])('writes %s in %s as "%s"', (amount, currency, text) => {
  expect(plain(formatAmount(amount, currency))).toBe(text)
})

const sender = { id: 's', name: 'Brandner' }
const project = { id: 'c', name: 'Küche Hofer', number: null, kind: 'project' } as const

it.each([
  [{ sender, amountGross: 5, case: project }, 'Brandner · 5,00 €'],
  [{ sender, case: project }, 'Brandner · Küche Hofer'],
  [{}, '10.03.2026'],
  [{ documentDate: null }, ''],
])('says in one line what is known (%#)', (known, line) => {
  const doc = { sender: null, amountGross: null, currency: null, case: null, documentDate: '2026-03-10' }
  expect(plain(docSubline({ ...doc, ...known }))).toBe(line)
})

it('chooses the drawn page by the hash of the id', () => {
  // The numbers are the 32-bit FNV-1a hashes of 'a' and 'b'. Modulo 4 they give 0 and 1, so the
  // two ids get different shapes.
  expect(placeholderLines('a')).toEqual([60, ...PLACEHOLDER_SHAPES[0xe40c292c % 4]!])
  expect(placeholderLines('b')).toEqual([60, ...PLACEHOLDER_SHAPES[0xe70c2de5 % 4]!])
})
