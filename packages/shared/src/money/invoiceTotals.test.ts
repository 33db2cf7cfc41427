/*
 * Runs whole drafts through the invoice calculation and checks tax groups, deductions, due date
 * and early-payment discount. Drafts are loosely typed, so many cases feed in texts, gaps or
 * nonsense and expect a fallback or null instead of an exception. Most checks compare only the
 * fields they name, so an added field in the totals doesn't break them.
 */
import { describe, expect, it } from 'vitest'
import { computeInvoiceTotals } from './invoiceTotals'

/**
 * Has no rate of its own and so takes that of the draft, which is 19 percent when the draft names
 * none.
 */
const tiles = { text: 'Fliesen', menge: 2, ep: 10 }
const book = { text: 'Fachbuch', menge: 1, ep: 5.55, vatRate: 7 }

it('works out a whole invoice', () => {
  // AR-2 has no amounts and drops out; AR-1 names only its gross, so its net is 10 too and its tax
  // 0. That leaves 29.74 - 10 = 19.74 due, and 2 percent of this is 0.3948, rounded to 0.39.
  const draft = {
    positions: [book, tiles],
    deductions: [{ number: 'AR-1', date: '2025-02-01', gross: 10 }, { number: 'AR-2' }],
    paymentDays: 14,
    skonto: { percent: 2, days: 10 },
  }
  expect(computeInvoiceTotals(draft, '2025-03-01')).toMatchObject({
    groups: [
      { category: 'S', rate: 19, net: 20, vat: 3.8 },
      { category: 'S', rate: 7, net: 5.55, vat: 0.39 },
    ],
    net: 25.55,
    vat: 4.19,
    gross: 29.74,
    prepaid: 10,
    deductions: [{ number: 'AR-1', date: '2025-02-01', net: 10, vat: 0, gross: 10 }],
    due: 19.74,
    dueDate: '2025-03-15',
    skonto: { percent: 2, days: 10, amount: 0.39, until: '2025-03-11' },
    hasAmounts: true,
  })
})

// All three give a rate of 0, so only the category tells the reasons apart. Under reverse charge
// the smallBusiness flag comes out false even though the draft sets it.
it.each([
  ['reverse charge, which comes first', { reverseCharge: true, smallBusiness: true }, 'AE', false],
  ['a small business', { smallBusiness: true }, 'E', true],
  ['a draft at zero percent', { ustSatz: 0 }, 'Z', false],
])('charges no tax under %s', (_case, rules, category, smallBusiness) => {
  const totals = computeInvoiceTotals({ items: [tiles], ...rules })
  expect(totals).toMatchObject({
    groups: [{ category, rate: 0, net: 20, vat: 0 }],
    gross: 20,
    smallBusiness,
  })
})

it('taxes each line at its own rate, else at that of the draft', () => {
  // A rate of null counts as not given and falls back to the 5.5 of the draft, so two lines make
  // up the net of 40. The text '0' is a real rate and gets a group of its own.
  const lines = [tiles, { ...tiles, vatRate: null }, { ...tiles, vatRate: '0' }, book]
  expect(computeInvoiceTotals({ positionen: lines, taxRate: '5,5' }).groups).toEqual([
    { category: 'S', rate: 7, net: 5.55, vat: 0.39 },
    { category: 'S', rate: 5.5, net: 40, vat: 2.2 },
    { category: 'Z', rate: 0, net: 20, vat: 0 },
  ])
})

it('adds up two rates with prices below a cent and rows that are taken off', () => {
  // 1500 × 0.014 is 21.00 and 0.29 × 7.5 is 2.175, rounded up to 2.18, which the row taken off
  // cancels exactly. If the half cent got lost, the net would be 20.99. 3 × 0.3335 is 1.0005, so
  // 1.00.
  const positions = [
    { text: 'Schrauben', menge: 1500, ep: 0.014 },
    { text: 'Leim', menge: 0.29, ep: 7.5 },
    { text: 'Nachlass', menge: -1, ep: 2.18 },
    { text: 'Handbuch', menge: 3, ep: 0.3335, vatRate: 7 },
  ]
  expect(computeInvoiceTotals({ positions })).toMatchObject({
    groups: [
      { rate: 19, net: 21, vat: 3.99 },
      { rate: 7, net: 1, vat: 0.07 },
    ],
    gross: 26.06,
  })
})

describe('dates', () => {
  // A due date that is no real day is ignored and the 14 days count instead. Day counts that are
  // negative or lead beyond the calendar give null.
  it.each([
    ['a date of its own', { dueDate: '2025-04-01', paymentDays: 14 }, '2025-04-01'],
    ['a day that does not exist', { dueDate: '2025-02-30', paymentDays: 14 }, '2025-03-15'],
    ['days as written', { paymentDays: '30 Tage' }, '2025-03-31'],
    ['days below zero', { paymentDays: -1 }, null],
    ['more days than the calendar has', { paymentDays: 4_000_000 }, null],
    ['more days than anything has', { paymentDays: 1e300 }, null],
    ['nothing to go by', {}, null],
  ])('has the payment due by %s', (_case, terms, dueDate) => {
    expect(computeInvoiceTotals({ ...terms, date: '2025-03-01' }).dueDate).toBe(dueDate)
  })

  // One payment day is granted, so the expected date is the day after the one that was counted
  // from. 2025 is no leap year, which makes 29 February invalid.
  it.each([
    ['the invoice date before that of the draft', '2025-03-02', '2025-03-01', '2025-03-03'],
    ['that of the draft when the invoice has none', undefined, ' 2025-03-01 ', '2025-03-02'],
    ['that of the draft when the other is no day', '2025-02-29', '2025-03-01', '2025-03-02'],
    ['none with a time', undefined, '2025-03-01T10:00', null],
  ])('counts from %s', (_case, invoiceDate, date, dueDate) => {
    expect(computeInvoiceTotals({ date, paymentDays: 1 }, invoiceDate).dueDate).toBe(dueDate)
  })
})

// The percentage must lie strictly between 0 and 100, and the days must be given. In the last case
// 2 percent of 23.80 is 0.476, so 0.48; without an invoice date the amount stands but its end
// stays open.
it.each([
  ['everything', { percent: 100, days: 10 }, null],
  ['nothing', { percent: 0, days: 10 }, null],
  ['no time', { percent: 2 }, null],
  [
    'an invoice without date',
    { percent: '2 %', days: '10' },
    { percent: 2, days: 10, amount: 0.48, until: null },
  ],
])('grants a discount for %s only when it makes sense', (_case, skonto, terms) => {
  expect(computeInvoiceTotals({ positions: [tiles], skonto }).skonto).toEqual(terms)
})

it('grants no discount on money that is paid back', () => {
  // 23.80 - 100 leaves -76.20. The terms are still returned, but their amount is taken from a due
  // sum of at least 0.
  const draft = { positions: [tiles], deductions: [{ gross: 100 }], skonto: { percent: 2, days: 10 } }
  expect(computeInvoiceTotals(draft)).toMatchObject({ due: -76.2, skonto: { amount: 0 } })
})

// Fields of the wrong type count as absent, so even a draft that is no record yields complete
// totals of zero.
it.each([null, 'Rechnung', [], { positions: 5, deductions: {}, skonto: 2 }])(
  'makes nothing of %j',
  (draft) => {
    expect(computeInvoiceTotals(draft)).toMatchObject({ lines: [], gross: 0, due: 0, hasAmounts: false })
  },
)
