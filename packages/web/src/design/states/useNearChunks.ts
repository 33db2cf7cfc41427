import { onScopeDispose, shallowReactive, watch } from 'vue'
import { lookAheadRoot } from '../scrollerOf'
import { useBreakpoint } from '../useBreakpoint'

/** So far above and below the visible area a list is drawn. */
const LOOK_AHEAD = '2000px 0px'

/** Chunks that wait to be drawn, of all lists on the page. */
const waiting = new Map<Element, () => void>()
let isFrameAsked = false

function distanceToView(chunk: Element) {
  const { top, bottom } = chunk.getBoundingClientRect()
  return Math.max(0, top - window.innerHeight, -bottom)
}

/** One chunk in a frame, the nearest first: a jump of the scroll bar must not draw them all in one long task. */
function drawInNextFrame() {
  if (isFrameAsked || waiting.size === 0) return
  isFrameAsked = true
  requestAnimationFrame(() => {
    isFrameAsked = false
    const [nearest] = [...waiting].sort(([one], [other]) => distanceToView(one) - distanceToView(other))
    if (!nearest) return
    const [chunk, draw] = nearest
    waiting.delete(chunk)
    draw()
    drawInNextFrame()
  })
}

/**
 * Tells which chunks of a long list are near enough to be drawn, and how tall the others were when last seen.
 * `chunks` gives their elements, each with its number in `data-chunk`; the first `eager` ones are drawn at once.
 */
export function useNearChunks(chunks: () => readonly HTMLElement[], eager: number) {
  const drawn = shallowReactive(new Set(Array.from({ length: eager }, (_, index) => index)))
  const heights = new Map<number, number>()
  const canObserve = typeof IntersectionObserver !== 'undefined'
  const observed = new Set<HTMLElement>()
  let observer: IntersectionObserver | undefined

  function follow({ target, isIntersecting, boundingClientRect }: IntersectionObserverEntry) {
    const index = Number((target as HTMLElement).dataset.chunk)
    if (isIntersecting) {
      if (!drawn.has(index)) waiting.set(target, () => drawn.add(index))
      return
    }
    waiting.delete(target)
    if (!drawn.has(index) || target.contains(document.activeElement)) return // an open editor keeps its text
    if (boundingClientRect.height > 0) heights.set(index, boundingClientRect.height)
    drawn.delete(index)
  }

  function forget(chunk: HTMLElement) {
    observer?.unobserve(chunk)
    observed.delete(chunk)
    waiting.delete(chunk)
  }

  /** To be called when chunks have come or gone. */
  function observeChunks() {
    if (!canObserve) return
    for (const chunk of observed) if (!chunk.isConnected) forget(chunk)
    for (const chunk of chunks()) {
      if (observed.has(chunk)) continue
      observer ??= new IntersectionObserver(
        (entries) => {
          entries.forEach(follow)
          drawInNextFrame()
        },
        // From above the list's own frame, which may scroll sideways.
        { root: lookAheadRoot(chunk.closest('main') ?? document.body), rootMargin: LOOK_AHEAD },
      )
      observer.observe(chunk)
      observed.add(chunk)
    }
  }

  function stop() {
    observed.forEach(forget)
    observer = undefined
  }
  onScopeDispose(stop)

  // With the width changes what scrolls, and how tall a chunk is.
  watch(
    useBreakpoint().isDesktop,
    () => {
      stop()
      heights.clear()
      observeChunks()
    },
    { flush: 'post' },
  )

  return {
    isDrawn: (index: number) => !canObserve || drawn.has(index),
    heightOf: (index: number) => heights.get(index),
    observeChunks,
  }
}
