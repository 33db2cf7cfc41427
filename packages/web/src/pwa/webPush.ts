import type { SubscriptionBody } from '@vandrel/shared/wire/push'
import { isApiError, isUnreached } from '@/api/errors'
import { watchSession } from '@/api/session'
import { atMost } from '@/platform/atMost'
import { base64UrlToBytes, bytesToBase64Url } from '@/platform/base64Url'
import { isDesktopApp, isNative } from '@/platform/environment'
import { pushApi } from '@/api/tables/pushApi'
import { reportUnless } from '@/platform/failures'
import { readLocalText, writeLocalText } from '@/platform/localText'
import { serviceWorkerAllowed } from './registration'

const WORKER_WAIT_MS = 8000
/** Push was switched on here: browsers drop a subscription without a word. */
const IS_WANTED = 'vandrel.webPush'

export interface PushEnv {
  native: boolean
  desktop: boolean
  swAllowed: boolean
  hasPushManager: boolean
  hasNotification: boolean
  ios: boolean
  /** Runs as an installed app. */
  standalone: boolean
}

export type PushSupport = 'native' | 'ios-install' | 'unsupported' | 'ok' | 'no-sw'

export class PushError extends Error {
  constructor(
    readonly code: 'unsupported' | 'denied' | 'unavailable' | 'failed',
    message: string,
  ) {
    super(message)
    this.name = 'PushError'
  }
}

export const currentPushEnv = (): PushEnv => ({
  native: isNative,
  desktop: isDesktopApp,
  swAllowed: serviceWorkerAllowed(),
  hasPushManager: 'PushManager' in window,
  hasNotification: 'Notification' in window,
  // iPads call themselves a Mac, which has no touch screen.
  ios:
    /iPhone|iPad|iPod/.test(navigator.userAgent) ||
    (/Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1),
  standalone:
    window.matchMedia('(display-mode: standalone)').matches ||
    (navigator as { standalone?: boolean }).standalone === true,
})

/** Whether notifications can reach this browser while the app is closed, and if not, why. */
export function pushSupport(env = currentPushEnv()): PushSupport {
  if (env.native || env.desktop) return 'native'
  if (env.ios && !env.standalone && !env.hasPushManager) return 'ios-install'
  if (!env.hasPushManager || !env.hasNotification) return 'unsupported'
  return env.swAllowed ? 'ok' : 'no-sw'
}

async function readyRegistration(): Promise<ServiceWorkerRegistration | null> {
  if (pushSupport() !== 'ok') return null
  try {
    return (await atMost(WORKER_WAIT_MS, navigator.serviceWorker.ready)) ?? null
  } catch {
    return null
  }
}

export async function currentSubscription(): Promise<PushSubscription | null> {
  try {
    return (await (await readyRegistration())?.pushManager.getSubscription()) ?? null
  } catch {
    return null
  }
}

/** Whether a subscription was made for the server's present key. */
export function sameKey(subscription: PushSubscription, key: string): boolean {
  const own = subscription.options.applicationServerKey
  return !own || bytesToBase64Url(own) === key
}

export const subscriptionBody = (subscription: PushSubscription): SubscriptionBody => ({
  endpoint: subscription.endpoint,
  keys: {
    p256dh: bytesToBase64Url(subscription.getKey('p256dh')),
    auth: bytesToBase64Url(subscription.getKey('auth')),
  },
  userAgent: (navigator.userAgent ?? '').slice(0, 300),
})

async function register(subscription: PushSubscription) {
  writeLocalText(IS_WANTED, 'on')
  await pushApi.subscribe(subscriptionBody(subscription))
}

async function askPermission() {
  if (Notification.permission === 'default') await Notification.requestPermission()
  if (Notification.permission === 'granted') return
  throw new PushError(
    'denied',
    'Der Browser hat Benachrichtigungen blockiert. Erlaube sie in den Website-Einstellungen.',
  )
}

async function subscribe(pushManager: PushManager, publicKey: string): Promise<PushSubscription> {
  const existing = await pushManager.getSubscription()
  if (existing && sameKey(existing, publicKey)) return existing
  await existing?.unsubscribe().catch(() => {})
  return pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: base64UrlToBytes(publicKey) })
}

/** Switches push on for this browser. Fails with a `PushError`, or with the `ApiError` of the server. */
export async function enablePush(): Promise<PushSubscription> {
  const support = pushSupport()
  if (support === 'ios-install') {
    throw new PushError(
      'unsupported',
      'Auf dem iPhone: erst „Zum Home-Bildschirm“ hinzufügen, dann hier einschalten.',
    )
  }
  if (support !== 'ok') {
    throw new PushError('unsupported', 'Dieses Gerät kann keine Push-Benachrichtigungen empfangen.')
  }
  await askPermission()

  const { available, publicKey } = await pushApi.config()
  if (!available || !publicKey) {
    throw new PushError('unavailable', 'Push ist auf dem Server gerade nicht verfügbar.')
  }
  const registration = await readyRegistration()
  if (!registration) {
    throw new PushError('unsupported', 'Der Service Worker läuft noch nicht. Lade die Seite einmal neu.')
  }
  const subscription = await subscribe(registration.pushManager, publicKey).catch(() => {
    throw new PushError('failed', 'Das Abo hat nicht geklappt. Versuch es gleich noch einmal.')
  })
  await register(subscription)
  return subscription
}

/** Switches push off, in the browser also when the server can't be told. */
export async function disablePush(): Promise<void> {
  writeLocalText(IS_WANTED, null)
  const subscription = await currentSubscription()
  if (!subscription) return
  try {
    await pushApi.unsubscribe(subscription.endpoint)
  } finally {
    await subscription.unsubscribe().catch(() => {})
  }
}

/** Renews the server's copy of the subscription, and one that got lost; true when it has one now. Never fails. */
export async function syncPushSubscription(): Promise<boolean> {
  if (pushSupport() !== 'ok' || Notification.permission !== 'granted') return false
  const isSameSession = watchSession()
  const subscription = await currentSubscription()
  // After a logout the server has just forgotten it, and shall not learn it again.
  if (!isSameSession() || (!subscription && !readLocalText(IS_WANTED))) return false
  try {
    await (subscription ? register(subscription) : enablePush())
    return true
  } catch (error) {
    reportUnless(error, isApiError, (failure) => failure instanceof PushError)
    return false
  }
}

/** What still lies in the device's list of messages names people and sums: it is not for whoever comes next. */
async function closeShownMessages() {
  const shown = await (await readyRegistration())?.getNotifications()
  for (const message of shown ?? []) message.close()
}

/**
 * At logout. The browser keeps its subscription for the next sign-in here, unless the server could not be told: it
 * would go on sending to a device that nobody is signed in at.
 */
export async function forgetPushSubscriptionOnServer(): Promise<void> {
  // Without permission there is no subscription, and the logout needn't wait for a worker that is still installing.
  if (pushSupport() !== 'ok' || Notification.permission !== 'granted') return
  const isSameSession = watchSession()
  await closeShownMessages()
  const subscription = await currentSubscription()
  // A slow worker may answer when the next user has already taken the subscription over.
  if (!subscription || !isSameSession()) return
  try {
    await pushApi.unsubscribe(subscription.endpoint)
  } catch (failure) {
    reportUnless(failure, isApiError)
    if (isUnreached(failure)) await subscription.unsubscribe().catch(() => {})
  }
}
