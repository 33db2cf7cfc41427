/*
 * Checks the way from a parsed query to its chips and back to a search text. `understood` serves
 * both directions: it gives the labels, and it tells `removeChipFromQuery` which words to look
 * for. The last two tables cover the switch between calendar and fiscal year and the short form of
 * large counts.
 */
import type { ParsedSearchQuery } from '@vandrel/shared/wire/search'
import { expect, it } from 'vitest'
import { parsedQueryChips, periodChipLabel, removeChipFromQuery } from './searchChips'
import { formatCorpusSize } from './searchFigures'
import { applyYearChoice, type SearchChipKind } from './searchPhrases'

/**
 * In the first field the label and the phrase differ: the chip shows 'Kundennummer', but the
 * sentence is searched for 'Kd'.
 */
const understood: ParsedSearchQuery = {
  docType: 'rechnung',
  party: 'Holz (Süd)',
  minAmount: 1000,
  maxAmount: 2500,
  from: '2025-01-01',
  to: '2025-12-31',
  caseName: 'Halle 3',
  fields: [
    { label: 'Kundennummer', phrase: 'Kd', value: '77' },
    { label: 'Farbe', phrase: 'in Farbe', value: 'rot' },
  ],
  text: 'Eiche',
}

it('shows all that was understood, in a fixed order', () => {
  expect(parsedQueryChips(understood).map(({ label }) => label)).toEqual([
    'Rechnungen',
    'von Holz (Süd)',
    'über 1.000 €',
    'unter 2.500 €',
    '2025',
    'Halle 3',
    'Kundennummer: 77',
    'Farbe: rot',
  ])
})

it('names a fiscal year by its short form', () => {
  const labels = { calendar: { label: 'Kalenderjahr 2025' }, fiscal: { label: 'Geschäftsjahr 2025/26' } }
  const chips = parsedQueryChips({
    from: '2025-07-01',
    yearChoice: { year: 2025, active: 'fiscal', ...labels },
  })
  // The label of the active fiscal year wins over the dates, which alone would give 'seit
  // 01.07.2025'.
  expect(chips[0]?.label).toBe('WJ 2025/26')
})

it.each([
  ['2028-02-01', '2028-02-29', 'Februar 2028'],
  ['2028-02-01', '2028-02-28', '01.02. – 28.02.2028'],
  ['2025-12-01', '2026-12-31', '01.12.2025 – 31.12.2026'],
  ['2026-07-01', null, 'seit 01.07.2026'],
  [null, '2026-07-01', 'bis 01.07.2026'],
])('writes the period from %s to %s', (from, to, label) => {
  // 2028 is a leap year, so February is whole only up to the 29th; up to the 28th it is written as
  // a range.
  expect(periodChipLabel(from, to)).toBe(label)
})

it.each<[SearchChipKind, string, string]>([
  ['docType', 'Rechnung  RECHNUNGEN Abrechnung', 'Abrechnung'],
  ['party', 'Rechnungen von holz (süd) über 500 €', 'Rechnungen über 500 €'],
  ['minAmount', 'Eiche mehr als 1.000,50 Euro von Holz', 'Eiche von Holz'],
  ['minAmount', 'ab 1. Juli über 500', 'ab 1. Juli'],
  ['maxAmount', 'bis 31.12.2025 unter 2500€', 'bis 31.12.2025'],
  ['period', 'Rechnungen 2025', 'Rechnungen'],
  ['period', 'Eiche seit dem 3. März 2025', 'Eiche'],
  ['period', 'Eiche seit 2025', 'Eiche'],
  ['period', 'Eiche aus dem Jahr 2025', 'Eiche'],
  ['period', 'Eiche letzten Monats', 'Eiche'],
  ['period', 'Eiche Geschäftsjahr 2025/26', 'Eiche'],
  ['period', 'über 2000 € seit Juli', 'über 2000 €'],
  ['period', 'Nummer 2026-1187 im Mai', 'Nummer 2026-1187'],
  ['caseName', 'Eiche Baustelle Halle 3', 'Eiche'],
  ['field', 'Eiche mit Kd: 77', 'Eiche'],
])('takes the %s out of „%s“', (kind, text, rest) => {
  // Amounts are found by their wording, not their value: 'über 500 €' would go although 1000 was
  // understood. In 'ab 1. Juli über 500' the 1 is refused as the day of a date, so the match moves
  // on to 'über 500'. 'Abrechnung' stays because only whole words match.
  expect(removeChipFromQuery(text, understood, kind)).toBe(rest)
})

it('rebuilds the sentence when the words of the chip are not in it', () => {
  // 'Farbe' is the field at index 1, so the other field stays, written with its phrase as 'Kd 77'.
  expect(removeChipFromQuery('anders gesagt', understood, 'field', 1)).toBe(
    'Rechnungen von Holz (Süd) über 1.000 € unter 2.500 € 2025 Halle 3 Kd 77 Eiche',
  )
  // 'Holz' is no whole word in 'Holzer', so the text is rebuilt. A period without a start adds no
  // words, which leaves just the free text.
  expect(removeChipFromQuery('Holzer', { party: 'Holz', to: '2025-03-01', text: 'Eiche' }, 'party')).toBe(
    'Eiche',
  )
})

it.each([
  ['fiscal', 'Rechnungen 2025', 'Rechnungen Geschäftsjahr 2025'],
  ['fiscal', 'Rechnung 2025-03', 'Rechnung 2025-03'],
  ['fiscal', 'Rechnungen WJ 2025', 'Rechnungen WJ 2025'],
  ['calendar', 'Rechnungen Geschäftsjahr 2025/26', 'Rechnungen 2025'],
  ['calendar', 'Belege aus dem letzten Wirtschaftsjahr', 'Belege 2025'],
] as const)('reads the year as %s in „%s“', (mode, text, changed) => {
  // The hyphen in '2025-03' marks a piece of a longer number, and a text that already names a
  // fiscal year is returned as it is.
  expect(applyYearChoice(text, 2025, mode)).toBe(changed)
})

it.each([
  [999_999, '999.999'],
  [1_000_000, '1 Mio.'],
  [1_250_000, '1,3 Mio.'],
  [-1, '–'],
])('writes %d documents as %s', (count, text) => {
  expect(formatCorpusSize(count)).toBe(text)
})
