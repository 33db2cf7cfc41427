/*
 * Checks which two days come out of German payment terms: the one for the whole sum and the one
 * for a reduced sum. A table of terms runs against a single invoice date, and a separate case
 * covers the turn of the year.
 */
import { expect, it } from 'vitest'
import { readPaymentTerms } from './paymentTerms'

// Counted from 5 March, 14 days end on 19 March and 30 days on 4 April. Terms with a discount but
// no second day leave the due day null.
it.each([
  ['14 Tage', '2026-03-19', null],
  ['Zahlbar innerhalb 14 Tagen ohne Skonto', '2026-03-19', null],
  ['Zahlbar innerhalb 14 Tagen. Skontoabzug wird nicht gewährt.', '2026-03-19', null],
  ['netto bis 04.04.2026', '2026-04-04', null],
  ['Zu zahlen: 7.140,00 € bis zum 12.4.', '2026-04-12', null],
  ['Zahlbar sofort ohne Abzug.', '2026-03-05', null],
  ['Raten am 1.4.2026 und 1.5.2026', '2026-04-01', null],
  ['10 Tage 3 % Skonto, 30 Tage netto', '2026-04-04', '2026-03-15'],
  ['30 Tage netto bis 03.04.2026, 3% Skonto innerhalb 10 Tagen bis 15.03.2026', '2026-04-03', '2026-03-15'],
  ['Bei Zahlung binnen 14 Tagen 2% Skonto', null, '2026-03-19'],
  ['#SKONTO#TAGE=14#PROZENT=2.00#\n30 Tage netto', '2026-04-04', null],
  ['14 Tage, danach 9 % Zinsen', '2026-03-19', null],
  ['Zahlbar bis 26.03.2026. Sicherheitseinbehalt 5 % bis 04.03.2031.', '2026-03-26', null],
  ['Zahlbar bis 26.03.2026 abzüglich 5 % Sicherheitseinbehalt bis 04.03.2031.', '2026-03-26', null],
  ['14 Tage 2 % Skonto, 30 Tage netto, Sicherheitseinbehalt 5 % bis 04.03.2031', '2026-04-04', '2026-03-19'],
  ['Zu Rechnung vom 05.03.2026', null, null],
  ['Bitte überweisen Sie auch die Rechnung vom 01.03.', null, null],
])('reads „%s“', (terms, due, discount) => {
  expect(readPaymentTerms(terms, '2026-03-05')).toEqual({ due, discount })
})

// With an invoice of 21 December, „04.01.“ falls in 2027. The days are sorted, so the discount
// gets the earlier one though it is written last.
it('takes a day without its year for the next one after the invoice', () => {
  const terms = 'Zahlbar bis 04.01. ohne Abzug. 2 % Skonto bei Zahlung bis 31.12.2026.'
  expect(readPaymentTerms(terms, '2026-12-21')).toEqual({ due: '2027-01-04', discount: '2026-12-31' })
})
