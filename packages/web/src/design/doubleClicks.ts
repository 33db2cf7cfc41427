import { swallowClick } from './press'

const CONTROLS = 'a, button, input, select, textarea, summary, label, [role="option"], [role="row"]'
/** Two quick fingers on neighbouring keys count as a double click, too. */
const STEADY_PX = 12
/** Phones count each tap as a first one. */
const DOUBLE_TAP_MS = 350

const secondTaps = new WeakSet<Event>()

/** Whether a press is the second half of a double click or double tap, or comes even later in a quick row. */
export const isRepeatedPress = (event: MouseEvent) => event.detail > 1 || secondTaps.has(event)

/** The control that a click is for, whichever of its parts was hit. */
function controlAt(target: EventTarget | null): EventTarget | null {
  const control = target instanceof Element ? target.closest(CONTROLS) : null
  return (control instanceof HTMLLabelElement && control.control) || control || target
}

/**
 * Ends a double click on what it began on. Many people press everything twice, and the first press has often opened
 * a sheet, closed a menu or taken a row away: the second would act on whatever lies there now.
 */
export function keepDoubleClicksTogether(): void {
  let pressed: EventTarget | null = null
  let place = { x: 0, y: 0 }
  let pressedAt = -Infinity
  let isTap = false
  document.addEventListener('pointerdown', ({ pointerType }) => (isTap = pointerType !== 'mouse'), {
    capture: true,
    passive: true,
  })
  document.addEventListener(
    'click',
    (event) => {
      if (event.detail === 0) return // by a key or a script
      const control = controlAt(event.target)
      const { clientX: x, clientY: y } = event
      const isSamePlace = Math.hypot(x - place.x, y - place.y) <= STEADY_PX
      if (isTap && isSamePlace && event.timeStamp - pressedAt < DOUBLE_TAP_MS) secondTaps.add(event)
      if (isRepeatedPress(event) && isSamePlace && control !== pressed) swallowClick(event)
      pressed = control
      place = { x, y }
      pressedAt = event.timeStamp
    },
    { capture: true },
  )
}
