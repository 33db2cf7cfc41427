/*
 * Checks how measured lines of text are read and given to the positions of an order. Each case
 * sends text through readMeasuredLines and matchMeasured and compares two things: the quantity per
 * position, and the lines handed back as unmatched. Most of the cases guard against billing
 * something that a line does not clearly say.
 */
import { computeInvoiceTotals } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { matchMeasured, readMeasuredLines } from './measurement'

/**
 * The expected quantities further down follow this order: slab, door, hours.
 */
const { lines: positions } = computeInvoiceTotals({
  positions: [
    { description: 'Bodenplatte C25/30 herstellen', quantity: 80, unit: 'm²', unitPrice: 90 },
    { description: 'Innentür mit Zarge', quantity: 4, unit: 'Stk', unitPrice: 400 },
    { description: 'Montage', quantity: 10, unit: 'Std', unitPrice: 60 },
  ],
})

// The date line has to yield nothing at all, neither a quantity nor an unmatched line. The last
// row needs the rounding to thousandths, as 0.1 + 0.2 is not exactly 0.3 in floating point.
it.each([
  ['a unit in another spelling', '42,5 qm Bodenplatte C25/30', [42.5, 0, 0]],
  ['thousands', '1.250 m² Bodenplatte', [1250, 0, 0]],
  ['another ending, and no unit', '3 Innentüren', [0, 3, 0]],
  ['a count', '3 x Innentür', [0, 3, 0]],
  ['a numbered line', '2. 42,5 m² Bodenplatte', [42.5, 0, 0]],
  ['no day', '12.03. Bodenplatte betoniert', [0, 0, 0]],
  ['lines of one position together', '0,1 Std Montage\n0,2 Std Montage', [0, 0, 0.3]],
])('matches %s', (_case, text, measured) => {
  const result = matchMeasured(positions, readMeasuredLines(text))
  expect(result.measured.map((entry) => entry.measured)).toEqual(measured)
  expect(result.unmatched).toEqual([])
})

it('bills neither what names no position nor what was measured in another unit or by its sides', () => {
  // "Flur EG" holds no quantity, so it is missing from the unmatched lines expected below. The
  // others hold one and must come back for a person to decide.
  const text = 'Flur EG\n6 Stk Fensterbank\n12 m Bodenplatte\n3 Stück Bodenplatte'
  const lines = readMeasuredLines(
    `${text}\n4 x 2,60 m² Bodenplatte\n4x2 m² Bodenplatte\n4,2 m² x 2 Bodenplatte\nHalle 12,40 x 6,80`,
  )
  expect(matchMeasured(positions, lines).unmatched.map(({ text }) => text)).toEqual([
    '6 Stk Fensterbank',
    '12 m Bodenplatte',
    '3 Stück Bodenplatte',
    '4 x 2,60 m² Bodenplatte',
    '4x2 m² Bodenplatte',
    '4,2 m² x 2 Bodenplatte',
    'Halle 12,40 x 6,80',
  ])
})

it('adds no deduction to what it is taken off', () => {
  const measuredIn = (text: string) => {
    const { measured, unmatched } = matchMeasured(positions, readMeasuredLines(text))
    return [measured[0]!.measured, unmatched.map((line) => line.text)]
  }
  // The first line starts with a bare quantity, so the dash may be a minus: 42 stays 42, and the
  // second line is handed back.
  expect(measuredIn('42 m² Bodenplatte\n-2,5 m² Bodenplatte')).toEqual([42, ['-2,5 m² Bodenplatte']])
  // "1. OG" starts with a digit but holds no quantity, so the dashes count as bullets and 42 + 2.5
  // makes 44.5.
  expect(measuredIn('1. OG\n-42 m² Bodenplatte\n-2,5 m² Bodenplatte')).toEqual([44.5, expect.anything()]) // a list
})

it('takes neither a compound for its first part nor what is done for what it is done to, nor one size for another', () => {
  // The order matters: "Fenster" is equally like the second and the third, and at equal prices the
  // first of them gets the line.
  const positions = [
    'Fensterbank innen, Kiefer',
    'Fenster Kiefer',
    'Fenster lackieren',
    'Wände streichen',
    'Kabel 5x16',
  ]
  const { lines } = computeInvoiceTotals({
    positions: positions.map((description) => ({ description, quantity: 6, unit: '', unitPrice: 50 })),
  })
  // Refused for different reasons: a first word that no position has, a quantity that does not
  // open the line, or another cable size. The cable shares one word of two, which gives 0.5 * 0.99
  // = 0.495 and misses the needed half.
  const unclear = [
    '60 m² Decken streichen',
    '4 Stk Heizkörper schleifen und lackieren',
    'Flur, 12.03.: 20 m² Wände streichen',
    'Wände streichen 13,5 qm',
    '30 m Kabel 5x1,5',
  ]
  const text = ['3 Stk Fenster', '4 Stk Fensterbänke', '5 Stk Fenster lackieren', '7 m² Wände streichen']
  const result = matchMeasured(lines, readMeasuredLines([...text, ...unclear].join('\n')))
  expect(result.measured.map(({ measured }) => measured)).toEqual([4, 3, 5, 7, 0])
  expect(result.unmatched.map((line) => line.text)).toEqual(unclear)
})

it('bills nothing to one of several positions at different prices that a line may mean', () => {
  const prices = {
    'Wände spachteln': 18,
    'Wände streichen, zwei Anstriche': 9,
    'Innentür EG': 300,
    'Innentür OG': 350,
  }
  const { lines } = computeInvoiceTotals({
    positions: Object.entries(prices).map(([description, unitPrice]) => ({
      description,
      quantity: 6,
      unitPrice,
    })),
  })
  // "Wände" fits two positions at 18 and 9. "OG" is too short to count as a word, so both doors
  // are equally like the second line, at 300 and 350.
  const unclear = ['20 m² Wände', '2 Stk Innentüren OG']
  const result = matchMeasured(lines, readMeasuredLines([...unclear, '30 m² Wände streichen'].join('\n')))
  expect(result.measured.map(({ measured }) => measured)).toEqual([0, 30, 0, 0])
  expect(result.unmatched.map((line) => line.text)).toEqual(unclear)
})

it('takes the place on a measured line for no other work, and hours for what they were spent on', () => {
  // The hours of kitchen and cupboards both go to plain "Montage", 9 + 4 = 13, because the extra
  // word weighs only 0.02 and the likeness is 1 / 1.02, about 0.98. "Montage Bad" names its
  // position fully and scores 1.
  const prices = { Montage: 60, 'Montage Bad': 70, 'Parkett Eiche': 90, 'Dämmung Fassade': 40 }
  const { lines } = computeInvoiceTotals({
    positions: Object.entries(prices).map(([description, unitPrice]) => ({
      ...{ description, quantity: 6, unitPrice },
      unit: description.startsWith('Montage') ? 'Std' : '',
    })),
  })
  // Grinding is other work than laying. A roof is a place, but the position names one itself, so
  // the difference counts in full. Both reach only 0.495.
  const unclear = ['3 m² Parkett schleifen', '50 m² Dämmung Dach']
  const text = [
    '9 Std Montage Küche',
    '4 Std Montage Schränke',
    '5 Std Montage Bad',
    '20 m² Parkett Wohnzimmer',
  ]
  const result = matchMeasured(lines, readMeasuredLines([...text, ...unclear].join('\n')))
  expect(result.measured.map(({ measured }) => measured)).toEqual([13, 5, 20, 0])
  expect(result.unmatched.map((line) => line.text)).toEqual(unclear)
})
