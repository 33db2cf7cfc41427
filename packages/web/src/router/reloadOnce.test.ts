/*
 * Checks when reloadOnce loads a page and when it holds back, with a Map as the tab's storage and
 * a mock that records the loads.
 */
import { expect, it, vi } from 'vitest'
import { reloadOnce } from './reloadOnce'

const goneScreen = new TypeError('Failed to fetch dynamically imported module: /assets/HeuteView.js')
const goneStyles = new Error('Unable to preload CSS for /assets/HeuteView.css')
const makeTab = (stored = new Map<string, string>()) => ({
  storage: {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  },
  load: vi.fn(),
})

it('loads a screen of a new version once for a target, whichever of its files is gone', () => {
  const tab = makeTab()
  reloadOnce(goneScreen, '/heute', tab)
  // The path stored by the first call stops this one, although the error is a different one.
  reloadOnce(goneStyles, '/heute', tab)
  reloadOnce(goneStyles, '/ablage', tab)
  expect(tab.load.mock.calls).toEqual([['/heute'], ['/ablage']])
})

it('leaves other errors, and a tab that remembers nothing, alone', () => {
  const tab = makeTab()
  reloadOnce(new Error('boom'), '/heute', tab)
  const blocked = {
    ...makeTab(),
    // Throws as soon as the property is read, so reloadOnce has to read it inside its `try`.
    get storage(): Storage {
      throw new DOMException('denied', 'SecurityError')
    },
  }
  reloadOnce(goneScreen, '/heute', blocked)
  expect(tab.load).not.toHaveBeenCalled()
  expect(blocked.load).not.toHaveBeenCalled()
})
