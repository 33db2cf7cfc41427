import type { Directive } from 'vue'

const HOLD_MS = 480
const SLACK_PX = 10
const VIBRATION_MS = 12

type LongPressHandler = ((event: PointerEvent) => void) | null | undefined

const EVENTS = [
  'pointerdown',
  'pointermove',
  'pointerup',
  'pointercancel',
  'pointerleave',
  'touchend',
  'contextmenu',
]

/** One object listens to all events of an element: a list has a thousand of them. */
class LongPress implements EventListenerObject {
  handler: LongPressHandler
  #start: PointerEvent | undefined
  #timer: ReturnType<typeof setTimeout> | undefined
  #hasFired = false

  handleEvent(event: Event) {
    if (event.type === 'pointerdown') this.#begin(event as PointerEvent)
    else if (event.type === 'pointermove') this.#follow(event as PointerEvent)
    else if (event.type === 'click') this.#swallow(event)
    else if (event.type === 'touchend') this.#spareWhatOpened(event)
    else if (event.type !== 'contextmenu') this.cancel()
    else if (this.#start || this.#hasFired) event.preventDefault()
  }

  cancel() {
    clearTimeout(this.#timer)
    this.#start = undefined
  }

  #begin(event: PointerEvent) {
    // Not every phone sends a click after a long press; the next tap must not pay for that.
    this.#hasFired = false
    this.cancel()
    if (event.pointerType === 'mouse' || !this.handler) return
    this.#start = event
    this.#timer = setTimeout(() => {
      this.#start = undefined
      this.#hasFired = true
      navigator.vibrate?.(VIBRATION_MS)
      this.handler?.(event)
    }, HOLD_MS)
  }

  #follow({ clientX, clientY }: PointerEvent) {
    if (!this.#start) return
    const distance = Math.max(
      Math.abs(clientX - this.#start.clientX),
      Math.abs(clientY - this.#start.clientY),
    )
    if (distance > SLACK_PX) this.cancel()
  }

  /** The click would fall on what has opened under the finger. */
  #spareWhatOpened(end: Event) {
    if (this.#hasFired) end.preventDefault()
    this.#hasFired = false
  }

  #swallow(click: Event) {
    if (!this.#hasFired) return
    this.#hasFired = false
    click.preventDefault()
    click.stopImmediatePropagation()
  }
}

const presses = new WeakMap<Element, LongPress>()

/** Calls the handler when a finger or pen rests on the element. The click that follows is swallowed. */
export const vLongPress: Directive<HTMLElement, LongPressHandler> = {
  mounted(element, { value }) {
    const press = new LongPress()
    press.handler = value
    presses.set(element, press)
    for (const type of EVENTS) element.addEventListener(type, press)
    element.addEventListener('click', press, true)
  },
  updated(element, { value }) {
    const press = presses.get(element)
    if (press) press.handler = value
  },
  unmounted(element) {
    const press = presses.get(element)
    if (!press) return
    press.cancel()
    for (const type of EVENTS) element.removeEventListener(type, press)
    element.removeEventListener('click', press, true)
  },
}
