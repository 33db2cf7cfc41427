/*
 * Checks how the shell store bundles, repeats and drops the requests for its counts, with fake
 * timers to step through the 1.5 s between batches. A forced refresh resolves only after its batch
 * has run, so the tests keep the promise, advance the clock and await it afterwards. A reset is
 * the exception, as it releases the waiting calls itself.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { holdNextAnswer } from '@/testing/sessions'
import { useShellStore } from './shell'

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const countAnswers = (answer: unknown) => vi.spyOn(api.tasks, 'count').mockResolvedValue(answer as never)

it('asks once for forced calls that come together, and again 1.5 s later at the earliest', async () => {
  const count = countAnswers({ open: -3 })
  const shell = useShellStore()

  const together = Promise.all([shell.refresh(true), shell.refresh({ tasks: true }), shell.refresh(true)])
  // No batch has run before, so the wait is 0 ms and the timer fires without any time passing.
  await vi.advanceTimersByTimeAsync(0)
  await together
  expect(count).toHaveBeenCalledTimes(1)
  // The count of -3 is raised to 0, and the missing needsReview gives null.
  expect([shell.openTasks, shell.needsReview]).toEqual([0, null])

  // The gap between batches is measured with performance.now, so a wall clock set back by an hour
  // still leaves a wait of 1,500 ms.
  vi.setSystemTime(Date.now() - 60 * 60_000) // puts nothing off
  void shell.refresh(true)
  await vi.advanceTimersByTimeAsync(1_499)
  expect(count).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(count).toHaveBeenCalledTimes(2)
})

it('asks again for a change that comes while a slow answer is under way', async () => {
  let answer!: (count: { open: number }) => void
  const slow = new Promise<{ open: number }>((resolve) => (answer = resolve))
  vi.spyOn(api.tasks, 'count').mockReturnValueOnce(slow).mockResolvedValue({ open: 27 })
  const shell = useShellStore()
  void shell.refresh(true)
  await vi.advanceTimersByTimeAsync(0)

  const afterChange = shell.refresh(true)
  // The second batch starts after 1.5 s, but first waits for the slow request, which began before
  // the change. Only when 26 has arrived does it ask again and get 27.
  await vi.advanceTimersByTimeAsync(2_000)
  answer({ open: 26 })
  await afterChange
  expect(shell.openTasks).toBe(27)
})

it('falls back to the today page for good when the server has no count', async () => {
  const count = vi.spyOn(api.tasks, 'count').mockRejectedValue(new ApiError(404, 'http_404', 'Fehlt.'))
  const today = vi.spyOn(api.today, 'get').mockResolvedValue({ stats: { needsYou: 4 } } as never)
  const shell = useShellStore()

  // The 404 of the first round turns the count endpoint off, so the second round goes straight to
  // the today page: one count, two page requests.
  for (let round = 0; round < 2; round++) {
    const done = shell.refresh(true)
    await vi.advanceTimersByTimeAsync(2_000)
    await done
  }
  expect(count).toHaveBeenCalledTimes(1)
  expect(today).toHaveBeenCalledTimes(2)
  expect(shell.openTasks).toBe(4)
})

it('asks for the next user while the answer for the former one is still out', async () => {
  const late = holdNextAnswer()
  const count = vi.spyOn(api.tasks, 'count')
  const shell = useShellStore()
  void shell.refresh(true)
  await vi.advanceTimersByTimeAsync(0)

  shell.setOpenTasks(5)
  // The change of session resets the store, which also forgets the pending request; otherwise the
  // next user's batch would wait for it.
  beginNextSession()
  expect(shell.openTasks).toBe(0)
  count.mockResolvedValue({ open: 2 })
  void shell.refresh(true)
  await vi.advanceTimersByTimeAsync(2_000)
  late.answer({ open: 9 })
  await vi.advanceTimersByTimeAsync(0)
  expect(count).toHaveBeenCalledTimes(2)
  expect(shell.openTasks).toBe(2)
})

it('lets nobody wait after a reset', async () => {
  const count = countAnswers({ open: 2 })
  const shell = useShellStore()
  const waiting = shell.refresh(true)
  // This clears the timer before it fires and resolves the waiting call, which would otherwise
  // hang because the clock isn't advanced before the await.
  shell.reset()
  await waiting
  await vi.advanceTimersByTimeAsync(5_000)
  expect(count).not.toHaveBeenCalled()
})
