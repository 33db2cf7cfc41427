import { expect, it } from 'vitest'
import { findFacts } from './findFacts'

const valuesOf = (docType: string, text: string) => {
  const lines = text.split('\n').map((line) => ({ text: line.trim(), page: 1, box: null }))
  return Object.fromEntries(
    findFacts(docType, lines, 'Tischlerei Kessler').map(({ key, value }) => [key, value]),
  )
}

it('reads an invoice as it is printed', () => {
  const invoice = `Tischlerei Kessler GmbH, Gerbergasse 7
    Brandner Holzhandel GmbH · Sägewerkstraße 14
    Rechnung Nr. 2026-1187
    Datum: 10. März 2026
    Summe netto 1.357,30
    Umsatzsteuer 19 % 257,89
    Gesamtbetrag: 1.615,19 €
    Zahlbar innerhalb von 30 Tagen, bis 20.03.2026 mit 2 % Skonto
    IBAN DE02 1203 0000 0000 2020 51`
  expect(valuesOf('rechnung', invoice)).toEqual({
    sender: 'Brandner Holzhandel GmbH',
    invoice_number: '2026-1187',
    invoice_date: '2026-03-10',
    total_net: '1357,30',
    total_tax: '257,89',
    total_gross: '1615,19',
    due_date: '2026-04-09',
    skonto_date: '2026-03-20',
    skonto_percent: '2',
    iban: 'DE02 1203 0000 0000 2020 51',
  })
})

it.each([
  ['a value below its heading', 'rechnung', 'Rechnungsdatum\n05.03.2026', { invoice_date: '2026-03-05' }],
  [
    'each of two dates in a line by its own words',
    'rechnung',
    'Rechnungsdatum 05.03.2026, fällig am 19.03.2026',
    { invoice_date: '2026-03-05', due_date: '2026-03-19' },
  ],
  ['the net sum never as the total', 'rechnung', 'Summe netto 100,00', { total_net: '100,00' }],
  ['a plain number never as an amount', 'quittung', 'Summe 12 Artikel', {}],
  ['a date never as an amount', 'quittung', 'Summe 7,50 am 31.02.2026', { total_gross: '7,50' }],
  ['an English amount whole', 'rechnung', 'Gesamtbetrag 1,234.56', { total_gross: '1234,56' }],
  ['a rate never as the tax', 'rechnung', 'MwSt. 19,00 %', {}],
  ['nothing in nothing', 'rechnung', '', {}],
])('takes %s', (_case, docType, text, expected) => {
  expect(valuesOf(docType, text)).toEqual(expected)
})
