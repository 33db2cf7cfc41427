import { isNative } from './environment'
import { reportFault } from './failures'
import { listenToShell } from './shellListener'

export interface BackHandlers {
  /** Closes the topmost dialog; true when there was one. */
  closeOverlay: () => boolean
  /** Closes the canvas or steps back in it; true when it was open. */
  closeCanvas: () => boolean
  canGoBack: boolean
  goBack: () => void
  isChat: boolean
  goChat: () => void
  /** Puts the app into the background; the phone shell's own way unless given. */
  minimize?: () => void
}

/** One press of the phone's back button takes the first of these steps that applies. */
export function backButtonPolicy(
  handlers: BackHandlers,
): 'overlay' | 'canvas' | 'history' | 'minimize' | 'chat' {
  if (handlers.closeOverlay()) return 'overlay'
  if (handlers.closeCanvas()) return 'canvas'
  if (handlers.canGoBack) {
    handlers.goBack()
    return 'history'
  }
  if (handlers.isChat) {
    handlers.minimize?.()
    return 'minimize'
  }
  handlers.goChat()
  return 'chat'
}

/** Follows the phone's back button; `handlers` may answer `canGoBack` and `isChat` with getters. */
export function bindHardwareBack(handlers: BackHandlers): () => void {
  if (!isNative) return () => {}
  return listenToShell(async () => {
    const { App } = await import('@capacitor/app')
    const leaveApp = () => void App.minimizeApp().catch(() => App.exitApp().catch(() => {}))
    return App.addListener('backButton', () => {
      try {
        backButtonPolicy({ ...handlers, minimize: handlers.minimize ?? leaveApp })
      } catch (error) {
        reportFault(error) // the press has no effect; the next one may work.
      }
    })
  })
}
