/*
 * Sets the app's switch, the stored choice and the browser's permission against each other, with a
 * faked `navigator` whose device answers at once. `geoPolicy` is one object shared by all tests
 * here, so it is reset before each, with the storage.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { CAPTURE_GEO_KEY, captureLocation, currentPosition, geoPolicy } from './position'

const ask = vi.fn((found: PositionCallback) =>
  found({ coords: { latitude: 51.2, longitude: 6.8, accuracy: 30 } } as GeolocationPosition),
)
const permission = vi.fn(async () => ({ state: 'granted' }))

beforeEach(() => {
  localStorage.clear()
  geoPolicy.allowed = true
  ask.mockClear()
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition: ask }, permissions: { query: permission } })
})
afterEach(() => vi.unstubAllGlobals())

// The stored choice comes first; the permission counts only when nothing is stored, and then only
// `granted` will do.
it.each([
  ['the user has agreed', '1', 'denied', true],
  ['the user has refused, whatever the browser allows', '0', 'granted', false],
  ['nobody was asked, but the browser allows it', null, 'granted', true],
  ['nobody was asked, and the browser would ask', null, 'prompt', false],
])('gives captures their place when %s', async (_case, stored, state, expected) => {
  if (stored) localStorage.setItem(CAPTURE_GEO_KEY, stored)
  permission.mockResolvedValue({ state })
  expect(await captureLocation()).toEqual(expected ? { lat: 51.2, lng: 6.8, accuracy: 30 } : null)
})

it('never asks the device while the user has switched positions off', async () => {
  localStorage.setItem(CAPTURE_GEO_KEY, '1')
  geoPolicy.allowed = false
  expect([await captureLocation(), await currentPosition()]).toEqual([null, null])
  expect(ask).not.toHaveBeenCalled()
})

it('gives up on a device that does not answer', async () => {
  vi.useFakeTimers()
  ask.mockImplementationOnce(() => undefined)
  const position = currentPosition(1000)
  // Our own timer ends the wait after 1000 ms plus the 500 ms of `GRACE_MS`.
  await vi.advanceTimersByTimeAsync(1500)
  expect(await position).toBeNull()
  vi.useRealTimers()
})
