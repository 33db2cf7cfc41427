/*
 * Tests the store of the looks against a mocked profile API, with the real local storage and root
 * element of the test page. A change shows at once, is kept on the device and then sent; what
 * fails stays unsent and is laid over later answers until the server takes it. Most tests play
 * this through by choosing what update and fetch answer, then look at the looks and at what was
 * sent. Making a new Pinia over the same storage stands for opening the app again.
 */
import { APPEARANCE_DEFAULTS, type AppearancePrefs } from '@vandrel/shared'
import type { SavedAppearance } from '@vandrel/shared/wire/profile'
import type { SessionUser } from '@vandrel/shared/wire/session'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { profileApi } from '@/api/tables/profileApi'
import { noNetwork } from '@/testing/failures'
import { useAppearanceStore } from './appearance'
import { useAuthStore } from '../auth'
import { useToast } from '../toasts'

// Vitest moves this above the imports, so the store gets the mocks too.
vi.mock('@/api/tables/profileApi', () => ({ profileApi: { appearance: vi.fn(), updateAppearance: vi.fn() } }))

const get = vi.mocked(profileApi.appearance)
const put = vi.mocked(profileApi.updateAppearance)
const root = document.documentElement

const answer = (
  prefs: Partial<AppearancePrefs>,
  updatedAt: string | null = '2026-03-05T10:00:00Z',
): SavedAppearance => ({
  prefs: { ...APPEARANCE_DEFAULTS, ...prefs },
  updatedAt,
})
const signIn = (id: string) => {
  useAuthStore().user = { id, name: 'Anna', email: '', role: 'owner' } satisfies SessionUser
}

/** An answer that comes when the test says so. */
function pendingAnswer(mock: { mockReturnValueOnce: (value: Promise<SavedAppearance>) => unknown }) {
  // A promise runs its executor at once, so this is set before it is returned.
  let settle!: { resolve: (value: SavedAppearance) => void; reject: (error: Error) => void }
  mock.mockReturnValueOnce(new Promise((resolve, reject) => (settle = { resolve, reject })))
  return settle
}

beforeEach(() => {
  // Comes before any store is made: the store reads its saved looks while it is set up.
  localStorage.clear()
  // Also drops answers that an earlier test queued but never used.
  vi.resetAllMocks()
  setActivePinia(createPinia())
  signIn('anna')
})

it('shows, keeps and sends a change', async () => {
  const store = useAppearanceStore()
  store.init()
  put.mockResolvedValue(answer({ theme: 'dark' }))

  expect(await store.update({ theme: 'dark' })).toBe(true)
  expect(root.dataset.theme).toBe('dark')
  // Matched loosely, as the record also holds the unsent changes and whose they are.
  expect(JSON.parse(localStorage.getItem('zandro.appearance')!)).toMatchObject({ theme: 'dark' })
  expect(put).toHaveBeenCalledExactlyOnceWith({ theme: 'dark' })
})

it('keeps the accent on this device', async () => {
  const store = useAppearanceStore()
  expect(await store.update({ accent: 'rose' })).toBe(true)
  // Without the accent nothing is left of the change, so it counts as saved with no request.
  expect(put).not.toHaveBeenCalled()
  expect([root.dataset.accent, localStorage.getItem('zandro.accent')]).toEqual(['rose', 'rose'])

  // An unknown accent is ignored and the present one stays.
  store.applyRemote({ accent: 'neon' })
  expect(store.accent).toBe('rose')
  store.setAccent('sonne')
  // The default accent is told by absence: both the attribute and the stored entry go.
  expect([root.dataset.accent, localStorage.getItem('zandro.accent')]).toEqual([undefined, null])
})

it('keeps what failed until it was itself sent', async () => {
  const store = useAppearanceStore()
  put.mockRejectedValueOnce(noNetwork())
  expect(await store.update({ theme: 'dark' })).toBe(false)
  expect(useToast().toasts.at(-1)?.text).toBe('Konnte nicht speichern – gilt erst mal nur auf diesem Gerät.')

  put.mockResolvedValueOnce(answer({ textScale: 125 }))
  await store.update({ textScale: 125 })
  // The second answer knows nothing of the dark theme. It confirms only its own change, and the
  // theme, still unsent, is laid over it.
  expect(store.prefs).toMatchObject({ theme: 'dark', textScale: 125 })

  get.mockResolvedValue(answer({ textScale: 125 }))
  put.mockResolvedValueOnce(answer({ theme: 'dark', textScale: 125 }))
  await store.syncFromServer()
  // Only the theme goes out again, since the text size was confirmed by its own request.
  expect(put).toHaveBeenLastCalledWith({ theme: 'dark' })

  await store.syncFromServer()
  // One failed, one for the text size, one for the theme: the last sync finds nothing unsent and
  // only fetches.
  expect(put).toHaveBeenCalledTimes(3)
})

