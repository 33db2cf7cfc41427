import { isRecord } from '@vandrel/shared'
import type { NotificationKind } from '@vandrel/shared/wire/notifications'
import { reactive } from 'vue'
import { isCoarsePointer, isDesktopApp } from '@/platform/environment'
import { reportUnless } from '@/platform/failures'
import { onStoredElsewhere } from '@/platform/localText'
import { getStoredJson, setStoredJson } from '@/platform/storage'
import { isApiError } from '@/api/errors'
import { isNotifyKind } from './notifyKinds'

const KEY = 'zandro.notifyPrefs'

/** How this device tells of news, whoever is signed in. */
export interface NotifyPrefs {
  /** As a toast. */
  inApp: boolean
  /** As a notification of the browser or the desktop. */
  system: boolean
  /** These kinds are counted, but not announced. */
  muted: NotificationKind[]
}

function normalize(stored: unknown): NotifyPrefs {
  const { inApp, system, muted } = isRecord(stored) ? stored : {}
  return {
    inApp: typeof inApp === 'boolean' ? inApp : true,
    system: typeof system === 'boolean' ? system : isDesktopApp,
    muted: Array.isArray(muted) ? muted.filter(isNotifyKind) : [],
  }
}

export const notifyPrefs = reactive(normalize(null))

const read = async () => void Object.assign(notifyPrefs, normalize(await getStoredJson(KEY)))

let loading: Promise<void> | undefined

/** Reads the device's choices, once for a page. */
export const loadNotifyPrefs = () => (loading ??= read())

onStoredElsewhere(KEY, read)

export async function saveNotifyPrefs(change: Partial<NotifyPrefs>) {
  await loadNotifyPrefs()
  Object.assign(notifyPrefs, normalize({ ...notifyPrefs, ...change }))
  await setStoredJson(KEY, notifyPrefs)
}

export function notifyPermission(): NotificationPermission | 'unsupported' {
  if (isDesktopApp) return 'granted'
  return typeof Notification === 'undefined' ? 'unsupported' : Notification.permission
}

/** Asks whoever has not decided yet, and gives what holds then. */
export async function askNotifyPermission() {
  try {
    if (notifyPermission() === 'default') await Notification.requestPermission()
  } catch {
    // Some browsers refuse to ask.
  }
  return notifyPermission()
}

/**
 * Whoever sets a reminder wants to hear it also while the app is out of sight. A phone soon puts that to sleep, and is
 * reached by push only.
 */
export async function askToRemind() {
  if (notifyPermission() !== 'default' || (await askNotifyPermission()) !== 'granted') return
  if (isCoarsePointer() && (await isPushEnabled())) return
  await saveNotifyPrefs({ system: true })
}

async function isPushEnabled() {
  const { enablePush, PushError } = await import('@/pwa/webPush')
  try {
    return !!(await enablePush())
  } catch (failure) {
    reportUnless(failure, isApiError, (error) => error instanceof PushError)
    return false
  }
}
