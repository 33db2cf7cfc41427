/*
 * Runs the store of the spaces on stubbed or held-back API answers, with the real auth store
 * beneath it, and checks what a load, a switch and the end of a session leave behind. A session is
 * set before each test, because the store keeps its list for one session and empties it when that
 * ends. A start without network is played by emptying the store and letting the next request fail,
 * so that only the list kept on the device is left.
 */
import type { AuthSession } from '@vandrel/shared/wire/session'
import type { SpaceEntry } from '@vandrel/shared/wire/spaces'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { noteNews } from '@/api/changes'
import { spacesApi } from '@/api/tables/spacesApi'
import { clearOfflineStock } from '@/offline/stock'
import { holdNextAnswer } from '@/testing/sessions'
import { noNetwork } from '@/testing/failures'
import { confirmWaiting } from '@/settings/personal/account/confirmWaiting'
import { addBeforeLogout, useAuthStore } from '../auth'
import { cancelConfirm, confirmState, handInWaiting } from '../confirm'
import { useOfflineStore } from '../offline'
import { spaceLabel, useSpacesStore } from './spaces'

vi.mock('@/offline/stock', () => ({ clearOfflineStock: vi.fn() }))

/**
 * Current space and home company at once: for such a list `load` saves nothing on the device,
 * which it does only in the private space or in a company that is not the home one.
 */
const firm: SpaceEntry = { tenantId: 'firm', kind: 'company', name: 'Muster GmbH', current: true, home: true }
const home: SpaceEntry = { tenantId: 'home', kind: 'personal', name: 'x', current: false, home: false }

/**
 * The token names the tenant, so a test can read from it which session held at a given moment.
 */
const sessionIn = (tenantId: string, userId = 'anna'): AuthSession => ({
  token: `in ${tenantId}`,
  user: { id: userId, name: 'Anna', email: '', role: 'owner' },
  tenant: { id: tenantId, name: tenantId, slug: '' },
})

beforeEach(async () => {
  localStorage.clear()
  vi.restoreAllMocks()
  setActivePinia(createPinia())
  await useAuthStore().setSession(sessionIn('firm'))
  vi.spyOn(spacesApi, 'list').mockResolvedValue({
    items: [firm],
    currentTenantId: 'firm',
    hasPersonal: false,
  })
  vi.spyOn(location, 'assign').mockImplementation(() => {})
  vi.spyOn(location, 'reload').mockImplementation(() => {})
})

it('loads once, again when told to, and when the network is back', async () => {
  const spaces = useSpacesStore()
  // The second call gets the promise of the first, which still runs, and the third returns at once
  // because `loaded` is true: one request for three calls.
  await Promise.all([spaces.load(), spaces.load()])
  await spaces.load()
  expect(spacesApi.list).toHaveBeenCalledOnce()
  expect(spaces).toMatchObject({
    loaded: true,
    loading: false,
    inPersonal: false,
    current: firm,
    homeCompany: firm,
  })

  vi.mocked(spacesApi.list).mockRejectedValueOnce(noNetwork())
  await spaces.load({ force: true })
  expect(spaces.error).toContain('Keine Verbindung')
  // The store reloads on this signal only while `error` is set. The single rejection is used up,
  // so the request gets the usual list; nobody hands out the promise of that reload, hence
  // `waitFor`.
  noteNews()
  await vi.waitFor(() => expect(spaces.error).toBeNull())
})

it('goes over to the private space, and leaves nothing of the firm on the device', async () => {
  vi.spyOn(spacesApi, 'createPersonal').mockResolvedValue({ space: home })
  vi.spyOn(spacesApi, 'switchTo').mockResolvedValue({
    ...sessionIn('home'),
    space: { ...home, current: true },
  })
  localStorage.setItem('zandro.cache.team', '{}')
  localStorage.setItem('zandro.offline-index.v1', '[]')
  const spaces = useSpacesStore()
  await spaces.load()

  const savedAs: (string | null)[] = []
  // Notes the token at the moment the hook runs: `in firm` shows that work is saved before the
  // session is exchanged.
  const save = () => savedAs.push(useAuthStore().token)
  const notOnlySwitching = vi.fn()
  onTestFinished(addBeforeLogout(save, { alsoBeforeSwitch: true }))
  onTestFinished(addBeforeLogout(notOnlySwitching))

  await spaces.openPersonal({ path: '/heute' })
  expect(savedAs).toEqual(['in firm'])
  expect(notOnlySwitching).not.toHaveBeenCalled()
  expect(useAuthStore().token).toBe('in home')
  // The new session empties the list through `reset`, so `switchTo` holds the entries aside and
  // marks them afresh afterwards.
  expect(spaces.items.map(({ tenantId, current }) => [tenantId, current])).toEqual([
    ['firm', false],
    ['home', true],
  ])
  expect(localStorage.getItem('zandro.cache.team')).toBeNull()
  expect(localStorage.getItem('zandro.offline-index.v1')).toBeNull()
  expect(clearOfflineStock).toHaveBeenCalled()
  expect(location.assign).toHaveBeenCalledExactlyOnceWith('/heute')
  // A plain event has no `persisted`, which the listener set by `leaveFor` wants to be true before
  // it reloads.
  dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true })) // the back button brings the page back
  expect(location.reload).toHaveBeenCalledOnce()

  // The private space is listed by now, so none is created, and `reload: false` skips `leaveFor`:
  // the count stays at one.
  await spaces.openPersonal({ reload: false })
  expect(location.assign).toHaveBeenCalledOnce()
})

