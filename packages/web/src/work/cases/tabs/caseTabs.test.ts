/*
 * Covers which tabs a case shows, which fields the list can vouch for, and how the address picks a
 * tab.
 */
import { expect, it } from 'vitest'
import { caseTabOf, listedFields, shownCaseTabs } from './caseTabs'

it('shows a trade’s tab as soon as its field is there, filled in or not', () => {
  const site = { key: 'baustelle', label: 'Baustelle', type: 'text', value: null }
  const labels = (details: (typeof site)[]) => shownCaseTabs(details, {}).map(({ label }) => label)
  expect(labels([])).not.toContain('Bau')
  // Bau directly before Fristen also shows that Kanzlei, which would stand between them, is absent
  // without its own field.
  expect(labels([site]).slice(0, 3)).toEqual(['Dokumente', 'Bau', 'Fristen'])
})

it('knows the fields of a case that can’t be asked from others of its kind', () => {
  const listed = {
    id: '1',
    name: '',
    number: null,
    status: 'done',
    documentCount: 0,
    openDeadlines: 0,
  } as const
  const cases = [
    { ...listed, kind: 'project', meta: { details: { baustelle: 'Hafenstraße 1' } } } as const,
    { ...listed, kind: 'tax_year' } as const,
  ]
  expect(listedFields(cases, 'project')).toEqual([{ key: 'baustelle' }])
  expect(listedFields(cases, 'tax_year')).toEqual([])
})

it('opens the documents for an address that names no tab', () => {
  // A repeated query parameter arrives as an array, so even `['team']` matches no tab.
  expect(['zonen', 'bau', 'x', undefined, ['team']].map(caseTabOf)).toEqual([
    'zonen',
    'bau',
    'dokumente',
    'dokumente',
    'dokumente',
  ])
})
