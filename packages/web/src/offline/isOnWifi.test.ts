/*
 * Stubs `navigator` with one connection per row and checks the browser's answer; the last row
 * shows that saving data outweighs Wi-Fi.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { isOnWifi } from './isOnWifi'

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['nothing known', undefined, true],
  ['no type', {}, true],
  ['Wi-Fi', { type: 'wifi' }, true],
  ['a mobile network', { type: 'cellular' }, false],
  ['Wi-Fi of somebody who saves data', { type: 'wifi', saveData: true }, false],
])('judges a connection with %s', async (_case, connection, expected) => {
  vi.stubGlobal('navigator', { connection })
  expect(await isOnWifi()).toBe(expected)
})
