import { isDesktopApp } from './environment'
import { safeHref } from './links'

const LONGEST_TITLE = 120
const LONGEST_BODY = 300
const MOST_TARGETS = 50

const loadPlugin = () => import('@tauri-apps/plugin-notification')

let navigate: (path: string) => void = () => {}
let isListening = false
let permission: Promise<boolean> | undefined
let lastNumber = 0

/** Where the shown notifications lead, by their number: not every system hands `extra` back. */
const targets = new Map<number, string>()

export const windowInFocus = () => document.visibilityState === 'visible' && document.hasFocus()

async function askForPermission() {
  try {
    const { isPermissionGranted, requestPermission } = await loadPlugin()
    return (await isPermissionGranted()) || (await requestPermission()) === 'granted'
  } catch {
    return false // a container that can't be asked shows nothing either
  }
}

/** All who ask share one attempt. A yes holds for the page's life; after a no, the next call asks again. */
export async function ensureDesktopPermission(): Promise<boolean> {
  const isGranted = await (permission ??= askForPermission())
  if (!isGranted) permission = undefined
  return isGranted
}

/** True when the desktop app showed it. While the user looks at the app it shows none, unless forced. */
export async function desktopNotify(
  { title, body = '', href }: { title: string; body?: string; href?: string | null },
  { force = false } = {},
): Promise<boolean> {
  if (!isDesktopApp || (!force && windowInFocus()) || !(await ensureDesktopPermission())) return false

  const id = ++lastNumber
  if (href) targets.set(id, href)
  for (const oldest of [...targets.keys()].slice(0, -MOST_TARGETS)) targets.delete(oldest)
  try {
    const { sendNotification } = await loadPlugin()
    sendNotification({
      id,
      title: title.slice(0, LONGEST_TITLE),
      body: (body ?? '').slice(0, LONGEST_BODY),
      extra: { url: href ?? '' },
    })
    return true
  } catch {
    return false // the system refused it; the bell still counts it
  }
}

/** The path in the app that a shown notification leads to. */
export const targetOf = ({ id, extra }: { id?: number; extra?: Record<string, unknown> }) =>
  safeHref((id !== undefined && targets.get(id)) || extra?.url)

/** Opens what a notification of the desktop app is about when the user acts on it. Never fails. */
export async function initDesktopNotifications(openPath: (path: string) => void): Promise<void> {
  navigate = openPath
  if (!isDesktopApp || isListening) return
  isListening = true
  try {
    const { onAction } = await loadPlugin()
    await onAction((notification) => {
      const path = targetOf(notification)
      if (path) navigate(path)
    })
  } catch {
    isListening = false // the next call tries again
  }
}
