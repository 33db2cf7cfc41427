import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { onSessionEnd } from '@/api/session'
import { desktopNotify } from '@/platform/desktopNotifications'
import { isDesktopApp } from '@/platform/environment'
import { safeHref } from '@/platform/links'
import { notifyPermission } from './notifyPrefs'

/** Tells a user who isn't looking at the app, by the desktop or the browser. Never fails. */
export function showSystemNotification(
  { id, title, body, href }: NotificationItem,
  navigate: (path: string) => void,
) {
  const path = safeHref(href)
  if (isDesktopApp) return void desktopNotify({ title, body, href: path })
  if (notifyPermission() !== 'granted' || document.visibilityState === 'visible') return

  try {
    const shown = new Notification(title, { body, tag: id })
    shown.onclose = onSessionEnd(() => shown.close()) // it is not for whoever signs in next
    shown.onclick = () => {
      window.focus()
      if (path) navigate(path)
      shown.close()
    }
  } catch {
    // Browsers on phones let only the service worker show one, which also opens its page.
    void navigator.serviceWorker?.ready.then((worker) =>
      worker.showNotification(title, { body, tag: id, data: { url: path } }),
    )
  }
}
