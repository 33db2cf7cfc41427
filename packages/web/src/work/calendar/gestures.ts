import { onScopeDispose } from 'vue'

export const LONG_PRESS_MS = 500
const STEADY_PX = 10

const SWIPE_MS = 700
const SWIPE_PX = 60
/** So many times further sideways than up or down. */
const SWIPE_FLATNESS = 1.5

/** Tells a press that is held, or a context menu, from a plain one. Gives the listeners for a day's element. */
export function useLongPress(on: { press(day: string): void; hold(day: string): void; canHold(): boolean }) {
  let start = { x: 0, y: 0 }
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The press has had its effect; the click or menu that follows it is no new one. */
  let hasFired = false

  const stop = () => clearTimeout(timer)
  onScopeDispose(stop)

  return (day: string) => ({
    pointerdown(event: PointerEvent) {
      hasFired = false
      stop()
      if (!on.canHold() || (event.pointerType === 'mouse' && event.button !== 0)) return
      start = { x: event.clientX, y: event.clientY }
      timer = setTimeout(() => {
        hasFired = true
        on.hold(day)
      }, LONG_PRESS_MS)
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > STEADY_PX) stop()
    },
    pointerup: stop,
    pointerleave: stop,
    pointercancel: stop,
    // Its click would fall on what has opened under the finger, and may close it.
    touchend: (event: TouchEvent) => hasFired && event.preventDefault(),
    // A held press without a click of its own must not swallow a later Enter.
    keydown: () => (hasFired = false),
    click() {
      if (!hasFired) on.press(day)
      hasFired = false
    },
    contextmenu(event: MouseEvent) {
      if (!on.canHold()) return
      event.preventDefault()
      stop() // some phones open their menu before our time is up
      if (!hasFired) on.hold(day)
      hasFired = false
    },
  })
}

/** Whether a finger that lands here may be meant to scroll something sideways, such as the team's timeline. */
function scrollsSideways(target: EventTarget | null, root: EventTarget | null): boolean {
  if (!(target instanceof Element) || target === root) return false
  const isWider = target.scrollWidth > target.clientWidth
  return (
    (isWider && /auto|scroll/.test(getComputedStyle(target).overflowX)) ||
    scrollsSideways(target.parentElement, root)
  )
}

/** A quick stroke of one finger: to the left it steps on, to the right back. */
export function sideSwipe(step: (direction: 1 | -1) => void) {
  let start: { x: number; y: number; at: number } | undefined

  return {
    begin({ touches, target, currentTarget }: TouchEvent) {
      const finger = touches.length === 1 && !scrollsSideways(target, currentTarget) ? touches[0] : undefined
      start = finger && { x: finger.clientX, y: finger.clientY, at: Date.now() }
    },
    end({ changedTouches }: TouchEvent) {
      const [from, finger] = [start, changedTouches[0]]
      start = undefined
      if (!from || !finger || Date.now() - from.at >= SWIPE_MS) return
      const [dx, dy] = [finger.clientX - from.x, finger.clientY - from.y]
      if (Math.abs(dx) > Math.max(SWIPE_PX, SWIPE_FLATNESS * Math.abs(dy))) step(dx < 0 ? 1 : -1)
    },
  }
}
