/*
 * Pins down the way of a position from stored or drafted lines to editable text and back, along
 * with its totals, its VAT rate and the hints on deductions. Lines go through positionsFromData,
 * which writes figures with a decimal comma, and positionsForSave turns those texts into numbers
 * again. changeRow and changeVatRate work on the rows in place, so where a test calls one of them
 * twice, the second result builds on the first.
 */
import { expect, it } from 'vitest'
import {
  changeRow,
  changeVatRate,
  countedPrice,
  countedQuantity,
  deductionHint,
  newPositionRow,
  positionRowTotal,
  positionsForSave,
  positionsFromData,
  type PositionRow,
  type PositionsStore,
} from './positions'

// A lone total yields the price: 272,00 over 4 is 68,00, and without a quantity it is divided by
// 1.
it.each([
  [{ description: 'Fliesen', quantity: 2.5, unitPrice: 1234.5 }, ['Fliesen', '2,5', '1234,50']],
  [{ bezeichnung: 'Anfahrt', menge: '1', einzelpreis: '45,00 €' }, ['Anfahrt', '1', '45,00']],
  [{ title: 'Leim', qty: 2, ep: 1.006 }, ['Leim', '2', '1,006']],
  [{ name: 'Montage', menge: 4, gp: '272,00' }, ['Montage', '4', '68,00']],
  [{ text: 'Pauschale', total: 85 }, ['Pauschale', '1', '85,00']],
  [{ description: 'Offen', quantity: null, unitPrice: 'auf Anfrage' }, ['Offen', '', 'auf Anfrage']],
])('reads %o', (line, expected) => {
  const rows = positionsFromData([null, line])
  expect(rows.map((row) => [row.description, row.quantity, row.unitPrice])).toEqual([expected])
})

it('saves what it has read unchanged, a rate of 0 included', () => {
  const lines = [
    { description: 'Fliesen', quantity: 0.125, unit: 'm²', unitPrice: 1234.5, vatRate: 0 },
    { description: '', quantity: null, unit: '', unitPrice: 'abc' },
    { description: 'Schrauben', quantity: 1500, unit: 'Stk', unitPrice: 0.014, total: 21 },
  ]
  // Strict equality also fails on a key that holds undefined, so a line without total or vatRate
  // must come back without the key.
  expect(positionsForSave(positionsFromData(lines))).toStrictEqual(lines)
})

// A percent sign has the text rewritten even where the figure itself fits four decimals.
it.each([
  ['0,014', '0,014'],
  ['0,01256', '0,0126'],
  ['1.234,5', '1.234,5'],
  ['-3 %', '-3,00'],
  ['nach Aufwand', 'nach Aufwand'],
])('counts a price of "%s" as "%s"', (typed, counted) => {
  expect(countedPrice(typed)).toBe(counted)
})

// "2 Tsd" does split into figure and letters, but stays whole because it can't be read as an
// amount.
it.each([
  ['1,5 Std', { quantity: '1,5', unit: 'Std' }],
  ['12m²', { quantity: '12', unit: 'm²' }],
  ['12 lfd. m', { quantity: '12', unit: 'lfd. m' }],
  ['ca. 1 000 kg', { quantity: 'ca. 1 000', unit: 'kg' }],
  ['2.000', {}],
  ['2 Tsd', {}],
])('takes a quantity of "%s" apart as %o', (typed, parts) => {
  expect(countedQuantity(typed)).toEqual(parts)
})

it.each([
  ['3', '19,99', '59,97 €'],
  ['0,333', '10', '3,33 €'],
  ['1.500', '0,014', '21,00 €'],
  ['1', 'abc', ''],
])('reckons %s times %s', (quantity, unitPrice, total) => {
  expect(positionRowTotal({ ...newPositionRow(), quantity, unitPrice }).replace(/\s/, ' ')).toBe(total)
})

// 100 over 3000 is shown as 0,0333, which would give only 99.90 again; the stored total keeps the
// 100.
it('keeps the total that a row came with until its quantity or price changes', () => {
  const [row] = positionsFromData([{ text: 'Beschläge', menge: 3000, gp: 100 }])
  changeRow(row!, { description: 'Beschläge und Schrauben' })
  expect(positionsForSave([row!])).toMatchObject([{ total: 100 }])
  changeRow(row!, { quantity: '10', unitPrice: '2' })
  expect(positionsForSave([row!])[0]).not.toHaveProperty('total')
})

// The rate compared with is the one in extras, which stays 19 throughout. Compared with
// store.vatRate, the second change would also strip the row taxed at 7.
it('taxes rows that name the rate of their document anew with it, and leaves the others, also on the way back', () => {
  const rows = positionsFromData([{ vatRate: 19 }, {}, { vatRate: 0 }, { vatRate: 7 }])
  const store = { rows, vatRate: 19, extras: { vatRate: 19 } }
  const rates = () => [store.vatRate, ...store.rows.map((row) => row.vatRate)]
  changeVatRate(store, 7)
  expect(rates()).toEqual([7, undefined, undefined, 0, 7])
  changeVatRate(store, 19)
  expect(rates()).toEqual([19, undefined, undefined, 0, 7])
})

it.each([
  ['Nachlass', '50', /kommt zur Summe dazu/],
  ['3 % Neukundenrabatt', '50', /kommt zur Summe dazu/],
  ['abzgl. Rabatt', '50', /kommt zur Summe dazu/],
  ['Anzahlung vom 2.12.', '500', /kommt zur Summe dazu/],
  ['Anzahlung vom 2.12.', '-500', /gehen 595,00.€ ab/],
  ['5 % Sicherheitseinbehalt', '-50', /gehen 59,50.€ ab/],
  ['Nachlass', '-50', undefined],
  ['Nachlass', '', undefined],
  ['Tür, Rabatt schon abgezogen', '900', undefined],
  ['Rabattmarken drucken', '90', undefined],
  ['Verauslagte Gerichtskosten', '438', /eigenen Rechnung mit 0 %/],
])(
  'says of "%s" at "%s" what it does to the sum, where that may not be meant',
  (description, unitPrice, hint) => {
    const row = { ...newPositionRow(), description, unitPrice }
    const store = (rows: PositionRow[], extras = {}) =>
      ({ rows, vatRate: 19, extras }) as unknown as PositionsStore
    // A second, ordinary row makes this a bill; an advance payment standing alone with a plus gets
    // no hint.
    const theke = { ...newPositionRow(), description: 'Theke', unitPrice: '1000' }
    const said = deductionHint(store([theke, row]))
    if (hint) expect(said).toMatch(hint)
    else expect(said).toBeUndefined()
    // In a credit note only a negative sum is worth a hint, and here it is 500 at the lowest.
    expect(deductionHint(store([theke, row], { billingType: 'gutschrift' }))).toBeUndefined()
  },
)

it('has nothing to say of court fees without VAT', () => {
  const [row] = positionsFromData([{ text: 'Gerichtskosten', menge: 1, ep: 438, vatRate: 0 }])
  expect(
    deductionHint({ rows: [row!], vatRate: 19, extras: {} } as unknown as PositionsStore),
  ).toBeUndefined()
})
