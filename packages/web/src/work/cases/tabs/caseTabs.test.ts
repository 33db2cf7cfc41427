import { expect, it } from 'vitest'
import { caseTabOf, shownCaseTabs } from './caseTabs'

it('shows a trade’s tab as soon as its field is there, filled in or not', () => {
  const site = { key: 'baustelle', label: 'Baustelle', type: 'text', value: null }
  const labels = (details: (typeof site)[]) => shownCaseTabs(details, {}).map(({ label }) => label)
  expect(labels([])).not.toContain('Bau')
  expect(labels([site]).slice(0, 3)).toEqual(['Dokumente', 'Bau', 'Fristen'])
})

it('opens the documents for an address that names no tab', () => {
  expect(['zonen', 'bau', 'x', undefined, ['team']].map(caseTabOf)).toEqual([
    'zonen',
    'bau',
    'dokumente',
    'dokumente',
    'dokumente',
  ])
})
