import type { ConnectionStatus } from '@capacitor/network'
import { isNative } from './environment'
import { listenToShell } from './shellListener'

type Release = () => void

/** Keeps the source of an event running exactly while somebody listens. */
function sharedEvent<T>(start: (emit: (value: T) => void) => Release) {
  const listeners = new Set<{ hear: (value: T) => void }>()
  let stop: Release | undefined

  function emit(value: T) {
    for (const listener of [...listeners]) {
      if (!listeners.has(listener)) continue // released by one before it
      try {
        listener.hear(value)
      } catch (error) {
        reportError(error)
      }
    }
  }

  return (hear: (value: T) => void): Release => {
    const listener = { hear }
    listeners.add(listener)
    stop ??= start(emit)
    return () => {
      listeners.delete(listener)
      if (listeners.size > 0) return
      stop?.()
      stop = undefined
    }
  }
}

/** The last state that a running source has told; while none runs, the platform's own flag is asked. */
let lastKnown: boolean | undefined

/** The device has a network connection, as far as is known. */
export const networkOnline = () => lastKnown ?? navigator.onLine !== false

function watchBrowserNetwork(tell: (online: boolean) => void): Release {
  const goOnline = () => tell(true)
  const goOffline = () => tell(false)
  window.addEventListener('online', goOnline)
  window.addEventListener('offline', goOffline)
  return () => {
    window.removeEventListener('online', goOnline)
    window.removeEventListener('offline', goOffline)
  }
}

const watchShellNetwork = (tell: (online: boolean) => void): Release =>
  listenToShell(async () => {
    const { Network } = await import('@capacitor/network')
    // Not `connected`: Android says no where a firewall keeps it from its maker's test page.
    const look = ({ connectionType }: ConnectionStatus) => tell(connectionType !== 'none')
    const handle = await Network.addListener('networkStatusChange', look)
    look(await Network.getStatus())
    return handle
  })

/** Calls back with true when the device has come online and with false when it has gone offline. */
export const onNetworkChange = sharedEvent<boolean>((emit) => {
  let running = true
  lastKnown = networkOnline()
  const stop = (isNative ? watchShellNetwork : watchBrowserNetwork)((online) => {
    if (!running || online === lastKnown) return
    lastKnown = online
    emit(online)
  })
  return () => {
    stop()
    running = false
    lastKnown = undefined
  }
})

/** A window beside others stays visible: whoever has worked elsewhere for so long may find an old state in it. */
const AWAY_MS = 60_000
/** Nobody may have sat in front of it, either. Whoever only reads for a while is still there. */
const IDLE_MS = 5 * 60_000

function listenToUse(hear: () => void, signal: AbortSignal) {
  for (const sign of ['pointermove', 'pointerdown', 'keydown', 'wheel'])
    window.addEventListener(sign, hear, { signal, capture: true, passive: true })
}

/** Calls back once, with the next sign that somebody sits in front of the app. */
export function onNextUse(callback: () => void) {
  const waiting = new AbortController()
  listenToUse(() => {
    waiting.abort()
    callback()
  }, waiting.signal)
}

let usedAt = Date.now()

/** Somebody may well see what is on the screen. Known while `onAppResume` has listeners; a phone locks itself. */
export const isInUse = () => isNative || Date.now() - usedAt < IDLE_MS

function watchPage(tell: (visible: boolean) => void): Release {
  let leftAt = Infinity
  usedAt = Date.now()
  function look() {
    usedAt = Date.now()
    leftAt = document.hasFocus() ? Infinity : Date.now() // it may have come into sight only because another was moved
    tell(document.visibilityState === 'visible')
  }
  const leave = () => void (leftAt = Date.now())
  function comeBack() {
    if (Date.now() - leftAt >= AWAY_MS) tell(false)
    look()
  }
  function use() {
    const wasIdle = Date.now() - usedAt >= IDLE_MS
    usedAt = Date.now()
    if (!wasIdle) return
    tell(false)
    look()
  }
  const watching = new AbortController()
  const { signal } = watching
  document.addEventListener('visibilitychange', look, { signal })
  window.addEventListener('blur', leave, { signal })
  window.addEventListener('focus', comeBack, { signal })
  listenToUse(use, signal)
  return () => watching.abort()
}

const watchShellApp = (tell: (active: boolean) => void): Release =>
  listenToShell(async () => {
    const { App } = await import('@capacitor/app')
    return App.addListener('appStateChange', ({ isActive }) => tell(isActive))
  })

const onResume = sharedEvent<void>((emit) => {
  let inBackground = document.visibilityState === 'hidden'
  return (isNative ? watchShellApp : watchPage)((inFront) => {
    const returned = inFront && inBackground
    inBackground = !inFront
    if (returned) emit()
  })
})

/**
 * Calls back each time the app comes to the front after it was in the background. A hidden tab counts as that, and a
 * window that was left for a while.
 */
export const onAppResume = (callback: () => void): Release => onResume(() => callback())
