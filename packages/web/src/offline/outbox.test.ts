/*
 * Checks when an outbox is sent and that two senders never overlap. Session changes and window
 * events stand for the occasions, a stubbed `navigator` for the different lock support, and fake
 * timers for the hours in which a failing server is left alone. The session is shared module
 * state, so the second test relies on nobody having signed in before it.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { fakeLocks } from '@/testing/fakeLocks'
import { keepSending, onFlushOccasion, withDeviceLock } from './outbox'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it.each([
  ['with locks', fakeLocks()],
  ['without locks', undefined],
  ['with refused locks', { request: () => Promise.reject(new DOMException('', 'SecurityError')) }],
])('sends an outbox once, %s', async (_case, locks) => {
  vi.stubGlobal('navigator', { locks })
  let outbox = ['note']
  // Reads, waits, then empties: if both runs overlapped, each would read `['note']` and the note
  // would go out twice.
  async function flush() {
    const sent = outbox
    await flushPromises()
    outbox = []
    return sent
  }
  const sent = await Promise.all([withDeviceLock('notes', flush), withDeviceLock('notes', flush)])
  expect(sent.flat()).toEqual(['note'])
})

it('flushes at a sign-in and when the network returns, but not signed out, offline or released', async () => {
  const flush = vi.fn()
  const release = onFlushOccasion(flush)
  // Each number is the total of calls so far, not the calls of that step. The last step subscribes
  // anew while signed in and online, so it flushes without any event.
  const steps: [() => unknown, number][] = [
    [() => {}, 0],
    [() => setSessionOwner({ userId: 'anna', tenantId: 'firm' }), 1],
    [() => dispatchEvent(new Event('offline')), 1],
    [() => dispatchEvent(new Event('online')), 2],
    [release, 2],
    [() => setSessionOwner({ userId: 'ben', tenantId: 'firm' }), 2],
    [() => onFlushOccasion(flush), 3],
  ]
  for (const [step, flushes] of steps) {
    step()
    await flushPromises()
    expect(flush).toHaveBeenCalledTimes(flushes)
  }
})

it('leaves a failing server ever longer in peace, and tries at once when the network returns', async () => {
  vi.useFakeTimers()
  setSessionOwner({ userId: 'anna', tenantId: 'firm' })
  let attempts = 0
  const flush = vi.fn(async () => false)
  const stop = keepSending(flush)
  // One pass at the start and one after each of three waits; `false` means no failure, so no pause
  // builds up.
  await vi.advanceTimersByTimeAsync(3 * 15_000)
  expect(flush).toHaveBeenCalledTimes(4) // what comes in later gets through without a sign from anybody

  // Now each try reports a failure, and the pauses grow to 2, 4, 8, 16 and 32 minutes. That puts
  // tries near minutes 0, 2, 6, 14 and 30, though the app comes to the front every minute.
  flush.mockImplementation(async () => ++attempts > 0)
  for (let minute = 0; minute < 60; minute++) {
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(60_000)
  }
  expect(attempts).toBeLessThan(8)
  const tried = attempts
  dispatchEvent(new Event('offline'))
  // The return of the network sets `pausedUntil` to 0 before the pass runs, so the rest of the
  // pause is skipped.
  dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(0)
  expect(attempts).toBe(tried + 1)
  stop()
  await vi.advanceTimersByTimeAsync(24 * 60 * 60_000)
  expect(attempts).toBe(tried + 1)
})
