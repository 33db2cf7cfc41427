interface ShellBridge {
  isNativePlatform?: () => boolean
  getPlatform?: () => string
  convertFileSrc?: (path: string) => string
  isPluginAvailable?: (name: string) => boolean
  Plugins?: Record<string, unknown>
}

declare global {
  interface Window {
    /** Put into the page by the phone shell. */
    Capacitor?: ShellBridge
    /** Put into the page by the desktop app's container. */
    __TAURI__?: unknown
    __TAURI_INTERNALS__?: unknown
  }
}

function runsInPhoneShell(): boolean {
  try {
    return window.Capacitor?.isNativePlatform?.() === true
  } catch {
    return false
  }
}

const runsInDesktopApp = () =>
  typeof window !== 'undefined' &&
  (window.__TAURI__ !== undefined || window.__TAURI_INTERNALS__ !== undefined)

/** The client runs inside the phone shell. */
export const isNative = runsInPhoneShell()

/** The client runs inside the desktop app. */
export const isDesktopApp = runsInDesktopApp()

/** The page comes from the app itself, so it has no server of its own behind its address. */
export const isAppShell = isNative || isDesktopApp

export const isAndroid = isNative && window.Capacitor?.getPlatform?.() === 'android'

/** The server that a freshly installed app talks to; set with `VITE_SERVER_URL` when the app is built. */
export const DEFAULT_SERVER_URL: string = (
  import.meta.env.VITE_SERVER_URL || 'http://localhost:8787'
).replace(/\/+$/, '')

/** The user points with a finger rather than with a mouse, at this moment. */
export const isCoarsePointer = () =>
  typeof window !== 'undefined' && !!window.matchMedia?.('(pointer: coarse)').matches

/** The field loses the focus only with its whole window, and has it again when the user comes back. */
export const isOnlyWindowLeft = ({ target }: FocusEvent) => target === document.activeElement

/** Whoever looks something up in another window comes back and types on. A phone may end the app before that. */
export const isTypingPaused = (event: FocusEvent) => isOnlyWindowLeft(event) && !isCoarsePointer()

/** True when the user, in the app or on the device, asked for less motion. */
export function prefersReducedMotion(): boolean {
  return (
    document.documentElement.dataset.motion === 'reduce' ||
    window.matchMedia('(prefers-reduced-motion: reduce)').matches
  )
}
