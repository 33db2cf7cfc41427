/*
 * Checks which colours may serve as an accent and which text colour goes on them; refusals are
 * matched by a fragment of the German message, so rewording one can break a case.
 */
import { expect, it } from 'vitest'
import { accentError, onAccentOf } from './accentCheck'

// #767676 reaches about 4.54 to 1 against white and #777777 about 4.48, so the two sit on either
// side of the 4.5 limit.
it.each([
  ['#FFD23F', null],
  ['#2b4c9b', null],
  ['#FF8800', 'Orange'],
  ['#00AA00', 'Grün'],
  ['#767676', null],
  ['#777777', 'schlecht lesbar'],
  ['#FF0000', 'schlecht lesbar'],
  ['#FFF', '#RRGGBB'],
  ['2B4C9B', '#RRGGBB'],
])('judges %s as an accent', (color, reason) => {
  if (reason) expect(accentError(color)).toContain(reason)
  else expect(accentError(color)).toBeNull()
})

it('draws dark on light accents and white on dark ones', () => {
  expect(['#FFD23F', '#2B4C9B'].map(onAccentOf)).toEqual(['#16181D', '#FFFFFF'])
})
