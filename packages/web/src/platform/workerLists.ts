/** A header of the lists that the service worker keeps: when the server gave them, in milliseconds. */
export const KEPT_AT = 'X-Zandro-Cached-At'

/** The service worker keeps the lists of the main screens, for a line that breaks. Now they are no longer true. */
export function dropWorkerLists() {
  try {
    navigator.serviceWorker?.controller?.postMessage({ type: 'CLEAR_API_CACHE' })
  } catch {
    // Without a worker there are none.
  }
}
