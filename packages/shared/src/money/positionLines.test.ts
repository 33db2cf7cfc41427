/*
 * Feeds draft positions with mixed keys and spellings through the reading of lines and on to the
 * totals. The cases cover a single line's total, the numbering and tax of a whole list, sums in
 * cents, and input that gives no totals at all.
 */
import { expect, it } from 'vitest'
import { computePositionTotals } from './positionLines'

// A given total beats quantity times price: 1234.56 stands, not 3 × 5. Prices must not be rounded
// before multiplying, as 1500 × 0.014 is 21 but 1500 × 0.01 is 15. An empty string counts as
// present and hides the amount after it, while null lets the next key have its turn.
it.each([
  ['German keys', { bezeichnung: 'Fliesen', menge: 3, ep: '1,99' }, 5.97],
  ['English keys', { description: 'Tiles', quantity: '2.5', unitPrice: 10 }, 25],
  ['a given total', { text: 'Pauschale', menge: 3, ep: 5, gesamt: '1.234,56 €' }, 1234.56],
  ['a price below a cent', { text: 'Schraube', menge: '1.500', ep: '0,014' }, 21],
  ['thirds of an hour', { text: 'Anfahrt', menge: '0,333', ep: '10' }, 3.33],
  ['a discount', { text: 'Nachlass', total: '\u221250' }, -50],
  ['a number for a name', { name: 4711, amount: 5 }, 5],
  ['an empty total before a good one', { text: 'Gerüst', total: '', amount: 5 }, null],
  ['nothing for a total before a good one', { text: 'Gerüst', total: null, amount: 5 }, 5],
  ['no price', { text: 'Gerüst', menge: 1, ep: 'nach Aufwand' }, null],
])('works out a line with %s', (_case, position, total) => {
  expect(computePositionTotals([position]).lines).toMatchObject([{ total }])
})

// The blank description and the bare string are skipped before numbering. "Gerüst" is 3 because
// two lines were read before it, even though one of them brought its own "1a". The tax is 7 % of
// 2050 cents, 143.5, rounded up to 144.
it('numbers the lines that count and adds them up at one rate', () => {
  const positions = [
    { text: ' ', total: 100 },
    'Fliesen',
    { title: ' Fliesen ', einheit: 'm²', menge: 2, price: 10 },
    { text: 'Fugen', nr: '1a', total: 0.5 },
    { text: 'Gerüst' },
  ]
  expect(computePositionTotals(positions, '7')).toEqual({
    lines: [
      { pos: '1', description: 'Fliesen', quantity: 2, unit: 'm²', unitPrice: 10, total: 20 },
      { pos: '1a', description: 'Fugen', quantity: null, unit: '', unitPrice: null, total: 0.5 },
      { pos: '3', description: 'Gerüst', quantity: null, unit: '', unitPrice: null, total: null },
    ],
    totals: { net: 20.5, vat: 1.44, gross: 21.94 },
    vatRate: 7,
  })
})

// Adding 0.1 a thousand times as a fraction misses 100 by a hair; 1000 × 10 cents doesn't.
it('loses no cent over many lines', () => {
  const positions = Array.from({ length: 1000 }, () => ({ text: 'Schraube', total: 0.1 }))
  expect(computePositionTotals(positions).totals).toEqual({ net: 100, vat: 19, gross: 119 })
})

// Vitest spreads the cases into arguments when all of them are arrays. Null and the string prevent
// that here, so the two lists arrive whole.
it.each([null, 'Fliesen', [], [{ text: 'Gerüst' }]])('has no totals for %j', (positions) => {
  expect(computePositionTotals(positions)).toMatchObject({ totals: null, vatRate: 19 })
})
