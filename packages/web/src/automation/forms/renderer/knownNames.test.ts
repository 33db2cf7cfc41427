/*
 * Runs knownNames for fields with different keys and labels against stubbed projects and clients,
 * and compares the labels that are offered.
 */
import { makeFormField } from '@vandrel/shared'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { PersonRecordSummary } from '@vandrel/shared/wire/persons'
import { expect, it, vi } from 'vitest'
import { chatApi } from '@/api/tables/chatApi'
import { recordsApi } from '@/api/tables/recordsApi'
import { knownNames } from './knownNames'

it('offers what is meant: a broker’s clients, but no garage’s cars for a customer, and the children’s groups', async () => {
  // Only the kind tells the two apart: "kunde" keeps persons, so the car drops out although its
  // name holds the customer's.
  const projects = [
    { kind: 'person', name: 'Peter Müller' },
    { kind: 'object', name: 'Golf von Peter Müller' },
  ]
  vi.spyOn(chatApi, 'cases').mockResolvedValue(projects as CaseRecord[])
  const clients = [{ id: 'k', name: 'Hannelore Wiese', pseudonym: 'KLI-0001', group: 'Mäusegruppe' }]
  // The groups are not stubbed themselves; "Mäusegruppe" can only come from this list.
  vi.spyOn(recordsApi, 'list').mockResolvedValue({ items: clients as PersonRecordSummary[], kinds: [] })
  // Suggestions are plain strings or objects with a label; both are reduced to the text shown.
  const offered = async (key: string, label: string) =>
    [await knownNames(makeFormField(key, label, 'text'))]
      .flat()
      .map((one) => (typeof one === 'object' ? one.label : one))
  expect(await offered('kunde', 'Kunde')).toEqual(['Peter Müller'])
  expect(await offered('gruppe', 'Klasse / Gruppe')).toEqual(['Mäusegruppe'])
  // The word "Name" in the label decides whether the name or the pseudonym is shown.
  expect(await offered('klient', 'Klient/in (Pseudonym oder Name)')).toEqual(['Hannelore Wiese'])
  expect(await offered('klient', 'Klient/in (Pseudonym)')).toEqual(['KLI-0001'])
})
