/*
 * Checks filingDeadlines with fixed dates, so the results don't depend on the day of the run. Each
 * row lays a few details over a client who owes nothing and compares the due dates in order.
 */
import type { TaxClientDetails } from '@vandrel/shared/wire/taxClients'
import { expect, it } from 'vitest'
import { filingDeadlines } from './filingDeadlines'

/**
 * Owes no return at all, so whatever a row gets back comes from the details it sets itself.
 */
const client: TaxClientDetails = {
  name: 'Muster GmbH',
  kind: 'firma',
  email: null,
  steuernummer: null,
  beraterNr: null,
  mandantNr: null,
  ustRhythmus: 'keine',
  dauerfrist: false,
  lohnRhythmus: 'keine',
  erklaerungen: [],
}

it.each<[string, Partial<TaxClientDetails>, string, string, string[]]>([
  // 10 January 2027 is a Sunday.
  ['monthly VAT', { ustRhythmus: 'monat' }, '2026-12-27', '2027-02-25', ['2027-01-11', '2027-02-10']],
  // A month later with the extension: November and December are due then.
  [
    'VAT with extension',
    { ustRhythmus: 'monat', dauerfrist: true },
    '2026-12-27',
    '2027-02-25',
    ['2027-01-11', '2027-02-10'],
  ],
  [
    'quarterly payroll',
    { lohnRhythmus: 'quartal' },
    '2026-04-01',
    '2026-07-31',
    ['2026-04-10', '2026-07-10'],
  ],
  ['yearly payroll', { lohnRhythmus: 'jahr' }, '2026-12-27', '2027-02-25', ['2027-01-11']],
  // 28 February 2027 is a Sunday.
  ['income tax of 2025', { erklaerungen: ['est'] }, '2027-02-01', '2027-03-31', ['2027-03-01']],
  ['none', {}, '2026-01-01', '2026-12-31', []],
])('knows when %s is due', (_name, details, from, to, days) => {
  // Days are compared after they have moved off weekends, and the order counts too.
  expect(filingDeadlines({ ...client, ...details }, from, to, 'BW').map(({ dueDate }) => dueDate)).toEqual(
    days,
  )
})

it('names the period that a return is for', () => {
  const [first] = filingDeadlines(
    { ...client, ustRhythmus: 'monat', dauerfrist: true },
    '2027-01-01',
    '2027-01-31',
    'BW',
  )
  // November's return is due two months later with the extension: 10 January 2027, a Sunday, so
  // the 11th, which is still inside the period asked for.
  expect(first).toMatchObject({ period: '2026-11', label: 'Umsatzsteuer-Voranmeldung 11/2026' })
})
