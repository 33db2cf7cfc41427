/**
 * Limits what is only asked before a change is sent. Out of view the page may be closed at any time, so that the change
 * must go at once.
 */
export function whileInView(maxMs: number): AbortSignal {
  const wait = new AbortController()
  const end = () => wait.abort()
  setTimeout(end, maxMs)
  document.addEventListener('visibilitychange', end, { once: true, signal: wait.signal })
  if (document.visibilityState === 'hidden') end()
  return wait.signal
}
