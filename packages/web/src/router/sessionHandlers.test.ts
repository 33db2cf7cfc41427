/*
 * Tests what happens when the server refuses a session or demands the setup first, with the real
 * auth store, toasts and router but stub screens. `signalUnauthorized` stands for a refused call
 * and starts the handler, whose work is asynchronous, so each test flushes promises before it
 * looks. Tokens and sessions in `localStorage` play the part of other tabs.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { apiRequest, signalUnauthorized } from '@/api/client'
import { addBeforeLogout, useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { sessionOf } from '@/testing/sessions'
import { SETUP_PATH } from './router'
import { installSessionHandlers } from './sessionHandlers'

/**
 * By default nothing is left behind, so no toast appears; a test that wants one sets its own
 * answer.
 */
const leftBehind = vi.fn<() => Promise<string | null>>(async () => null)
const component = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/login', name: 'login', component },
    { path: '/ablage', component },
    { path: SETUP_PATH, component },
  ],
})

// The order matters: the handlers take hold of the auth store when installed, so the new Pinia
// must be active before them. The router is shared by the tests, and the last push brings it back
// from wherever the previous one ended.
beforeEach(async () => {
  setActivePinia(createPinia())
  installSessionHandlers(router, leftBehind)
  await useAuthStore().setSession(sessionOf('anna'))
  await router.push('/ablage')
})

it('leads to the sign-in, and back afterwards, when the server refuses the session', async () => {
  signalUnauthorized()
  await flushPromises()
  expect(router.currentRoute.value.fullPath).toBe('/login?redirect=/ablage')
  expect(localStorage.getItem('zandro.token')).toBeNull()
  expect(localStorage.getItem('zandro.session')).toContain('anna') // for their tabs in other firms
})

it('says once what has not been sent, though several calls are refused, until somebody signs in', async () => {
  // The name is read when the handler asks, so the expected text proves that it asks before the
  // user is gone from the store.
  leftBehind.mockImplementation(async () => `1 Formular von ${useAuthStore().user?.name}`)
  onTestFinished(() => void leftBehind.mockReset())
  // The second call meets a sign-out under way, the third, after the flush, a user already signed
  // out. They are turned away by different checks, and both are needed for a single toast.
  signalUnauthorized()
  signalUnauthorized()
  await flushPromises()
  signalUnauthorized()
  await flushPromises()
  expect(useToast().toasts.map(({ text }) => text)).toEqual(['Du bist abgemeldet. 1 Formular von anna'])

  onTestFinished(() => localStorage.clear())
  // A token from another tab, together with the session that was kept, lets this tab join. The
  // handler's watcher then takes the toast away.
  localStorage.setItem('zandro.token', 'of another tab')
  await useAuthStore().joinOtherTab()
  await flushPromises()
  expect(useToast().toasts).toEqual([])
})

it('leaves the session to another tab in which the same user works in another firm', async () => {
  onTestFinished(() => localStorage.clear())
  // The stored token is no longer the one this tab uses, so the sign-out must clear the user here
  // and leave the storage alone.
  localStorage.setItem('zandro.token', 'of the other firm')
  signalUnauthorized()
  await flushPromises()
  expect(useAuthStore().user).toBeNull()
  expect(localStorage.getItem('zandro.token')).toBe('of the other firm')
  expect(localStorage.getItem('zandro.session')).toContain('anna')
})

it('ends a refused session in all tabs that have it, but in none of the same user in another firm', async () => {
  onTestFinished(() => localStorage.clear())
  // Read before the token is removed below, since the second event has to carry it as the old
  // value.
  const refused = localStorage.getItem('zandro.token')!
  // Browsers send storage events to the other tabs, not to the one that writes, so the test
  // dispatches them itself. `oldValue` tells which token has ended.
  const hearOf = async (oldValue: string) => {
    dispatchEvent(new StorageEvent('storage', { key: 'zandro.token', oldValue, newValue: null }))
    dispatchEvent(new StorageEvent('storage', { key: 'zandro.session' }))
    await flushPromises()
    return useAuthStore().user?.id
  }
  localStorage.removeItem('zandro.token')
  // The foreign token has to come first: once the own one is reported as gone, nobody is left to
  // stay signed in.
  expect(await hearOf('of the other firm')).toBe('anna')
  expect(await hearOf(refused)).toBeUndefined()
})

it('leaves alone who has signed in while the former user was being signed out', async () => {
  // The hook runs in the middle of the sign-out and puts `ben` in place. The handler checks for a
  // session again afterwards, so it must not send him to the sign-in.
  onTestFinished(addBeforeLogout(() => useAuthStore().setSession(sessionOf('ben'))))
  signalUnauthorized()
  await flushPromises()
  expect([useAuthStore().user?.id, router.currentRoute.value.path]).toEqual(['ben', '/ablage'])
})

it('arrives where the sign-in is set up, though what is saved on leaving the screen is refused, too', async () => {
  const error = { code: 'setup_required', message: 'Bitte richte zuerst die sichere Anmeldung ein.' }
  vi.stubGlobal('fetch', async () => {
    // The answer waits for a timer, so the refusal of a save arrives while the navigation that
    // caused it is still going on.
    await new Promise((resolve) => setTimeout(resolve))
    return Response.json({ error }, { status: 403 })
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  // The error is swallowed and nothing returned, so as a guard this delays a navigation but does
  // not stop it.
  const save = async () => void (await apiRequest('PUT', '/api/editor-docs/a').catch(() => {}))
  onTestFinished(router.beforeEach(save))
  // This refusal starts the way to the setup, whose guard saves and is refused again. Were that to
  // set out anew, the path would never be reached.
  await save()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(SETUP_PATH))
})
