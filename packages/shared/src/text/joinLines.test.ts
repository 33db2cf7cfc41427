/*
 * A Windows line break becomes one blank, not two.
 */
import { expect, it } from 'vitest'
import { joinLines } from './joinLines'

it('gives every text one line and leaves out the empty ones', () => {
  expect(joinLines(['a\r\nb', '', ' \n ', ' c '])).toBe('a b\nc')
})
