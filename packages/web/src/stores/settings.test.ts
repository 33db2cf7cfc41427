/*
 * Covers the settings store from the typed address to the health check, with empty localStorage
 * and a new Pinia for each test. The store passes its address on to the API client, so several
 * tests read apiBaseUrl to see the effect. A change of server is tested together with the auth
 * store, and the health answers are mocked, including failures, a page that is no health answer
 * and an answer that comes too late.
 */
import type { HealthInfo } from '@vandrel/shared/wire/session'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { apiBaseUrl } from '@/api/client'
import { ApiError } from '@/api/errors'
import { useAppearanceStore } from './device/appearance'
import { useAuthStore } from './auth'
import { normalizeServerUrl, useSettingsStore } from './settings'

/**
 * The cast allows an answer with only the fields that these tests need.
 */
const health = {
  version: '1.2',
  ai: { provider: 'x', configured: true, can: { transcribe: true } },
} as HealthInfo

beforeEach(() => {
  localStorage.clear()
  vi.restoreAllMocks()
  setActivePinia(createPinia())
})

// Local addresses get http and all others https. The 172 rows test both edges of the private
// range: 16 and 31 are inside, 15 and 32 outside. A scheme that was typed stays as it is, whatever
// its case, and trailing slashes go.
it.each([
  ['  ', ''],
  ['192.168.1.20:8080/', 'http://192.168.1.20:8080'],
  ['172.15.0.1', 'https://172.15.0.1'],
  ['172.16.0.1', 'http://172.16.0.1'],
  ['172.31.0.1', 'http://172.31.0.1'],
  ['172.32.0.1', 'https://172.32.0.1'],
  ['[::1]:3000', 'http://[::1]:3000'],
  ['LOCALHOST:8787', 'http://LOCALHOST:8787'],
  ['HTTPS://Firma.example//', 'HTTPS://Firma.example'],
  ['firma.example', 'https://firma.example'],
])('completes the server address %j', (typed, address) => {
  expect(normalizeServerUrl(typed)).toBe(address)
})

it('restores address and face, and hands an older theme on', async () => {
  localStorage.setItem(
    'zandro.settings',
    JSON.stringify({ serverUrl: 'https://firma.example', assistantFace: 'eule', theme: 'dark' }),
  )
  const settings = useSettingsStore()
  await settings.init()
  expect(settings.assistantFace).toBe('eule')
  expect(apiBaseUrl()).toBe('https://firma.example')
  expect(useAppearanceStore().prefs.theme).toBe('dark')

  await settings.setAssistantFace('fuchs')
  // Saving writes only the store's own two fields, so the theme is gone from the stored text once
  // it has been handed on.
  expect(JSON.parse(localStorage.getItem('zandro.settings')!)).toEqual({
    serverUrl: 'https://firma.example',
    assistantFace: 'fuchs',
  })
})

// Broken JSON, values that are no record, and fields that are empty or of the wrong type all leave
// the defaults, and ready still becomes true.
it.each(['{', 'null', '[]', '"x"', '{"serverUrl":5,"assistantFace":""}'])(
  'starts with the stored settings %s',
  async (text) => {
    localStorage.setItem('zandro.settings', text)
    const settings = useSettingsStore()
    await settings.init()
    expect(settings).toMatchObject({ ready: true, serverUrl: '', assistantFace: 'klassisch' })
  },
)

it('signs out before it changes to another server, and only then', async () => {
  const settings = useSettingsStore()
  const auth = useAuthStore()
  auth.token = 'abc'
  // The empty starting address resolves to the page's own origin, so this is the same server and
  // the session stays.
  await settings.setServerUrl(location.origin)
  expect(auth.isAuthenticated).toBe(true)

  const addressAtLogout = vi.fn()
  // Records the address in force at the moment of the logout. It must still be the old one,
  // because only that server knows the session.
  vi.spyOn(auth, 'logout').mockImplementation(async () => addressAtLogout(apiBaseUrl()))
  await settings.setServerUrl('firma.example')
  expect(addressAtLogout).toHaveBeenCalledExactlyOnceWith(location.origin)
  expect(apiBaseUrl()).toBe('https://firma.example')
})

it('tells how the server is, and nothing about it while it does not answer', async () => {
  const settings = useSettingsStore()
  const ask = vi.spyOn(api, 'health').mockResolvedValue(health)
  expect(await settings.refreshHealth()).toEqual(health)
  expect(settings).toMatchObject({ canTranscribe: true, aiConfigured: true, healthError: null })

  // An Error supplies its own message, any other thrown value gets the general text. canTranscribe
  // goes back to null for unknown, while aiConfigured becomes false.
  for (const [failure, message] of [
    [new ApiError(0, 'timeout', 'Der Server antwortet gerade nicht.'), 'Der Server antwortet gerade nicht.'],
    ['offline', 'Server nicht erreichbar.'],
  ] as const) {
    ask.mockRejectedValueOnce(failure)
    expect(await settings.refreshHealth()).toBeNull()
    expect(settings).toMatchObject({ canTranscribe: null, aiConfigured: false, healthError: message })
  }

  ask.mockResolvedValueOnce('<html>WLAN-Anmeldung</html>' as never)
  expect(await settings.refreshHealth()).toBeNull()
  expect(settings.healthError).toBe('Server nicht erreichbar.')
})

it('drops the answer of a server that was left meanwhile', async () => {
  const settings = useSettingsStore()
  let answer!: (info: HealthInfo) => void
  // The answer is held back until the address has changed. refreshHealth then finds another
  // address than the one it asked, and leaves health as setServerUrl emptied it.
  vi.spyOn(api, 'health').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const asking = settings.refreshHealth()
  await settings.setServerUrl('firma.example')
  answer(health)
  expect(await asking).toBeNull()
})