it('changes nothing when the way over fails or comes too late', async () => {
  const spaces = useSpacesStore()
  await spaces.load()
  vi.spyOn(spacesApi, 'switchTo').mockRejectedValueOnce(new Error('Kein Zugriff'))
  await expect(spaces.switchTo('other')).rejects.toThrow('Kein Zugriff')
  expect(spaces).toMatchObject({ switching: null, current: firm })

  const lateSwitch = holdNextAnswer()
  const switching = spaces.switchTo('home')
  // The logout must come after the request has gone out. Any earlier, the check that `switchTo`
  // makes before its request would end the switch, and the late answer would never be tried.
  await lateSwitch.asked
  await useAuthStore().logout()
  lateSwitch.answer({ ...sessionIn('home'), space: home })
  await expect(switching).rejects.toMatchObject({ isAborted: true })
  expect(useAuthStore().isAuthenticated).toBe(false)

  await useAuthStore().setSession(sessionIn('firm'))
  const lateSpace = holdNextAnswer()
  const opening = spaces.openPersonal()
  await lateSpace.asked
  // The firm is the same and only the user differs, which is enough to make the space created for
  // Anna useless to Ben.
  await useAuthStore().setSession(sessionIn('firm', 'ben'))
  lateSpace.answer({ space: home })
  await expect(opening).rejects.toMatchObject({ isAborted: true })
  expect(spaces.personal).toBeNull()
})

it('asks before it leaves papers behind that the firm does not have yet', async () => {
  const spaces = useSpacesStore()
  await spaces.load()
  const goOver = vi.spyOn(spacesApi, 'switchTo')
  handInWaiting(confirmWaiting)
  // Takes the question out again, so that it does not outlast this test.
  onTestFinished(() => void handInWaiting(undefined))
  await useOfflineStore().init({ watchNetwork: false, upload: () => Promise.reject(noNetwork()) })
  useOfflineStore().setOnline(false)
  await useOfflineStore().enqueue({ blob: new File(['Rechnung'], 'a.pdf') })

  // Not awaited here: the switch stands still until the question is answered, and the test has to
  // answer it first.
  const switching = spaces.switchTo('home')
  await vi.waitFor(() => expect(confirmState.current?.request.text).toContain('1 Erfassung wartet auf Netz.'))
  cancelConfirm()
  // A refusal ends like an ended session, with an error marked as aborted, before any hook or
  // request has run.
  await expect(switching).rejects.toMatchObject({ isAborted: true })
  expect(goOver).not.toHaveBeenCalled()
})

it('knows the private space when the app starts without network', async () => {
  await useAuthStore().setSession(sessionIn('home'))
  const items = [
    { ...firm, current: false },
    { ...home, current: true },
  ]
  vi.mocked(spacesApi.list).mockResolvedValue({ items, currentTenantId: 'home', hasPersonal: true })
  const spaces = useSpacesStore()
  await spaces.load()

  // Empties the memory as a new start would, but leaves the session and the list kept for this
  // user.
  spaces.reset()
  vi.mocked(spacesApi.list).mockRejectedValue(noNetwork())
  await spaces.load()
  // The kept list is read beside the failing request and `load` does not wait for it, so it may
  // arrive later.
  await vi.waitFor(() => expect(spaces).toMatchObject({ inPersonal: true, companies: [items[0]] }))
})

it('knows that this is not the own firm when the app starts without network, and keeps nothing of the private space', async () => {
  await useAuthStore().setSession(sessionIn('other'))
  const other: SpaceEntry = { tenantId: 'other', kind: 'company', name: 'Brandt', home: false, current: true }
  // The private space is in the answer but not in what is saved: in a company, `load` keeps the
  // companies only and sets `hasPersonal` to false. After the reset, `personal` is therefore null.
  const items = [{ ...firm, current: false }, other, home]
  vi.mocked(spacesApi.list).mockResolvedValue({ items, currentTenantId: 'other', hasPersonal: true })
  const spaces = useSpacesStore()
  await spaces.load()

  spaces.reset()
  vi.mocked(spacesApi.list).mockRejectedValue(noNetwork())
  await spaces.load()
  await vi.waitFor(() => expect(spaces).toMatchObject({ current: other, personal: null }))
})

it('offers what it knows when something else than the server answers', async () => {
  const spaces = useSpacesStore()
  await spaces.load()
  // A string has no `items`, so `load` throws before it takes anything over, and the earlier list
  // stays beside the error.
  vi.mocked(spacesApi.list).mockResolvedValue('<html>Wartung</html>' as never)
  await spaces.load({ force: true })
  expect(spaces).toMatchObject({ items: [firm], current: firm, error: expect.any(String) })
})

it('forgets the spaces of the former session, also those that arrive late', async () => {
  const spaces = useSpacesStore()
  await spaces.load()
  // Brings back the real method, so that its answer can be held.
  vi.mocked(spacesApi.list).mockRestore()
  const held = holdNextAnswer()
  const late = spaces.load({ force: true })
  await held.asked

  await useAuthStore().setSession(sessionIn('other firm'))
  // `reset` also forgets the running load, which would otherwise hold up the first load of the new
  // session.
  expect(spaces).toMatchObject({ items: [], loaded: false, loading: false })
  held.answer({ items: [firm], currentTenantId: 'firm', hasPersonal: true })
  await late
  expect(spaces.items).toEqual([])
})

it('names a space', () => {
  // The name `x` of the private space is never shown, and a company without a name gets the
  // general word.
  expect([home, firm, { ...firm, name: '' }].map(spaceLabel)).toEqual(['Privat', 'Muster GmbH', 'Firma'])
})
