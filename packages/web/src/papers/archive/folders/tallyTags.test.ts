/*
 * "Halle" and "halle" make one tag with 2; equal counts are sorted by name, "Ärger" before "Zaun".
 */
import { expect, it } from 'vitest'
import { tallyTags } from './tallyTags'

it('counts a tag once however it is written, the commonest first', () => {
  expect(tallyTags([{ tags: ['Zaun', 'Halle'] }, { tags: ['halle', 'Ärger'] }])).toEqual([
    { tag: 'Halle', n: 2 },
    { tag: 'Ärger', n: 1 },
    { tag: 'Zaun', n: 1 },
  ])
})
