/** Runs the callback when the page has nothing better to do, at the latest after 2 s. */
export function runWhenIdle(callback: () => void) {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(callback, { timeout: 2_000 })
  else setTimeout(callback, 200)
}
