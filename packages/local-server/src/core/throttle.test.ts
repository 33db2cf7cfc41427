/*
 * Tests the throttle on a clock moved by hand, so that a minute passes at once.
 */
import { expect, it } from 'vitest'
import { createThrottle } from './throttle'

it('refuses the ninth wrong try until a minute has passed, and forgets them after a right one', () => {
  let now = 0
  const throttle = createThrottle(() => now)
  const fail = (times: number) => Array.from({ length: times }, () => throttle.begin('anna'))

  fail(8)
  expect(() => throttle.begin('anna')).toThrow('zu viele Versuche')
  expect(() => throttle.begin('ben')).not.toThrow()
  now += 60_000
  expect(() => throttle.begin('anna')).not.toThrow()

  // With the try just above these make eight, so without `succeeded` the next one would throw.
  fail(7)
  throttle.succeeded('anna')
  fail(7)
  expect(() => throttle.begin('anna')).not.toThrow()
})
