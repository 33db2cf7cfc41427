import { onScopeDispose, type Ref } from 'vue'
import type { Router } from 'vue-router'

/** How long a restored screen may still grow to the height it had. */
const GROWING_MS = 2_000

const entryOf = () => Number(window.history.state?.position ?? 0)

/**
 * On the desktop the main area scrolls, not the window, so the browser can't bring a list back to its place. This
 * does: back and forward return to where the user was, another screen begins at its top, and a changed query or the
 * way from chat to chat leaves the place alone.
 */
export function useMainScroll(router: Router, main: Ref<HTMLElement | null>) {
  const places = new Map<number, number>()
  let entry = entryOf()
  let isHistoryStep = false
  let stopGrowing = () => {}

  function scrollWhenTallEnough(area: HTMLElement, top: number) {
    const reach = () => {
      area.scrollTop = top
      return Math.abs(area.scrollTop - top) < 2
    }
    if (reach()) return
    const observer = new ResizeObserver(() => reach() && stopGrowing())
    for (const child of area.children) observer.observe(child)
    const timer = setTimeout(() => stopGrowing(), GROWING_MS)
    const events = ['wheel', 'touchstart', 'keydown'] as const
    stopGrowing = () => {
      observer.disconnect()
      clearTimeout(timer)
      for (const event of events) area.removeEventListener(event, stopGrowing)
      stopGrowing = () => {}
    }
    for (const event of events) area.addEventListener(event, stopGrowing, { passive: true }) // the user scrolls now
  }

  const onHistoryStep = () => void (isHistoryStep = true)
  window.addEventListener('popstate', onHistoryStep)

  const releases = [
    router.beforeEach(() => stopGrowing()),
    router.afterEach((to, from, failure) => {
      const wasHistoryStep = isHistoryStep
      isHistoryStep = false
      if (failure) return
      // The former screen is still drawn. Asking for its place forces a layout, so only when its entry is left.
      if (main.value && entry !== entryOf()) places.set(entry, main.value.scrollTop)
      entry = entryOf()
      const place = wasHistoryStep ? places.get(entry) : undefined
      const keepsScroll = to.path === from.path || (to.meta.chat && from.meta.chat)
      if (place === undefined && keepsScroll) return
      requestAnimationFrame(() => {
        if (main.value) scrollWhenTallEnough(main.value, place ?? 0)
      })
    }),
  ]
  onScopeDispose(() => {
    stopGrowing()
    window.removeEventListener('popstate', onHistoryStep)
    for (const release of releases) release()
  })
}
