/*
 * Checks the block of sums and notes below the positions as a reader would see it. Each case lays
 * its own fields over one shared position of 100 euros net, then compares the labels with their
 * amounts, or the notes in their order. The tax cases, partial invoices, discount and payment
 * terms all pass through the same entry point.
 */
import { expect, it } from 'vitest'
import { positionSums } from './positionSums'
import { REVERSE_CHARGE_NOTE, SMALL_BUSINESS_NOTE } from './vat'

const positions = [{ description: 'Theke', quantity: 1, unitPrice: 100 }]

/**
 * The fields of a case come last in the spread, so its own positions replace the shared one. Any
 * white space in a label becomes a plain space, which lets the expected texts ignore no-break
 * spaces. Without sums the result is undefined.
 */
const linesOf = (meta: object) =>
  positionSums({ positions, ...meta })?.lines.map(
    ({ label, amount }) => `${label.replace(/\s/g, ' ')}: ${amount}`,
  )

// With two rates each tax line names its net amount, and 19 % comes first although the 7 %
// position does. A deduction turns the gross amount into an interim total: 119 − 19 leaves 100 to
// pay.
it.each([
  [{ vatRate: 0 }, ['Nettosumme: 100', 'zzgl. 0 % USt.: 0', 'Gesamtbetrag: 100']],
  [{ reverseCharge: true }, ['Nettosumme: 100', 'USt. (§ 13b UStG): 0', 'Gesamtbetrag: 100']],
  [
    { positions: [{ description: 'Buch', quantity: 1, unitPrice: 50, vatRate: 7 }, ...positions] },
    [
      'Nettosumme: 150',
      'zzgl. 19 % USt. auf 100,00 €: 19',
      'zzgl. 7 % USt. auf 50,00 €: 3.5',
      'Gesamtbetrag: 172.5',
    ],
  ],
  [
    { deductions: [{ number: 'AR-1', date: '2026-02-02', gross: 19 }] },
    [
      'Nettosumme: 100',
      'zzgl. 19 % USt.: 19',
      'Gesamtbetrag der Leistung: 119',
      'abzgl. Abschlag AR-1 vom 02.02.2026: -19',
      'Noch zu zahlen: 100',
    ],
  ],
  [{ positions: [{ description: '', quantity: 1, unitPrice: 5 }] }, undefined],
])('adds up with %j', (meta, lines) => {
  expect(linesOf(meta)).toEqual(lines)
})

// With both flags set just the reverse charge note may appear, never the two together.
it('says why no tax is charged, reverse charge first', () => {
  expect(positionSums({ positions, smallBusiness: true })?.notes).toEqual([SMALL_BUSINESS_NOTE])
  expect(positionSums({ positions, smallBusiness: true, reverseCharge: true })?.notes).toEqual([
    REVERSE_CHARGE_NOTE,
  ])
})

// The discount is reckoned on what is still due: 119 − 59.50 = 59.50, and 2 % of that is 1.19. Ten
// days after 2 March is 12 March.
it('names the tax of partial invoices, the discount and the terms', () => {
  const meta = {
    positions,
    date: '2026-03-02',
    deductions: [{ number: 'AR-1', net: 50, vat: 9.5, gross: 59.5 }],
    skonto: { percent: 2, days: 10 },
    paymentTerms: 'Zahlbar ohne Abzug.',
  }
  const notesOf = (more = {}) =>
    positionSums({ ...meta, ...more })?.notes.map((note) => note.replace(/\s/g, ' '))
  const discount = 'gewähren wir 2 % Skonto (1,19 €).'
  expect(notesOf()).toEqual([
    'Abschlag AR-1: 50,00 € netto und 9,50 € USt.',
    `Bei Zahlung bis 12.03.2026 ${discount}`,
    'Zahlbar ohne Abzug.',
  ])
  // Without an invoice date there is no day to count from, so the note gives the term in days.
  expect(notesOf({ date: undefined })?.[1]).toBe(`Bei Zahlung innerhalb von 10 Tagen ${discount}`)
  // A credit note drops the notes on partial invoices and discount, but keeps the payment terms.
  expect(notesOf({ billingType: 'gutschrift' })).toEqual(['Zahlbar ohne Abzug.'])
})