it('sends what failed also after the app was closed, but only for whoever chose it', async () => {
  put.mockRejectedValueOnce(noNetwork())
  await useAppearanceStore().update({ textScale: 125 })
  const openAgain = async (userId: string) => {
    // The new store has no memory but local storage, where the unsent change and its owner were
    // kept.
    setActivePinia(createPinia())
    signIn(userId)
    await useAppearanceStore().syncFromServer()
    return useAppearanceStore().prefs.textScale
  }

  get.mockResolvedValue(answer({ textScale: 100 }))
  put.mockResolvedValue(answer({ textScale: 125 }))
  expect(await openAgain('anna')).toBe(125)
  expect(put).toHaveBeenLastCalledWith({ textScale: 125 })

  put.mockRejectedValueOnce(noNetwork())
  await useAppearanceStore().update({ textScale: 150 })
  // The size of 150 was Anna's, so it is dropped and Ben sees the server's 100.
  expect(await openAgain('ben')).toBe(100)
  // Two requests failed and one succeeded, all of them for Anna; Ben's sync sends none.
  expect(put).toHaveBeenCalledTimes(3)
})

it('ignores answers that are older than the newest change', async () => {
  const store = useAppearanceStore()
  const first = pendingAnswer(put)
  const second = pendingAnswer(put)
  const updates = [store.update({ theme: 'dark' }), store.update({ theme: 'light' })]

  // The answers come in the wrong order. The later change is the newest, so its answer counts and
  // that of the first is only a confirmation.
  second.resolve(answer({ theme: 'light' }))
  await updates[1]
  first.resolve(answer({ theme: 'dark' }))
  await updates[0]
  expect(store.prefs.theme).toBe('light')

  const slow = pendingAnswer(get)
  const sync = store.syncFromServer()
  put.mockResolvedValueOnce(answer({ theme: 'dark' }))
  // Changed and confirmed while the fetch is under way: nothing is unsent by the time it answers,
  // yet its light theme is out of date and must not be shown.
  await store.update({ theme: 'dark' })
  slow.resolve(answer({ theme: 'light' }))
  await sync
  expect(store.prefs.theme).toBe('dark')
})

it('never sends the changes of one user as another', async () => {
  const store = useAppearanceStore()
  put.mockRejectedValueOnce(noNetwork())
  await store.update({ theme: 'dark' })

  signIn('ben')
  get.mockResolvedValue(answer({ theme: 'light' }))
  await store.syncFromServer()
  // The one call is Anna's failed attempt. Her change is cleared before Ben's sync looks for
  // anything to send.
  expect(put).toHaveBeenCalledOnce()
  expect(store.prefs.theme).toBe('light')
})

it.each([
  ['sends it when the server has none', null, 'dark'],
  ["takes the server's when there is one", '2026-03-05T10:00:00Z', 'light'],
])('takes over the theme of an older version and %s', async (_case, updatedAt, theme) => {
  const store = useAppearanceStore()
  store.adoptLegacyTheme('dark')
  expect(store.isDark).toBe(true)

  get.mockResolvedValue(answer({ theme: 'light' }, updatedAt))
  put.mockResolvedValue(answer({ theme: 'dark' }))
  await store.syncFromServer()
  expect(store.prefs.theme).toBe(theme)
  expect(put).toHaveBeenCalledTimes(updatedAt ? 0 : 1)
})

it('leaves the older theme alone when there is a newer record', () => {
  // Has to be stored before the store is made, which notes only once whether there was a record.
  localStorage.setItem('zandro.appearance', '{"theme":"light"}')
  const store = useAppearanceStore()
  store.adoptLegacyTheme('dark')
  expect(store.prefs.theme).toBe('light')
})

it('follows the device while it runs, with one listener however often it starts', () => {
  const listeners = new Set<() => void>()
  const addEventListener = vi.fn((_type: string, listener: () => void) => listeners.add(listener))
  const device = { matches: false, addEventListener, removeEventListener: vi.fn() }
  // Stubbed before the store is made, as it asks for its media queries during setup.
  vi.stubGlobal('matchMedia', () => device)
  const store = useAppearanceStore()
  store.init()
  store.init()
  // One for each of the three media queries; the second start adds none.
  expect(addEventListener).toHaveBeenCalledTimes(3)

  // All queries share this object, so dark, more contrast and reduced motion turn true together.
  device.matches = true
  listeners.forEach((listener) => listener())
  expect(root.dataset.theme).toBe('dark')

  // A theme chosen outright no longer follows the device, whatever the listeners report.
  store.applyRemote({ theme: 'light' })
  listeners.forEach((listener) => listener())
  expect(root.dataset.theme).toBe('light')
  vi.unstubAllGlobals()
})

it('keeps the looks and the unsent changes when something else than the server answers', async () => {
  const store = useAppearanceStore()
  // A page of text has no prefs record, so it counts as a failure even though the request itself
  // succeeded, and the change stays unsent.
  put.mockResolvedValueOnce('<html>Wartung</html>' as never)
  expect(await store.update({ theme: 'dark' })).toBe(false)
  get.mockResolvedValueOnce('<html>Wartung</html>' as never)
  // Stops at the unusable answer, before the unsent theme would be sent.
  await store.syncFromServer()
  expect(store.prefs.theme).toBe('dark')

  get.mockResolvedValueOnce(answer({}))
  put.mockResolvedValueOnce(answer({ theme: 'dark' }))
  await store.syncFromServer()
  // The first proper answer lets the sync go on, and the theme kept since the first failure goes
  // out.
  expect(put).toHaveBeenLastCalledWith({ theme: 'dark' })
})
