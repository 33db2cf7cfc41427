import type { App } from 'vue'
import { errorMessage, isAbortError } from '@/api/errors'
import { setFaultHandler } from '@/platform/failures'
import { useToast } from '@/stores/toasts'

/** Where every error ends that nobody has expected: the console gets the cause, the user one sentence. */
export function handleFault(error: unknown) {
  if (isAbortError(error)) return
  console.error(error)
  const toast = useToast()
  const text = errorMessage(error)
  if (!toast.toasts.some((shown) => shown.text === text)) toast.error(text)
}

export function installErrorHandler(app: App) {
  setFaultHandler(handleFault)
  app.config.errorHandler = handleFault
  window.addEventListener('unhandledrejection', (event) => {
    event.preventDefault() // else the browser logs it a second time
    handleFault(event.reason)
  })
  window.addEventListener('error', (event) => {
    if (!event.error) return // a notice of the browser or an error of an extension
    event.preventDefault()
    handleFault(event.error)
  })
}
