/*
 * Runs the storage functions against the browser's `localStorage` and against stubbed shell
 * preferences, and pins down that failures come back as `null` or `false` instead of a rejection.
 * The module picks its backend once, while loading, so each test imports it after a reset.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

beforeEach(() => {
  vi.resetModules()
  localStorage.clear()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('keeps texts unchanged and reads values back', async () => {
  const storage = await import('./storage')
  await storage.setStoredText('zandro.token', ' a.b.c ')
  await storage.setStoredJson('zandro.settings', { serverUrl: '' })

  expect(localStorage.getItem('zandro.token')).toBe(' a.b.c ')
  expect(await storage.getStoredJson('zandro.settings')).toEqual({ serverUrl: '' })

  await storage.removeStored('zandro.token')
  expect(await storage.getStoredText('zandro.token')).toBeNull()
})

it('reads a damaged value like a missing one', async () => {
  const storage = await import('./storage')
  // Parsing this cut-off JSON throws, which the reader turns into `null`.
  localStorage.setItem('zandro.session', '{"user":')
  expect(await storage.getStoredJson('zandro.session')).toBeNull()
})

it('reads nothing from blocked storage and never fails', async () => {
  const storage = await import('./storage')
  // The browser backend looks up `localStorage` at each call, so a stub set after the import still
  // takes effect. The access throws inside an async function, and the wrappers catch the
  // rejection.
  vi.stubGlobal('localStorage', undefined)

  expect(await storage.setStoredText('zandro.token', 'abc')).toBe(false)
  expect(await storage.getStoredText('zandro.token')).toBeNull()
  expect(await storage.getStoredJson('zandro.session')).toBeNull()
  await storage.removeStored('zandro.token')
  await storage.removeStoredBelow('zandro.')
})

it('tells that a full storage has kept nothing, and leaves the former value', async () => {
  const storage = await import('./storage')
  expect(await storage.setStoredText('zandro.draft', 'first')).toBe(true)
  // Only writing fails, so the read below can still show the former value.
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })

  expect(await storage.setStoredText('zandro.draft', 'second')).toBe(false)
  expect(await storage.getStoredText('zandro.draft')).toBe('first')
})

it("uses the phone shell's preferences inside the shell", async () => {
  const kept = new Map<string, string>([
    ['zandro.cache.today', '1'],
    ['zandro.token', 'abc'],
  ])
  // Has to come before the import, or the module would settle on `localStorage`.
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true })
  vi.doMock('@capacitor/preferences', () => ({
    Preferences: {
      get: async ({ key }: { key: string }) => ({ value: kept.get(key) ?? null }),
      remove: async ({ key }: { key: string }) => void kept.delete(key),
      keys: async () => ({ keys: [...kept.keys()] }),
    },
  }))
  const storage = await import('./storage')

  expect(await storage.getStoredText('zandro.token')).toBe('abc')
  await storage.removeStoredBelow('zandro.cache.')
  // The token lies outside the prefix and must survive.
  expect([...kept.keys()]).toEqual(['zandro.token'])
})
