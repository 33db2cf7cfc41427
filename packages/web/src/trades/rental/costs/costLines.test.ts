/*
 * Checks the rules for operating cost lines: how collected cents become editable text and cents
 * again, which typed lines survive a new collection, and which entries are refused or asked about.
 */
import { expect, it } from 'vitest'
import {
  costsOfLines,
  isUsable,
  lineOfCost,
  newLine,
  problemOfLines,
  readYear,
  typedBeside,
} from './costLines'

it('takes a collected cost to the cent, as it stands or as it was corrected', () => {
  const line = lineOfCost({ kostenart: '1 Grundsteuer', cents: 123_450, belege: ['a', 'b'] })
  expect(line).toMatchObject({ betrag: '1234,50', belege: 2, key: 'wohnflaeche' })
  // "1234,50" gives back the 123450 cents it was made from, and the point in "1.250" separates
  // thousands, which makes 125000 cents. The blanks around "Müll" are dropped.
  expect(costsOfLines([line, { ...line, kostenart: ' Müll ', betrag: '1.250', key: 'personen' }])).toEqual([
    { kostenart: '1 Grundsteuer', totalCents: 123_450, key: 'wohnflaeche' },
    { kostenart: 'Müll', totalCents: 125_000, key: 'personen' },
  ])
})

it('keeps what was typed when costs are collected anew, but for what a first bill now says', () => {
  const bill = (kostenart: string) => lineOfCost({ kostenart, cents: 80_939, belege: ['a'] })
  const typed = (kostenart: string) => ({ ...newLine(), kostenart, betrag: '212,40' })
  const before = [bill('Wasserversorgung')]
  const lines = [...before, typed('Wasserversorgung '), typed('Hauswart'), typed('Grundsteuer')]
  // Water stays, as its bill was there before the line was typed. Hauswart goes, as its first bill
  // has just come, and Grundsteuer has none. The collected line at index 0 has a document and so
  // isn't a typed one.
  expect(typedBeside(lines, before, [...before, bill('Hauswart')])).toEqual([lines[1], lines[3]])
})

// Zero is an amount that can be read, unlike an empty field.
it.each([
  [true, 'Müll', '0'],
  [false, 'Müll', 'viel'],
  [false, 'Müll', ''],
  [false, ' ', '12,50'],
])('finds it %s that "%s" with "%s" can be used', (usable, kostenart, betrag) => {
  expect(isUsable({ ...newLine(), kostenart, betrag })).toBe(usable)
})

// Only a line with an amount can lose something, so the two without one raise no question.
it.each([
  ['Müll', 'ca. 345', /Den Betrag für „Müll“/],
  [' ', '12,50', /„12,50“ fehlt die Kostenart/],
  ['Müll', '', undefined],
  ['', ' ', undefined],
])('asks again before "%s" with "%s" is missing from the statement', (kostenart, betrag, problem) => {
  const found = problemOfLines([{ ...newLine(), kostenart, betrag }])
  if (problem) expect(found).toMatch(problem)
  else expect(found).toBeUndefined()
})

// Both 2000 and 2100 lie just outside. An empty text turns into the number 0 and "2025,5" into
// NaN, and neither passes.
it.each([
  ['2000', null],
  ['2001', 2001],
  ['2099', 2099],
  ['2100', null],
  ['2025,5', null],
  ['', null],
])('reads "%s" as the year %s', (text, year) => {
  expect(readYear(text)).toBe(year)
})
