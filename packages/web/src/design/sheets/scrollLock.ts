let locks = 0

/** Holds the page still; every lock needs its own release. */
export function acquireScrollLock() {
  locks += 1
  if (locks > 1) return
  const { style, clientWidth } = document.documentElement
  // The room of a visible scroll bar stays, or the page behind would jump.
  if (window.innerWidth > clientWidth) style.scrollbarGutter = 'stable'
  style.overflow = 'hidden'
}

export function releaseScrollLock() {
  locks = Math.max(0, locks - 1)
  if (locks > 0) return
  const { style } = document.documentElement
  style.overflow = ''
  style.scrollbarGutter = ''
}
