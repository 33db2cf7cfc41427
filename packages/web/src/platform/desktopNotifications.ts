import { isDesktopApp } from './environment'
import { safeHref } from './links'

let navigate: (path: string) => void = () => {}
let isListening = false

/** Opens what a notification of the desktop app is about when the user acts on it. Never fails. */
export async function initDesktopNotifications(openPath: (path: string) => void): Promise<void> {
  navigate = openPath
  if (!isDesktopApp || isListening) return
  isListening = true
  try {
    const { onAction } = await import('@tauri-apps/plugin-notification')
    await onAction(({ extra }) => {
      const path = safeHref(extra?.url)
      if (path) navigate(path)
    })
  } catch {
    isListening = false // the next call tries again
  }
}
