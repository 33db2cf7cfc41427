import type { Directive } from 'vue'
import { prefersReducedMotion } from '@/platform/environment'

const DEFAULT_SCALE = 0.97
const EASING = 'cubic-bezier(0.2, 0.8, 0.2, 1)'
const PRESS_MS = 120
const RELEASE_MS = 180

interface PressState {
  /** Size while pressed; none when the feedback is switched off. */
  scale?: number
  held?: Animation
  stop: () => void
}

const states = new WeakMap<Element, PressState>()

/**
 * Lets an element give way under the finger. `v-press` scales to 0.97,
 * `v-press="0.94"` to another size, `v-press="false"` not at all.
 */
export const vPress: Directive<HTMLElement | SVGElement, unknown> = {
  mounted(element, { value }) {
    const onDown = (event: Event) => pressDown(element, event as PointerEvent)
    const onEnd = () => release(element)
    const ends = ['pointerup', 'pointercancel', 'pointerleave']
    element.addEventListener('pointerdown', onDown, { passive: true })
    ends.forEach((type) => element.addEventListener(type, onEnd, { passive: true }))
    states.set(element, {
      scale: scaleOf(value),
      stop() {
        element.removeEventListener('pointerdown', onDown)
        ends.forEach((type) => element.removeEventListener(type, onEnd))
      },
    })
  },
  updated(element, { value }) {
    const state = states.get(element)
    if (state) state.scale = scaleOf(value)
  },
  unmounted(element) {
    const state = states.get(element)
    state?.held?.cancel()
    state?.stop()
    states.delete(element)
  },
}

function scaleOf(value: unknown): number | undefined {
  if (value === false) return undefined
  return typeof value === 'number' && value > 0 && value <= 1 ? value : DEFAULT_SCALE
}

function canAnimate(element: Element): boolean {
  return typeof element.animate === 'function' && !prefersReducedMotion()
}

function isInactive(element: Element): boolean {
  return (
    (element as HTMLButtonElement).disabled === true ||
    element.getAttribute('aria-disabled') === 'true' ||
    element.classList.contains('is-inactive')
  )
}

function pressDown(element: Element, event: PointerEvent): void {
  const state = states.get(element)
  if (!state?.scale || event.button !== 0 || isInactive(element) || !canAnimate(element)) return
  state.held?.cancel()
  // Animates `scale`, not `transform`, so that the element's own transform is kept.
  state.held = element.animate(
    { scale: [1, state.scale] },
    { duration: PRESS_MS, easing: EASING, fill: 'forwards' },
  )
}

function release(element: Element): void {
  const state = states.get(element)
  const held = state?.held
  if (!state || !held) return
  state.held = undefined
  if (canAnimate(element)) {
    const back = element.animate(
      { scale: [state.scale ?? DEFAULT_SCALE, 1] },
      { duration: RELEASE_MS, easing: EASING },
    )
    back.finished.then(
      () => back.cancel(),
      () => {}, // already cancelled
    )
  }
  held.cancel()
}

/** Stops a click on an inactive control in the capture phase, before a link, form or listener gets it. */
export function swallowClick(event: Event): void {
  event.preventDefault()
  event.stopImmediatePropagation()
}
