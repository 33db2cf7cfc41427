/*
 * Checks the plain rules behind the directory of units: reading amounts, grouping by house,
 * choosing the tenants of a letter, and the way from a stored unit to its form and back. Days are
 * passed in as ISO text, so no clock has to be faked.
 */
import type { HvUnit } from '@vandrel/shared/wire/rental'
import { expect, it } from 'vitest'
import {
  eurosToCents,
  formOfUnit,
  groupUnitsByProperty,
  serialLetterPrompt,
  tenancyText,
  unitOfForm,
} from './directoryRules'

/**
 * The id is made of house and unit, so two units of the same name share it unless the details
 * bring another. The details come last and override the empty defaults.
 */
const unit = (objekt: string, einheit: string, details: Partial<HvUnit> = {}): HvUnit => ({
  ...{ id: `${objekt} ${einheit}`, objekt, einheit, mieter: null, email: null, flaeche: null },
  ...{ personen: null, mea: null, einzug: null, auszug: null },
  ...details,
})

// Half a cent is rounded up, but 1,005 times 100 is slightly less than 100.5 in floating point and
// gives 100. For "-0,005" the result must be a plain 0, as toBe tells it from -0.
it.each([
  ['1.234,56 €', 123_456],
  ['1.250', 125_000],
  ['12.5', 1250],
  ['0,005', 1],
  ['1,005', 100],
  ['-0,005', 0],
  ['', null],
  ['abc', null],
])('reads "%s" as %s cents', (text, cents) => {
  expect(eurosToCents(text)).toBe(cents)
})

it('gathers the units of each property in the order of the German alphabet', () => {
  const units = [unit('Lindenstraße 4', 'OG'), unit('Ahornweg 2', 'EG'), unit('Lindenstraße 4', 'EG')]
  expect(
    groupUnitsByProperty(units).map(({ objekt, units: own }) => [objekt, own.map(({ einheit }) => einheit)]),
  ).toEqual([
    ['Ahornweg 2', ['EG']],
    ['Lindenstraße 4', ['OG', 'EG']],
  ])
})

it('writes to those who live there today', () => {
  // On 12 March, Kurz still counts on the day of moving out and Blum already on the day of moving
  // in. Aksoy left the day before, Roth comes in April, and DG has no tenant.
  const units = [
    unit('Ahornweg 2', 'EG', { mieter: 'Kurz', auszug: '2026-03-12' }),
    unit('Ahornweg 2', 'OG', { mieter: 'Aksoy', auszug: '2026-03-11' }),
    unit('Ahornweg 2', 'DG'),
    unit('Ahornweg 2', 'Laden', { mieter: 'Blum', einzug: '2026-03-12' }),
    unit('Ahornweg 2', 'OG', { mieter: 'Roth', einzug: '2026-04-01' }),
  ]
  expect(serialLetterPrompt('Ahornweg 2', units, '2026-03-12')).toContain(
    'im Objekt „Ahornweg 2“: Kurz (EG), Blum (Laden). Ein',
  )
  // The slice leaves just the vacant DG, so there is nobody to name.
  expect(serialLetterPrompt('Ahornweg 2', units.slice(2, 3), '2026-03-12')).toContain(
    'noch keine Mieter eingetragen',
  )
})

it('tells since when a unit is let', () => {
  expect(tenancyText(unit('A', 'EG'))).toBe('Leerstand')
  expect(tenancyText(unit('A', 'EG', { mieter: 'Kurz', einzug: '2022-04-01' }))).toBe(
    'Kurz · 01.04.2022 – heute',
  )
  expect(tenancyText(unit('A', 'EG', { mieter: 'Kurz', auszug: '2026-03-31' }))).toBe('Kurz · … – 31.03.2026')
})

it('keeps what the form says, and refuses a number that it cannot read', () => {
  const stored = unit('Ahornweg 2', 'EG', { mieter: 'Kurz', flaeche: 72.5, mea: 210 })
  // The form carries no id, so it is taken off before the round trip is compared.
  const { id: _id, ...details } = stored
  expect(formOfUnit(stored).flaeche).toBe('72,5')
  expect(unitOfForm(formOfUnit(stored))).toEqual(details)
  expect(unitOfForm({ ...formOfUnit(stored), flaeche: '1.072,5', mieter: ' ' })).toMatchObject({
    flaeche: 1072.5,
    mieter: null,
  })
  expect(() => unitOfForm({ ...formOfUnit(stored), flaeche: 'achtzig' })).toThrow('„achtzig“ ist keine Zahl')
})
