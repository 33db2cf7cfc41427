/** A header of the lists that the service worker keeps: when the server gave them, in milliseconds. */
export const KEPT_AT = 'X-Zandro-Cached-At'

function tellWorker(type: string) {
  try {
    navigator.serviceWorker?.controller?.postMessage({ type })
  } catch {
    // Without a worker there are no lists.
  }
}

/** The service worker keeps the lists of the main screens, for a line that breaks. Now they are no longer true. */
export const dropWorkerLists = () => tellWorker('CLEAR_API_CACHE')

/** The server has newer ones. Those that are kept still count where it can't be reached. */
export const outdateWorkerLists = () => tellWorker('LISTS_OUTDATED')
