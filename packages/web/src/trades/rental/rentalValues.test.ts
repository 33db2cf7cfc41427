/*
 * Pins how typed German figures are read, how amounts and months are written, and when a raised
 * rent still matters. Days are passed in as ISO texts, today included, so the results don't hang
 * on the date of the run.
 */
import type { RentalContract } from '@vandrel/shared/wire/rental'
import { expect, it } from 'vitest'
import {
  formatCents,
  fromWhen,
  monthYearText,
  numberText,
  parseEuroAmount,
  parseMeasure,
  raisedLately,
  typedMeasure,
} from './rentalValues'

// The two readers part where a lone point stands before three digits: "1.250" is 1250 as an
// amount, but 1.25 as a measure.
it.each([
  ['1.234,56 €', 1234.56, 1234.56],
  [' 850 ', 850, 850],
  ['850,5', 850.5, 850.5],
  ['12.5', 12.5, 12.5],
  ['1.250', 1250, 1.25],
  ['117.425', 117425, 117.425],
  ['250.00', 250, 250],
  ['1,2,3', null, null],
  ['siebenhundert', null, null],
  ['', null, null],
  ['-20', -20, -20],
])('reads "%s" as an amount and as a measure', (text, euros, measure) => {
  expect(parseEuroAmount(text)).toBe(euros)
  // parseMeasure strips white space only, so a euro sign left in would turn the first row into
  // null.
  expect(parseMeasure(text.replace('€', ''))).toBe(measure)
})

it('reads the points of thousands in a figure that is shared out', () => {
  expect(['1.250', '72,5', '12.5', ' '].map(typedMeasure)).toEqual([1250, 72.5, 12.5, null])
  expect(() => typedMeasure('1,2,3')).toThrow('keine Zahl')
})

it('writes amounts, months and the numbers of a field in the German way', () => {
  // The currency format puts a no-break space before the euro sign.
  expect(formatCents(-123456).replaceAll('\u00a0', ' ')).toBe('-1.234,56 €')
  expect(['2025-11', '2025-03-15'].map(monthYearText)).toEqual(['11/2025', '03/2025'])
  expect([850.5, 0, null].map(numberText)).toEqual(['850,5', '0', ''])
})

it.each([
  ['2022-04-01', '2024-05-01', '2024-05-01'],
  ['2022-04-01', '2024-04-01', null],
  ['2024-05-01', '2024-05-01', null],
  ['2022-04-01', null, null],
])(
  'since %s, with an increase on %s, the rent of three years ago is another since %s',
  (beginn, letzteErhoehung, day) => {
    // 33 months before January 2027 is April 2024, so the limit is 2024-04-01. An increase must
    // lie after that day, not on it.
    expect(raisedLately({ beginn, letzteErhoehung } as RentalContract, '2027-01-15')).toBe(day)
  },
)

it('names the day of a new rent until it holds', () => {
  const contract = { letzteErhoehung: '2027-03-01' } as RentalContract
  expect(fromWhen(contract, '2027-01-04')).toBe(' ab 01.03.2027')
  // On the day itself the rent already holds, so the note is gone.
  expect(fromWhen(contract, '2027-03-01')).toBe('')
})
