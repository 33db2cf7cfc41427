/** The service worker keeps the lists of the main screens, for a line that breaks. Now they are no longer true. */
export function dropWorkerLists() {
  try {
    navigator.serviceWorker?.controller?.postMessage({ type: 'CLEAR_API_CACHE' })
  } catch {
    // Without a worker there are none.
  }
}
