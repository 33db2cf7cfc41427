/*
 * Checks mixing, resampling and the test for silence on made-up samples.
 */
import { expect, it } from 'vitest'
import { isSilent, mixToMono, resampleTo16k } from './samples'

const samples = (...values: number[]) => Float32Array.from(values)

it('mixes channels up to the end of the shortest', () => {
  expect(mixToMono([samples(1, 0, 1), samples(0, 0.5)])).toEqual(samples(0.5, 0.25))
})

// From 48 kHz every third sample is taken; from 8 kHz values in between are interpolated and the
// last one is held.
it.each([
  [48_000, [0, 1, 2, 3, 4, 5, 6], [0, 3]],
  [8_000, [0, 1], [0, 0.5, 1, 1]],
  [48_000, [7], [7]],
])('resamples from %i Hz', (rate, given, wanted) => {
  expect(resampleTo16k(samples(...given), rate)).toEqual(samples(...wanted))
})

it('hears one short word in a long silence', () => {
  const recording = new Float32Array(160_000).fill(0.002)
  expect(isSilent(recording)).toBe(true)
  // Fills exactly one window of 1600 samples.
  expect(isSilent(recording.fill(0.01, 3200, 4800))).toBe(false)
})
