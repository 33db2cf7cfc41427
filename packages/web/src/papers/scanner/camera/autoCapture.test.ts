/*
 * Feeds the detector made-up frames, one push at a time, and checks its answers and its progress.
 * A thumb is a single pixel, so one number sets how far two views differ.
 */
import { expect, it } from 'vitest'
import { FULL_FRAME_QUAD, mapQuad } from '../image/quad'
import { autoCaptureDetector, type WatchedFrame } from './autoCapture'

function frame({
  level = 100,
  shift = 0,
  ...rest
}: Partial<WatchedFrame> & { level?: number; shift?: number } = {}) {
  // `level` is the brightness of that pixel; values in `rest` win, so `quad: null` removes the
  // sheet whatever the shift.
  const thumb = { data: Uint8ClampedArray.of(level), width: 1, height: 1 }
  return { thumb, quad: mapQuad(FULL_FRAME_QUAD, ({ x, y }) => ({ x: x + shift, y })), hints: [], ...rest }
}

function afterStillFrames(count: number) {
  const detector = autoCaptureDetector()
  const answers = Array.from({ length: count }, () => detector.push(frame()))
  return { detector, answers }
}

it('shoots at the seventh still frame, and then not again', () => {
  const { answers } = afterStillFrames(20)
  // The first frame has none before it to be compared with; the six after it fill the progress, 6
  // / 6 at the seventh.
  expect(answers).toEqual([
    'searching',
    ...Array(5).fill('holding'),
    'capture',
    ...Array(13).fill('cooldown'),
  ])
})

// Still frames have level 100: a difference of 17 is the same view, 18 a new one.
it.each([
  ['a slight change', frame({ level: 117 }), 'cooldown'],
  ['another view', frame({ level: 118 }), 'searching'],
  ['the sheet gone', frame({ quad: null }), 'searching'],
])('answers %s after a shot by hand', (_case, next, answer) => {
  const { detector } = afterStillFrames(2)
  detector.captured()
  expect(detector.push(next)).toBe(answer)
})

// A tolerated frame makes 4 into 5, a jolt starts again at 1, and an unusable picture at 0.
it.each([
  ['a slight tremble', frame({ level: 104, shift: 0.01 }), 5],
  ['glare', frame({ hints: ['glare'] }), 5],
  ['a jolt of the phone', frame({ level: 105 }), 1],
  ['a jump of the sheet', frame({ shift: 0.03 }), 1],
  ['darkness', frame({ hints: ['dark'] }), 0],
  ['blur', frame({ hints: ['blurry'] }), 0],
])('counts on from four steady frames after %s', (_case, next, count) => {
  const { detector } = afterStillFrames(5)
  detector.push(next)
  expect(detector.progress).toBe(count / 6)
})
