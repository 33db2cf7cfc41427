/*
 * Runs phone push against a pretended shell, server and storage. `beforeEach` sets the answers
 * that these give, and a test changes them before it acts. The listeners that `initNativePush`
 * adds land in `hear`, through which a test plays the platform; what reaches the server lands in
 * `requests`. A test that waits for a token therefore has to call `load` and `initNativePush`
 * before it registers.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { androidDeviceLabel } from '@/api/tables/pushApi'

type Hear = (event: unknown) => void

let hear: Record<string, Hear>
let register: ReturnType<typeof vi.fn>
let unregister: ReturnType<typeof vi.fn>
let clearShown: ReturnType<typeof vi.fn>
let isHeard: boolean
let requests: { path: string; body: unknown }[]
let permission: string
let config: Response

beforeEach(() => {
  // `phonePush` keeps the build answer, the waiting registrations and its listening flag in module
  // variables. Without the reset, an earlier test's build answer would still count in the test
  // with the 404.
  vi.resetModules()
  localStorage.clear()
  hear = {}
  requests = []
  permission = 'granted'
  config = Response.json({ fcm: true })
  isHeard = true
  unregister = vi.fn()
  clearShown = vi.fn()
  // The token comes through the listener, not as a return value; before `initNativePush` has added
  // one, nothing is heard.
  register = vi.fn(async () => hear.registration?.({ value: 'phone-token' }))
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true, getPlatform: () => 'android' })
  vi.stubGlobal('fetch', async () => config)
  const noteRequest = async (_method: string, path: string, { body }: { body: unknown }) => {
    // Imported at the time of the call, so that the error comes from the same freshly loaded
    // modules as the code that has to recognise it.
    if (!isHeard)
      throw new (await import('@/api/errors')).ApiError(401, 'unauthorized', 'Deine Sitzung ist abgelaufen.')
    requests.push({ path, body })
  }
  // `doMock` is not hoisted and counts only for later imports, which is why `load` imports
  // `phonePush` dynamically.
  vi.doMock('@/api/client', () => ({ apiRequest: noteRequest, sendRequest: noteRequest }))
  // The phone's own storage stands in for the shell's, which has its own test.
  vi.doMock('@capacitor/preferences', () => ({
    Preferences: {
      get: async ({ key }: { key: string }) => ({ value: localStorage.getItem(key) }),
      set: async ({ key, value }: { key: string; value: string }) => localStorage.setItem(key, value),
    },
  }))
  vi.doMock('@capacitor/push-notifications', () => ({
    PushNotifications: {
      addListener: async (name: string, listener: Hear) => void (hear[name] = listener),
      checkPermissions: async () => ({ receive: permission }),
      // The consent is kept, so a later `checkPermissions` answers 'granted' as well.
      requestPermissions: async () => ({ receive: (permission = 'granted') }),
      register,
      unregister,
      removeAllDeliveredNotifications: clearShown,
    },
  }))
})
afterEach(() => vi.unstubAllGlobals())

const load = () => import('./phonePush')
const record = () => JSON.parse(localStorage.getItem('zandro.nativePush') ?? 'null')
const sentTo = (path: string) => requests.filter((request) => request.path === path).length

it('registers the phone, and not again once the user has switched it off', async () => {
  const push = await load()
  await push.initNativePush(() => {})
  permission = 'prompt'
  expect(await push.registerNativePush({ ask: false })).toBe(false)
  expect(await push.registerNativePush()).toBe(true)
  expect(record()).toEqual({ off: false, token: 'phone-token' })
  // Registration counts as done before the token is sent to the server, so this request may still
  // be on its way.
  await vi.waitFor(() => expect(sentTo('/api/push/native/register')).toBe(1))
  expect(await push.nativePushState()).toBe('on')

  await push.disableNativePush()
  expect(sentTo('/api/push/native/unregister')).toBe(1)
  expect(record()).toEqual({ off: true })
  expect([await push.nativePushState(), await push.registerNativePush()]).toEqual(['off', false])

  // The record says off, so this token is dropped. The two requests counted below are the first
  // registration and the forced one.
  hear.registration!({ value: 'token that the platform renewed' })
  expect(await push.registerNativePush({ force: true })).toBe(true)
  await vi.waitFor(() => expect(sentTo('/api/push/native/register')).toBe(2))
})

it('shows nothing more of a user who has signed out, also when the server does not hear of it', async () => {
  const push = await load()
  await push.initNativePush(() => {})
  await push.registerNativePush()
  await push.forgetNativeTokenOnServer()
  expect([sentTo('/api/push/native/unregister'), unregister.mock.calls.length]).toEqual([1, 0])
  expect(clearShown).toHaveBeenCalledOnce()

  // The stored token outlives the first sign-out, so this call asks the server again, is refused
  // and falls back to the phone.
  isHeard = false
  await push.forgetNativeTokenOnServer()
  expect(unregister).toHaveBeenCalledOnce()
  isHeard = true
  expect(await push.registerNativePush()).toBe(true) // the next sign-in
})

it('takes a phone that never answers for a failure, as well as one that refuses', async () => {
  const push = await load()
  await push.initNativePush(() => {})
  await push.firebaseBuilt()
  register.mockImplementationOnce(async () => hear.registrationError!({ error: 'no play services' }))
  expect(await push.registerNativePush()).toBe(false)

  vi.useFakeTimers()
  // `register` returns but no event follows, so the wait of 15,000 ms has to end the attempt. Its
  // timer starts inside the call, so the clock must be faked before that.
  register.mockResolvedValueOnce(undefined)
  const registration = push.registerNativePush()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await registration).toBe(false)
  vi.useRealTimers()
})

it('asks for nothing in a build without phone push', async () => {
  config = new Response('', { status: 404 })
  const push = await load()
  expect([await push.nativePushState(), await push.registerNativePush()]).toEqual(['off-build', false])
  expect(register).not.toHaveBeenCalled()
})

it('opens own paths from tapped notifications only', async () => {
  const push = await load()
  const opened: string[] = []
  await push.initNativePush((path) => opened.push(path))
  // `//evil.example` begins with a slash like an own path, but names another host.
  for (const url of ['/dokument/1', '//evil.example', 'https://evil.example', undefined]) {
    hear.pushNotificationActionPerformed!({ notification: { data: { url } } })
  }
  expect(opened).toEqual(['/dokument/1'])
})

it.each([
  ['Mozilla/5.0 (Linux; Android 14; Pixel 8 Build/UD1A) Chrome/120', 'Android-App (Pixel 8 Build/UD1A)'],
  ['Mozilla/5.0 (Linux; Android 14; SM-A515F; wv) Chrome/120', 'Android-App (SM-A515F)'],
  ['Mozilla/5.0 (X11; Linux)', 'Android-App'],
])('names the phone of %j', (agent, label) => {
  expect(androidDeviceLabel(agent)).toBe(label)
})
