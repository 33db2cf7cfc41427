import { expect, it } from 'vitest'
import { positionSums } from './positionSums'
import { REVERSE_CHARGE_NOTE, SMALL_BUSINESS_NOTE } from './vat'

const positions = [{ description: 'Theke', quantity: 1, unitPrice: 100 }]

const linesOf = (meta: object) =>
  positionSums({ positions, ...meta })?.lines.map(
    ({ label, amount }) => `${label.replace(/\s/g, ' ')}: ${amount}`,
  )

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

it('says why no tax is charged, reverse charge first', () => {
  expect(positionSums({ positions, smallBusiness: true })?.note).toBe(SMALL_BUSINESS_NOTE)
  expect(positionSums({ positions, smallBusiness: true, reverseCharge: true })?.note).toBe(
    REVERSE_CHARGE_NOTE,
  )
})
