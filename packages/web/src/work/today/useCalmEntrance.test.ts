import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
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
