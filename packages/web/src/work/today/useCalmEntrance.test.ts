/*
 * Checks when the screen may show: with its own data and all blocks there, or once the longest
 * wait is over. The first two tests move a fake clock; the last needs real timers, because it
 * blocks the thread.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref, watch } from 'vue'
import { useCalmEntrance } from './useCalmEntrance'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('waits for the blocks for a moment only, however often one of them loads anew', async () => {
  const areBlocksReady = ref(false)
  const another = ref(0)
  const mayShow = useCalmEntrance(
    () => true,
    () => another.value >= 0 && areBlocksReady.value,
  )
  // Each change of the counter runs the effect again. After 200 of the 250 ms the screen still
  // waits; 50 more end it, so no change began the wait anew.
  for (const pause of [100, 100]) {
    vi.advanceTimersByTime(pause)
    another.value++
    await nextTick()
    expect(mayShow.value).toBe(false)
  }
  vi.advanceTimersByTime(50)
  expect(mayShow.value).toBe(true)
})

test('shows as soon as all blocks are there, but never before the screen has its own data', async () => {
  const [isReady, areBlocksReady] = [ref(false), ref(true)]
  const mayShow = useCalmEntrance(
    () => isReady.value,
    () => areBlocksReady.value,
  )
  vi.advanceTimersByTime(1000)
  expect(mayShow.value).toBe(false)
  isReady.value = true
  await nextTick()
  expect(mayShow.value).toBe(true)
})

test('reads the answers that are there before it shows, however busy the phone was', async () => {
  vi.useRealTimers()
  const areBlocksReady = ref(false)
  const mayShow = useCalmEntrance(
    () => true,
    () => areBlocksReady.value,
  )
  const wereReady = new Promise((tell) => watch(mayShow, () => tell(areBlocksReady.value)))
  setTimeout(() => setTimeout(() => (areBlocksReady.value = true))) // an answer is read in several steps
  const busyUntil = performance.now() + 300
  // Blocks for longer than the whole wait of 250 ms. Only one slice is due afterwards, so the
  // nested timeouts get their turn before the last slice.
  while (performance.now() < busyUntil);
  expect(await wereReady).toBe(true)
})
