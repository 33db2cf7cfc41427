/*
 * Checks that a captured file goes to one upload at a time, within a window and between windows.
 * Two claims objects that share one set of fake locks stand for two windows, since their own sets
 * and maps are separate.
 */
import { expect, it, vi } from 'vitest'
import { createCaptureClaims } from './captureClaims'
import { fakeLocks } from '@/testing/fakeLocks'

it.each([
  ['with the locks of the browser', fakeLocks()],
  ['without them', undefined],
])('gives a file to one upload at a time in a window, %s', async (_case, locks) => {
  const claims = createCaptureClaims(locks)
  expect([await claims.claim('a'), await claims.claim('a'), await claims.claim('b')]).toEqual([
    true,
    false,
    true,
  ])
  claims.release('a')
  expect(await claims.claim('a')).toBe(true)
})

it('keeps other windows away from files that are being sent or reserved here', async () => {
  const locks = fakeLocks()
  const [one, other] = [createCaptureClaims(locks), createCaptureClaims(locks)]
  await one.reserve('a')
  expect(await other.claim('a')).toBe(false)
  expect(await one.claim('a')).toBe(true) // the window that reserved it sends it itself
  // The upload claimed above is still in flight, so the lock is kept until release.
  one.unreserve('a')
  expect(await other.claim('a')).toBe(false)
  one.release('a')
  expect(await other.claim('a')).toBe(true)
})

it('tells once when another window has let go of a file', async () => {
  const locks = fakeLocks()
  const [one, other] = [createCaptureClaims(locks), createCaptureClaims(locks)]
  await Promise.all([one.claim('a'), one.claim('b')])
  const [freed, neverFreed] = [vi.fn(), vi.fn()]
  other.onceFree('a', freed)
  // The second call is ignored, because the file is already awaited.
  other.onceFree('a', freed)
  one.release('a')
  await vi.waitFor(() => expect(freed).toHaveBeenCalledTimes(1))

  other.onceFree('b', neverFreed)
  other.stopWaiting()
  one.release('b')
  // One turn of the event loop gives a callback the chance to run, had the wait not been aborted.
  await new Promise((done) => setTimeout(done))
  expect(neverFreed).not.toHaveBeenCalled()
})
