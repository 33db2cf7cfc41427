import { ownPath, scope, type AppWindow, type PushMessage } from './scope'

const FEED_PATH = '/ereignisse'
const ICON = '/icons/icon-192.png'

interface PushPayload {
  title?: unknown
  body?: unknown
  url?: unknown
  tag?: unknown
  type?: unknown
}

export function pushData(message: PushMessage | null): PushPayload {
  try {
    const data = message?.json()
    if (typeof data === 'object' && data !== null && !Array.isArray(data)) return data
  } catch {
    // Some services send plain text.
  }
  return { title: 'Vandrel', body: message?.text() || 'Es gibt etwas Neues.', url: FEED_PATH }
}

/** A message only ever opens a page of the app. */
export function pushTarget(url: unknown): string {
  if (typeof url !== 'string' || !url.startsWith('/') || url.startsWith('//')) return FEED_PATH
  const { origin } = scope.location
  if (!URL.canParse(url, origin)) return FEED_PATH
  const target = new URL(url, origin)
  return target.origin === origin ? ownPath(target) : FEED_PATH
}

const textOf = (value: unknown, fallback = '') => String(value || fallback)

export function showPush(message: PushMessage | null): Promise<void> {
  const { title, body, url, tag, type } = pushData(message)
  const options: NotificationOptions & { renotify: boolean } = {
    body: textOf(body).slice(0, 300),
    tag: textOf(tag, 'zandro'), // without a tag, browsers refuse to alert again
    renotify: true,
    icon: ICON,
    badge: ICON,
    data: { url: pushTarget(url), type: textOf(type) },
    requireInteraction: type === 'approval',
  }
  return scope.registration.showNotification(textOf(title, 'Vandrel').slice(0, 120), options)
}

/** Brings the app to the front on the page that the message is about. */
export async function openFromNotification(notification: Notification) {
  notification.close()
  const target = pushTarget(notification.data?.url)
  const windows = await scope.clients.matchAll({ type: 'window', includeUncontrolled: true })
  const app = windows.find(({ url }) => new URL(url).origin === scope.location.origin)
  if (!app) return void (await scope.clients.openWindow(target))

  await app.focus().catch(() => {})
  if (ownPath(new URL(app.url)) === target || (await couldNavigate(app, target))) return
  app.postMessage({ type: 'PUSH_OPEN', url: target })
}

async function couldNavigate(app: AppWindow, target: string) {
  try {
    await app.navigate!(target)
    return true
  } catch {
    return false // the platform can't, or the window belongs to no worker yet
  }
}
