/*
 * Checks that each bar takes its stretch's loudest level, held between 0.08 and 1.
 */
import { expect, it } from 'vitest'
import { resampleLevels } from './voiceMessages'

it.each([
  [
    [0.1, 0.5, 0, 0.01, 2, 0.3],
    [0.5, 0.08, 1],
  ],
  [
    [0.2, 0.9],
    [0.2, 0.2, 0.9],
  ],
  [[], [0.12, 0.12, 0.12]],
])('draws %j as %j', (levels, bars) => expect(resampleLevels(levels, 3)).toEqual(bars))
