import { isRecord } from '@vandrel/shared'
import type { NotificationKind } from '@vandrel/shared/wire/notifications'
import { reactive } from 'vue'
import { isDesktopApp } from '@/platform/environment'
import { onStoredElsewhere } from '@/platform/localText'
import { getStoredJson, setStoredJson } from '@/platform/storage'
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
