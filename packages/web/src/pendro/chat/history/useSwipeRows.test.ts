/*
 * Plays finger and mouse paths through the swipe composable and checks where the row comes to rest
 * and which clicks are swallowed.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { useSwipeRows } from './useSwipeRows'

/**
 * Fake timers let a test step past the click guard, and stopping the scope runs the composable's
 * own cleanup.
 */
function rows() {
  vi.useFakeTimers()
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    vi.useRealTimers()
  })
  const swipe = scope.run(() => useSwipeRows({ canStart: (id) => id !== 'renaming', onSwipeStart() {} }))!
  function drag(id: string, path: number[][], pointerType = 'touch') {
    const at = ([clientX, clientY]: number[]) => ({ pointerType, clientX, clientY }) as PointerEvent
    swipe.onDown(at([0, 0]), id)
    for (const point of path) swipe.onMove(at(point))
    swipe.onUp()
  }
  return { swipe, drag }
}

// Paths start at 0, 0. In the scroll case the first point lies 20 px down and 2 across, so the
// touch is given up and the later 90 px sideways count for nothing.
it.each([
  ['60 px to the left', 'a', [[-60, 0]], 'touch', -132],
  ['50 px to the left', 'a', [[-50, 0]], 'touch', 0],
  [
    'a scroll that drifts sideways later',
    'a',
    [
      [-2, 20],
      [-90, 30],
    ],
    'touch',
    0,
  ],
  ['a mouse', 'a', [[-60, 0]], 'mouse', 0],
  ['a row that is being renamed', 'renaming', [[-60, 0]], 'touch', 0],
])('moves a row by %s', (_case, id, path, pointerType, offset) => {
  const { swipe, drag } = rows()
  drag(id, path, pointerType)
  expect(swipe.offsetOf(id)).toBe(offset)
})

it('takes a tap on an open row, or right after a swipe, for no wish to open the conversation', () => {
  const { swipe, drag } = rows()
  const isTapSwallowed = () => swipe.swallowClick(new Event('click'), 'a')

  // 20 px do not open the row but still count as a swipe, so the guard swallows the tap.
  drag('a', [[-20, 0]])
  expect(isTapSwallowed()).toBe(true)

  drag('a', [[-60, 0]])
  vi.advanceTimersByTime(400)
  expect([isTapSwallowed(), swipe.swipedId.value, isTapSwallowed()]).toEqual([true, null, false])
})
