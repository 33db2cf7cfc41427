/*
 * Checks that blanks part a text only where each piece passes for a batch, and that empty parts
 * vanish.
 */
import { expect, it } from 'vitest'
import { separateBatches } from './separateBatches'

it.each([
  ['X7K22A, GL4471', 'X7K22A, GL4471'],
  [' X7K22A; GL4471;', 'X7K22A, GL4471'],
  ['X7K22A  GL4471', 'X7K22A, GL4471'],
  ['GL 4471, X7K 22A', 'GL 4471, X7K 22A'],
  ['ab', 'ab'],
  [' ', ''],
])('reads the batches of “%s”', (typed, batches) => expect(separateBatches(typed)).toBe(batches))
