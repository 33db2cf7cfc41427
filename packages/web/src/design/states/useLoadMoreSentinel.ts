import { toValue, watch, type MaybeRefOrGetter } from 'vue'
import { lookAheadRoot } from '../scrollerOf'
import { useBreakpoint } from '../useBreakpoint'

interface SentinelOptions {
  enabled?: MaybeRefOrGetter<boolean>
  /** How far ahead of the visible area the marker counts as reached. */
  margin?: string
}

/**
 * Asks for the next page when the marker at the end of a list comes near. A fresh observer reports at once, so pages
 * keep coming until the marker is out of reach.
 */
export function useLoadMoreSentinel(
  marker: MaybeRefOrGetter<Element | null | undefined>,
  loadMore: () => void,
  { enabled = true, margin = '700px 0px' }: SentinelOptions = {},
) {
  const { isDesktop } = useBreakpoint() // with the width changes what scrolls

  watch(
    [() => toValue(marker), () => toValue(enabled), isDesktop],
    ([element, isEnabled], _before, onCleanup) => {
      if (!element || !isEnabled || typeof IntersectionObserver === 'undefined') return
      const observer = new IntersectionObserver(
        (entries) => {
          if (entries.some((entry) => entry.isIntersecting)) loadMore()
        },
        { root: lookAheadRoot(element), rootMargin: margin },
      )
      observer.observe(element)
      onCleanup(() => observer.disconnect())
    },
    { immediate: true, flush: 'post' },
  )
}
