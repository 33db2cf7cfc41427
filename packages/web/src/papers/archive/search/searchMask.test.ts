/*
 * Feeds typed texts, keyed by field and operator, to the mask's two readers: one builds the query,
 * the other a folder name. Covered are German figures and dates, years left out, and texts that
 * can't be read.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { maskFolderName, maskToSmartQuery } from './searchMask'

// In '1.234,50 €' the dot groups thousands; in '1.2345' four digits follow it, so it is a decimal
// point. 31 February is refused, not moved into March.
it.each([
  ['total_gross', '1.234,50 €', 1234.5],
  ['total_gross', '1.2345', 1.2345],
  ['total_gross', 'abc', null],
  ['total_gross', '€', null],
  ['due_date', '12.5.2025', '2025-05-12'],
  ['due_date', '2025-05-12', '2025-05-12'],
  ['due_date', '12.5.25', '2025-05-12'],
  ['due_date', '31.02.2025', null],
])('reads the %s „%s“', (key, text, value) => {
  const { query, invalid } = maskToSmartQuery('rechnung', { [`${key}:gte`]: text })
  // Without a readable condition the query has no `fields` at all, not an empty list.
  expect(query.fields).toEqual(value === null ? undefined : [{ key, op: 'gte', value }])
  expect(invalid).toHaveLength(value === null ? 1 : 0)
})

it('ends a period in the year in which it starts', () => {
  const { query } = maskToSmartQuery('rechnung', { 'invoice_date:gte': '1.1.', 'invoice_date:lte': '31.12.' })
  const [start, end] = query.fields!.map(({ value }) => String(value))
  // The year depends on the day the test runs, so only the two ends are compared.
  expect(end).toBe(start!.replace('-01-01', '-12-31'))
})

it('ends a period that has no first day with this year in its last days, and names it', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T08:00') })
  onTestFinished(() => void vi.useRealTimers())
  const texts = { 'invoice_date:lte': '31.12.' }
  expect(maskToSmartQuery('rechnung', texts).query.fields).toEqual([
    { key: 'invoice_date', op: 'lte', value: '2026-12-31' },
  ])
  expect(maskFolderName('rechnung', texts)).toBe('Rechnungen · Rechnungsdatum bis 31.12.2026')
})

it('names a field once when both of its ends are wrong', () => {
  const texts = { 'total_gross:gte': 'viel', 'total_gross:lte': 'mehr' }
  expect(maskToSmartQuery('rechnung', texts).invalid).toEqual(['Brutto'])
})

// Order follows the type's fields, not the typing. Both ends of the gross amount count as one
// condition, which leaves the IBAN third and out.
it('suggests a name of the type and the first two conditions', () => {
  const texts = {
    'iban:contains': 'DE',
    'total_gross:lte': '900',
    'total_gross:gte': '500',
    'sender:contains': ' Brandner ',
  }
  expect(maskFolderName('rechnung', texts)).toBe('Rechnungen · Lieferant Brandner · Brutto ab 500 bis 900')
})

it('does not repeat the word in which a label ends', () => {
  expect(maskFolderName('rechnung', { 'skonto_date:lte': '1.5.2026' })).toBe(
    'Rechnungen · Skonto bis spätestens 01.05.2026',
  )
})
