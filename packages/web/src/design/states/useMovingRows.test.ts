/*
 * Takes a list of keys through an addition at the end, a removal and an insertion, on a faked
 * clock.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useMovingRows } from './useMovingRows'

afterEach(() => void vi.useRealTimers())

it('lets nobody press what takes the place of another row, until it can be read', async () => {
  vi.useFakeTimers()
  const rows = ref(['call', 'leave', 'bill'])
  const scope = effectScope()
  const isMoving = scope.run(() => useMovingRows(() => rows.value))!
  async function show(next: string[]) {
    rows.value = next
    await nextTick()
    return isMoving.value
  }
  expect(await show(['call', 'leave', 'bill', 'last'])).toBe(false)
  // Without `leave`, `bill` moves up from index 2 to 1; then `new` pushes `call` from 0 to 1.
  // Either shift sets the flag for 1000 ms.
  for (const moved of [
    ['call', 'bill', 'last'],
    ['new', 'call', 'bill', 'last'],
  ]) {
    expect(await show(moved)).toBe(true)
    vi.advanceTimersByTime(1000)
    expect(isMoving.value).toBe(false)
  }
  scope.stop()
})
