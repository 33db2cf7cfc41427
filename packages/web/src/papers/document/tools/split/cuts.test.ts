/*
 * Checks the counting of parts and the moving of cuts on a stack of four pages whose third is
 * blank.
 */
import type { SplitSuggestion } from '@vandrel/shared/wire/documentTools'
import { expect, it } from 'vitest'
import { countParts, moveCut } from './cuts'

const stack: SplitSuggestion = { pageCount: 4, blankPages: [3], points: [], source: '' }

// Cuts at 3 and 4 leave page 3 alone in its part, which doesn't count; cuts at 2 and 3 put it
// together with page 4, which does.
it.each([
  [[], 1],
  [[3, 4], 2],
  [[2, 3], 3],
])('counts the parts of cuts before %j without those that are blank', (cuts, count) => {
  expect(countParts(stack, new Set(cuts))).toBe(count)
})

it.each([
  [5, [4, 5]],
  [4, [3, 4]],
  [3, [3, 4]],
  [null, [3, 4]],
])('moves a cut only into a free gap: to %s', (to, cuts) => {
  expect(moveCut(new Set([3, 4]), 3, to)).toEqual(new Set(cuts))
})
