/*
 * Guards the rounding of a row to whole cents, where binary fractions can tip half a cent the
 * wrong way. Fixed cases stand beside a sweep against integer arithmetic, then come the totals
 * that have to be stored with a row, and a tax that ends on half a cent.
 */
import { expect, it } from 'vitest'
import { percentOfCents } from './cents'
import { rowTotal, totalToStore } from './rowTotal'

// Half a cent goes towards plus infinity: 2.175 becomes 2.18, but −2.175 becomes −2.17.
it.each([
  ['half a cent that binary fractions lose', 0.29, 7.5, 2.18],
  ['a price below a cent', 1500, 0.014, 21],
  ['a price with four decimals', 1000, 0.0125, 12.5],
  ['a quantity with three decimals', 0.125, 800, 100],
  ['a price taken back, half a cent of it rounded up', -0.29, 7.5, -2.17],
  ['a negative price', 3, -19.99, -59.97],
  ['nothing', 0, -5, 0],
  ['more than anybody bills', 1e25, 1, 1e25],
])('reckons %s', (_case, quantity, unitPrice, total) => {
  expect(rowTotal({ quantity, unitPrice })).toBe(total)
})

// Quantities run from 0.01 to 1.60 and prices from 7.00 to 7.99. The expected cents come from
// integers, with 50 added to round halves up: 29 × 750 = 21750, plus 50, over 100 is 218.
// Collecting the wrong pairs shows all of them in one failure.
it('reckons 16,000 pairs of two-decimal quantities and prices as in whole numbers', () => {
  const wrong: string[] = []
  for (let quantity = 1; quantity <= 160; quantity++) {
    for (let price = 700; price < 800; price++) {
      const cents = Math.floor((quantity * price + 50) / 100)
      if (rowTotal({ quantity: quantity / 100, unitPrice: price / 100 }) !== cents / 100)
        wrong.push(`${quantity} × ${price}`)
    }
  }
  expect(wrong).toEqual([])
})

// A total is stored when the simple reckoning differs: 0.014 rounds to 1 cent, and 1500 of those
// make 15 euros, not 21. For 3 × 19.99 both ways give 59.97, so nothing is stored.
it.each([
  ['where a price in whole cents gives another', { quantity: 1500, unitPrice: 0.014 }, 21],
  ['where the half cent gets lost', { quantity: 0.29, unitPrice: 7.5 }, 2.18],
  ['that was given', { quantity: 3, unitPrice: 5, total: 12 }, 12],
  ['nowhere else', { quantity: 3, unitPrice: 19.99 }, undefined],
  ['of no price', { quantity: 3, unitPrice: null }, undefined],
])('stores a total %s', (_case, row, total) => {
  expect(totalToStore(row)).toBe(total)
})

// 10.7 % of 1500 cents is 160.5, which rounds up to 161.
it('taxes at a rate with decimals to the half cent', () => {
  expect(percentOfCents(1500, 10.7)).toBe(161)
})
