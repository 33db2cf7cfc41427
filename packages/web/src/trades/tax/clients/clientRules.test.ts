/*
 * Tests the texts and form rules for tax clients, mostly starting from the blank form of
 * newClient. Dates are given in UTC, as datevMonth reads its month from the UTC date.
 */
import type { TaxClient } from '@vandrel/shared/wire/taxClients'
import { expect, it } from 'vitest'
import { adoptedText, clientOfForm, clientText, datevMonth, newClient, ofKind } from './clientRules'

it('hands over the last month until the 20th, and then the current one', () => {
  // Twenty days are taken off: noon on 20 November becomes 31 October, and the start of the 21st
  // becomes 1 November.
  expect(datevMonth(new Date('2026-11-20T12:00:00Z'))).toBe('2026-10')
  expect(datevMonth(new Date('2026-11-21T00:00:00Z'))).toBe('2026-11')
})

it('tells a client’s rhythms, and the DATEV numbers only with one of the client', () => {
  const client: TaxClient = { ...clientOfForm(newClient()), id: '1', caseId: '2', dauerfrist: true }
  expect(clientText(client)).toBe('USt-VA monatlich mit Dauerfristverlängerung · Lohnsteuer keine')
  // The adviser's number is still null here, so a dash takes its place.
  expect(clientText({ ...client, mandantNr: '10001' })).toMatch(/ · DATEV –\/10001$/)
})

it.each([
  [3, 0, '3 Fristen übernommen.'],
  [3, 2, '3 Fristen übernommen, 2 gab es schon.'],
  [0, 5, 'Alle Fristen stehen schon in der Liste.'],
])('tells of %i new and %i known deadlines', (created, skipped, text) =>
  expect(adoptedText({ created, skipped })).toBe(text),
)

it('lets a private person file an income tax return alone, until somebody chooses otherwise', () => {
  const person = ofKind(newClient(), 'person')
  expect(person).toMatchObject({ kind: 'person', ustRhythmus: 'keine', erklaerungen: ['est'] })
  // The person still has the usual filings of its kind, so they are swapped back.
  expect(ofKind(person, 'firma')).toEqual(newClient())
  const landlord = { ...newClient(), ustRhythmus: 'quartal' as const }
  // A quarterly rhythm isn't the usual one of a firm. It counts as chosen, and only the kind
  // changes.
  expect(ofKind(landlord, 'person')).toEqual({ ...landlord, kind: 'person' })
})
