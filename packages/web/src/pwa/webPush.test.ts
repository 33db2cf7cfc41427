/*
 * Runs the browser's push switch against a faked platform: stubbed `PushManager`, `Notification`
 * and `navigator`, and a `pushApi` whose calls are spied on. What the code subscribes lands in
 * `existing`, which the fake `getSubscription` hands back, so later calls in a test see what
 * earlier ones did. Tests steer a case by setting `existing` or `permission`, or by letting one
 * server call fail. The table of support answers needs no stubs, since it passes its environment
 * in.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { PushConfig } from '@vandrel/shared/wire/push'
import { ApiError } from '@/api/errors'
import { beginNextSession } from '@/api/session'
import { base64UrlToBytes, bytesToBase64Url } from '@/platform/base64Url'
import { pushApi } from '@/api/tables/pushApi'
import * as push from './webPush'

// Without this, `pushSupport()` could answer 'no-sw', and `enablePush` would throw before it
// reached the fakes below.
vi.mock('./registration', () => ({ serviceWorkerAllowed: () => true }))

const everything = {
  native: false,
  desktop: false,
  swAllowed: true,
  hasPushManager: true,
  hasNotification: true,
  ios: false,
  standalone: false,
}

// The order of the checks counts: a desktop app without `PushManager` is still 'native', and an
// iPhone app that is already installed gets 'unsupported', since the advice to install it would no
// longer help.
it.each([
  ['ok', {}],
  ['native', { native: true }],
  ['native', { desktop: true, hasPushManager: false }],
  ['ios-install', { ios: true, hasPushManager: false }],
  ['unsupported', { ios: true, standalone: true, hasPushManager: false }],
  ['unsupported', { hasNotification: false }],
  ['no-sw', { swAllowed: false }],
])('push is %s with %j', (support, env) => {
  expect(push.pushSupport({ ...everything, ...env })).toBe(support)
})

describe('in a browser', () => {
  // Holds `-` and `_`, the two characters in which base64url differs from base64, so a mix-up of
  // the alphabets would show.
  const KEY = 'BPx-_w'
  const subscribed: { key: string; unsubscribe: ReturnType<typeof vi.fn> }[] = []
  let existing: PushSubscription | null
  let permission: NotificationPermission
  const shown = { close: vi.fn() }

  function subscriptionFor(key: string | null) {
    const unsubscribe = vi.fn(async () => true)
    const subscription = {
      endpoint: `https://push.example/${key}`,
      options: { applicationServerKey: key && base64UrlToBytes(key).buffer },
      // 'p256dh' gives null, which has to become an empty text in the body. For 'auth', the bits
      // of 255 and 254 split into 63, 63 and 56, in base64url `__4`.
      getKey: (name: string) => (name === 'auth' ? new Uint8Array([255, 254]).buffer : null),
      unsubscribe,
    } as unknown as PushSubscription
    return { subscription, unsubscribe }
  }

  beforeEach(() => {
    localStorage.clear()
    existing = null
    permission = 'granted'
    subscribed.length = 0
    vi.stubGlobal('PushManager', class {})
    vi.stubGlobal('Notification', {
      // A getter, because `askPermission` reads the permission again after asking, and tests
      // change it after the stub is in place.
      get permission() {
        return permission
      },
      requestPermission: async () => (permission = 'granted'),
    })
    const pushManager = {
      getSubscription: async () => existing,
      subscribe: async ({ applicationServerKey }: { applicationServerKey: Uint8Array }) => {
        const { subscription, unsubscribe } = subscriptionFor(bytesToBase64Url(applicationServerKey))
        subscribed.push({ key: bytesToBase64Url(applicationServerKey), unsubscribe })
        return (existing = subscription)
      },
    }
    vi.stubGlobal('navigator', {
      userAgent: 'x'.repeat(400),
      serviceWorker: { ready: Promise.resolve({ pushManager, getNotifications: async () => [shown] }) },
    })
    vi.spyOn(pushApi, 'config').mockResolvedValue({ available: true, publicKey: KEY } as PushConfig)
    vi.spyOn(pushApi, 'subscribe').mockResolvedValue(undefined)
    vi.spyOn(pushApi, 'unsubscribe').mockResolvedValue(undefined)
  })
  afterEach(() => {
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })

  it('asks for the permission, subscribes and tells the server', async () => {
    permission = 'default'
    await push.enablePush()
    expect(subscribed.map(({ key }) => key)).toEqual([KEY])
    expect(pushApi.subscribe).toHaveBeenCalledWith({
      endpoint: `https://push.example/${KEY}`,
      keys: { p256dh: '', auth: '__4' },
      userAgent: 'x'.repeat(300),
    })
  })

  // `replaced` counts both the old subscription's end and the new one's start. A subscription that
  // doesn't tell its key can't be compared, so `sameKey` lets it stay.
  it.each([
    ['replaces a subscription for an older key', 'AAAA', 1],
    ['keeps one for the present key', KEY, 0],
    ['keeps one without a key', null, 0],
  ])('%s', async (_case, key, replaced) => {
    const older = subscriptionFor(key)
    existing = older.subscription
    await push.enablePush()
    expect(subscribed).toHaveLength(replaced)
    expect(older.unsubscribe).toHaveBeenCalledTimes(replaced)
  })

  it('tells in German why it cannot be switched on', async () => {
    permission = 'denied'
    await expect(push.enablePush()).rejects.toMatchObject({ name: 'PushError', code: 'denied' })
    permission = 'granted'
    // The key is there, so `available: false` alone must be enough to refuse.
    vi.mocked(pushApi.config).mockResolvedValueOnce({ available: false, publicKey: KEY } as PushConfig)
    await expect(push.enablePush()).rejects.toMatchObject({ code: 'unavailable' })
    vi.mocked(pushApi.config).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung'))
    await expect(push.enablePush()).rejects.toThrow('Keine Verbindung')
  })

  it('is off in the browser even when the server could not be told', async () => {
    await push.enablePush()
    // `disablePush` unsubscribes in a `finally`: the browser's part is done, and the server's
    // error still reaches the caller.
    vi.mocked(pushApi.unsubscribe).mockRejectedValueOnce(new Error('offline'))
    await expect(push.disablePush()).rejects.toThrow('offline')
    expect(subscribed[0]?.unsubscribe).toHaveBeenCalled()
  })

  it('renews only a subscription that there is, and at logout forgets it at the server alone', async () => {
    expect(await push.syncPushSubscription()).toBe(false)
    await push.enablePush()
    expect(await push.syncPushSubscription()).toBe(true)
    await push.forgetPushSubscriptionOnServer()
    expect(pushApi.unsubscribe).toHaveBeenCalledWith(`https://push.example/${KEY}`)
    expect(shown.close).toHaveBeenCalled() // it names people and sums
    expect(subscribed[0]?.unsubscribe).not.toHaveBeenCalled()
  })

  it('subscribes anew when the browser has dropped what was switched on', async () => {
    await push.enablePush()
    // Plays a browser that dropped the subscription. The mark in local storage is still there, so
    // syncing goes through `enablePush`; `disablePush` clears the mark, and the second loss is
    // left alone.
    existing = null
    expect([await push.syncPushSubscription(), subscribed.length]).toEqual([true, 2])
    await push.disablePush()
    existing = null
    expect([await push.syncPushSubscription(), subscribed.length]).toEqual([false, 2])
  })

  it('sends no more news to a device that was signed out without network', async () => {
    await push.enablePush()
    // Only a failure that counts as unreached ends the subscription in the browser as well.
    vi.mocked(pushApi.unsubscribe).mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung'))
    await push.forgetPushSubscriptionOnServer()
    expect(subscribed[0]?.unsubscribe).toHaveBeenCalled()
  })

  it('leaves the subscription to the next user when it is found too late', async () => {
    await push.enablePush()
    // Not awaited on purpose: the call runs up to its first `await` and has noted the old session
    // by then. The next session begins while it waits, so it finds the subscription under another
    // user and must leave it.
    const forgetting = push.forgetPushSubscriptionOnServer()
    beginNextSession()
    await forgetting
    expect(pushApi.unsubscribe).not.toHaveBeenCalled()
  })
})
