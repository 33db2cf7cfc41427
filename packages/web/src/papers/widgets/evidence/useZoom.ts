import { nextTick, ref, watch, type Ref } from 'vue'
import { clampZoom } from './geometry'

const STEP = 1.25
const SMALLEST_CHANGE = 0.005
const WHEEL_RATE = 0.0025

/** In the coordinates of the window. */
interface Point {
  x: number
  y: number
}

function fingersOf({ touches }: TouchEvent) {
  const [a, b] = [touches[0], touches[1]]
  if (!a || !b || touches.length !== 2) return null
  return {
    distance: Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY),
    middle: { x: (a.clientX + b.clientX) / 2, y: (a.clientY + b.clientY) / 2 },
  }
}

/** Zooms the `stack` of pages within its `scroller`: by steps, by Ctrl or Cmd with the wheel, and by two fingers. */
export function useZoom(
  scroller: Readonly<Ref<HTMLElement | null>>,
  stack: Readonly<Ref<HTMLElement | null>>,
) {
  const zoom = ref(1)
  let pinch: { distance: number; middle: Point; zoom: number } | null = null

  /** What lies under `focus`, by default the middle of the view, stays there. */
  async function zoomTo(wanted: number, focus?: Point) {
    const [view, pages] = [scroller.value, stack.value]
    const next = clampZoom(wanted)
    if (!view || !pages || Math.abs(next - zoom.value) < SMALLEST_CHANGE) return

    const { left, top } = view.getBoundingClientRect()
    const { x, y } = focus ?? { x: left + view.clientWidth / 2, y: top + view.clientHeight / 2 }
    const before = pages.getBoundingClientRect()
    zoom.value = next
    await nextTick()
    const after = pages.getBoundingClientRect()
    view.scrollLeft += after.left + ((x - before.left) / before.width) * after.width - x
    view.scrollTop += after.top + ((y - before.top) / before.height) * after.height - y
  }

  function onWheel(event: WheelEvent) {
    if (!event.ctrlKey && !event.metaKey) return
    event.preventDefault()
    void zoomTo(zoom.value * Math.exp(-WHEEL_RATE * event.deltaY), { x: event.clientX, y: event.clientY })
  }

  function startPinch(event: TouchEvent) {
    const fingers = fingersOf(event)
    if (!fingers || !stack.value) return
    pinch = { ...fingers, zoom: zoom.value }
    const { left, top } = stack.value.getBoundingClientRect()
    stack.value.style.transformOrigin = `${fingers.middle.x - left}px ${fingers.middle.y - top}px`
  }

  /** The pages are only scaled as a picture; laying out and drawing them wait until the fingers lift. */
  function movePinch(event: TouchEvent) {
    const fingers = fingersOf(event)
    if (!pinch || !fingers || !stack.value) return
    if (event.cancelable) event.preventDefault()
    if (pinch.distance && fingers.distance)
      pinch.zoom = clampZoom((zoom.value * fingers.distance) / pinch.distance)
    stack.value.style.transform = `scale(${pinch.zoom / zoom.value})`
  }

  function endPinch({ touches }: TouchEvent) {
    if (!pinch || touches.length >= 2) return
    stack.value?.style.removeProperty('transform')
    void zoomTo(pinch.zoom, pinch.middle)
    pinch = null
  }

  // Only while pages are shown: over a text, these gestures stay the browser's.
  watch(stack, (pages, _former, onCleanup) => {
    const view = scroller.value
    if (!pages || !view) return
    const listening = new AbortController()
    const { signal } = listening
    view.addEventListener('wheel', onWheel, { passive: false, signal })
    view.addEventListener('touchmove', movePinch, { passive: false, signal })
    view.addEventListener('touchstart', startPinch, { passive: true, signal })
    view.addEventListener('touchend', endPinch, { passive: true, signal })
    view.addEventListener('touchcancel', endPinch, { passive: true, signal })
    onCleanup(() => listening.abort())
  })

  return {
    zoom,
    zoomIn: () => zoomTo(zoom.value * STEP),
    zoomOut: () => zoomTo(zoom.value / STEP),
    zoomFit: () => zoomTo(1),
  }
}
