/*
 * Covers what a draft sends and what a select offers.
 */
import { expect, it } from 'vitest'
import { detailChoices, filledValues } from './detailValues'

it('sends what is filled in, within the limit', () => {
  // Each value meets one rule: spaces are trimmed, blank and null are left out, and 250 characters
  // are cut to 200.
  const draft = { bauherr: '  Hofer ', baustelle: ' ', ende: null, bauleiter: 'x'.repeat(250) }
  expect(filledValues(draft)).toEqual({ bauherr: 'Hofer', bauleiter: 'x'.repeat(200) })
})

it('goes on offering a value that is no longer among the options', () => {
  const field = { key: 'vertragsart', label: 'Vertragsart', type: 'select', options: ['VOB/B', 'BGB'] }
  const valuesFor = (current: string) => detailChoices(field, current).map(({ value }) => value)
  expect(valuesFor('Werkvertrag')).toEqual(['', 'Werkvertrag', 'VOB/B', 'BGB'])
  expect(valuesFor('BGB')).toEqual(['', 'VOB/B', 'BGB'])
})
