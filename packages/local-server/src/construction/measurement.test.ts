import { computeInvoiceTotals } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { matchMeasured, readMeasuredLines } from './measurement'

const { lines: positions } = computeInvoiceTotals({
  positions: [
    { description: 'Bodenplatte C25/30 herstellen', quantity: 80, unit: 'm²', unitPrice: 90 },
    { description: 'Innentür mit Zarge', quantity: 4, unit: 'Stk', unitPrice: 400 },
    { description: 'Montage', quantity: 10, unit: 'Std', unitPrice: 60 },
  ],
})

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
  const text = 'Flur EG\n6 Stk Fensterbank\n12 m Bodenplatte\n3 Stück Bodenplatte'
  const lines = readMeasuredLines(`${text}\n4 x 2,60 m² Bodenplatte\n4x2 m² Bodenplatte`)
  expect(matchMeasured(positions, lines).unmatched.map(({ text }) => text)).toEqual([
    '6 Stk Fensterbank',
    '12 m Bodenplatte',
    '3 Stück Bodenplatte',
    '4 x 2,60 m² Bodenplatte',
    '4x2 m² Bodenplatte',
  ])
})
