import type { ActionPerformed } from '@capacitor/push-notifications'
import { isAndroid } from '@/platform/environment'
import { ignoring, isLoadFailure, reportUnless } from '@/platform/failures'
import { safeHref } from '@/platform/links'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { isApiError, isNetworkFailure } from '@/api/errors'
import { pushApi } from '@/api/tables/pushApi'
import { currentToken } from '@/api/token'

const RECORD_KEY = 'zandro.nativePush'
const REGISTRATION_WAIT_MS = 15_000

interface PhonePushRecord {
  /** The last registration token. */
  token?: string
  /** The user has switched push off on this phone. */
  off?: boolean
}

export type NativePushState = 'unsupported' | 'off-build' | 'off' | 'denied' | 'on'

const loadPlugin = () => import('@capacitor/push-notifications')

/** The phone refuses with a plain `Error`; a mistake of ours is a `TypeError` or the like. */
const isPluginFailure = (error: unknown) =>
  isLoadFailure(error) || (error instanceof Error && error.name === 'Error')

const readRecord = async () => (await getStoredJson<PhonePushRecord>(RECORD_KEY)) ?? {}
const changeRecord = async (change: PhonePushRecord) =>
  setStoredJson(RECORD_KEY, { ...(await readRecord()), ...change })

export const nativePushPlatform = () => isAndroid

let built: Promise<boolean> | undefined

/** Whether this build of the app has phone push in it; the app's own files tell. */
export const firebaseBuilt = (): Promise<boolean> => (built ??= readBuild())

async function readBuild() {
  try {
    const answer = await fetch('/push-config.json', { cache: 'no-store' })
    return answer.ok && (await answer.json())?.fcm === true
  } catch (error) {
    reportUnless(error, isNetworkFailure, (failure) => failure instanceof SyntaxError) // a page in place of the file
    return false
  }
}

// ---- Registration ----

/** Everybody who waits for the outcome of a registration: a token, or null for a failure. */
const waiting = new Set<(token: string | null) => void>()

function answerWaiting(token: string | null) {
  for (const answer of [...waiting]) answer(token)
}

/** True when the next outcome is a token. */
function nextOutcome(): { isRegistered: Promise<boolean>; giveUp: () => void } {
  let answer!: (token: string | null) => void
  const isRegistered = new Promise<boolean>((resolve) => {
    const timer = setTimeout(() => answer(null), REGISTRATION_WAIT_MS)
    answer = (token) => {
      clearTimeout(timer)
      waiting.delete(answer)
      resolve(token !== null)
    }
  })
  waiting.add(answer)
  return { isRegistered, giveUp: () => answer(null) }
}

/** Also runs when the platform hands out a new token on its own. */
async function onNativeRegistration(token: string) {
  if ((await readRecord()).off) return
  await changeRecord({ token })
  answerWaiting(token)
  await pushApi.nativeRegister(token).catch(ignoring(isApiError))
}

/** True when this phone is registered. `force` also switches it on again after the user had switched it off. */
export async function registerNativePush({ force = false, ask = true } = {}): Promise<boolean> {
  if (!nativePushPlatform() || !(await firebaseBuilt())) return false
  if (!force && (await readRecord()).off) return false
  let outcome: ReturnType<typeof nextOutcome> | undefined
  try {
    const { PushNotifications } = await loadPlugin()
    let { receive } = await PushNotifications.checkPermissions()
    if (ask && receive.startsWith('prompt')) ({ receive } = await PushNotifications.requestPermissions())
    if (receive !== 'granted') return false

    outcome = nextOutcome()
    await changeRecord({ off: false })
    await PushNotifications.register()
    return await outcome.isRegistered
  } catch (error) {
    reportUnless(error, isPluginFailure)
    outcome?.giveUp()
    return false
  }
}

export async function nativePushState(): Promise<NativePushState> {
  if (!nativePushPlatform()) return 'unsupported'
  if (!(await firebaseBuilt())) return 'off-build'
  if ((await readRecord()).off) return 'off'
  try {
    const { PushNotifications } = await loadPlugin()
    const { receive } = await PushNotifications.checkPermissions()
    if (receive === 'denied') return 'denied'
    return receive === 'granted' ? 'on' : 'off'
  } catch (error) {
    reportUnless(error, isPluginFailure)
    return 'unsupported'
  }
}

export async function disableNativePush(): Promise<void> {
  const { token } = await readRecord()
  await setStoredJson(RECORD_KEY, { off: true } satisfies PhonePushRecord)
  if (token) await pushApi.nativeUnregister(token).catch(ignoring(isApiError))
  await tellPhone('unregister')
}

async function tellPhone(what: 'unregister' | 'removeAllDeliveredNotifications') {
  if (!nativePushPlatform() || !(await firebaseBuilt())) return
  try {
    const { PushNotifications } = await loadPlugin()
    await PushNotifications[what]()
  } catch (error) {
    reportUnless(error, isPluginFailure)
  }
}

/**
 * At logout. The phone itself takes no more when the server could not be told: it would go on showing the former user's
 * messages to whoever has it now. The next sign-in registers it again.
 */
export async function forgetNativeTokenOnServer(): Promise<void> {
  const session = currentToken()
  const { token } = await readRecord()
  if (!token) return
  await tellPhone('removeAllDeliveredNotifications') // they name people and sums
  try {
    await pushApi.nativeUnregister(token)
  } catch (failure) {
    reportUnless(failure, isApiError)
    // A refused session ends twice, and somebody may have signed in since.
    if ([session, null].includes(currentToken())) await tellPhone('unregister')
  }
}

// ---- Taps ----

let navigate: ((path: string) => void) | undefined
/** A notification was tapped before the app could open anything. */
let tappedPath: string | null = null
let isListening = false

function onNativeTap({ notification }: ActionPerformed) {
  const path = safeHref(notification.data?.url)
  if (!path) return
  if (navigate) navigate(path)
  else tappedPath = path
}

/** Begins to hear of tokens and taps; `openPath` opens what a tapped notification is about. */
export async function initNativePush(openPath: (path: string) => void): Promise<void> {
  navigate = openPath
  if (tappedPath) navigate(tappedPath)
  tappedPath = null

  if (isListening || !nativePushPlatform()) return
  isListening = true
  try {
    const { PushNotifications } = await loadPlugin()
    await PushNotifications.addListener('registration', ({ value }) => void onNativeRegistration(value))
    await PushNotifications.addListener('registrationError', () => answerWaiting(null))
    await PushNotifications.addListener('pushNotificationActionPerformed', onNativeTap)
  } catch (error) {
    reportUnless(error, isPluginFailure)
    isListening = false // a later call tries again
  }
}
