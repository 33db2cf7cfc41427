/*
 * Checks that loaded data is looked at again once the network returns, with a faked clock and a
 * stubbed fetch.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { onOvertaken } from './changes'
import { lookOnReturn } from './lookOnReturn'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('looks again when the network is back, and once more when the line carried nothing yet', async () => {
  vi.useFakeTimers()
  const look = vi.fn()
  const fetching = vi.fn(() => Promise.resolve(Response.json({})))
  vi.stubGlobal('fetch', fetching)
  const scope = effectScope()
  scope.run(() => [lookOnReturn(), onOvertaken(look)])
  const comeBack = async () => {
    // Cleared so that each return is counted by itself.
    look.mockClear()
    window.dispatchEvent(new Event('offline'))
    window.dispatchEvent(new Event('online'))
    await vi.advanceTimersByTimeAsync(60_000)
    return look.mock.calls.length
  }

  expect(await comeBack()).toBe(1)
  fetching.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  fetching.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  // The first look comes at once; the second follows because the health request failed, and waits
  // for an answer.
  expect(await comeBack()).toBe(2)
  scope.stop()
})
