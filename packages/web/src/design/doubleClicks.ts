import { swallowClick } from './press'

const CONTROLS = 'a, button, input, select, textarea, summary, label, [role="option"], [role="row"]'
/** Two quick fingers on neighbouring keys count as a double click, too. */
const STEADY_PX = 12
/** Phones count each tap as a first one. */
const DOUBLE_TAP_MS = 350

const secondTaps = new WeakSet<Event>()

/** Whether a press is the second half of a double click or double tap, or comes even later in a quick row. */
export const isRepeatedPress = (event: MouseEvent) => event.detail > 1 || secondTaps.has(event)

/** The same for Enter, which presses on as long as it is held: by then the focus may be on another row's button. */
export const ignoreHeldKey = (event: KeyboardEvent) => event.repeat && event.preventDefault()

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
  const isAtSamePlace = ({ clientX, clientY }: MouseEvent) =>
    Math.hypot(clientX - place.x, clientY - place.y) <= STEADY_PX
  const markSecondTap = (event: MouseEvent) =>
    isAtSamePlace(event) && event.timeStamp - pressedAt < DOUBLE_TAP_MS && secondTaps.add(event)
  document.addEventListener(
    'pointerdown',
    (event) => {
      isTap = event.pointerType !== 'mouse'
      markSecondTap(event) // for what acts before the click
    },
    { capture: true, passive: true },
  )
  document.addEventListener(
    'click',
    (event) => {
      if (event.detail === 0) return // by a key or a script
      const control = controlAt(event.target)
      if (isTap) markSecondTap(event)
      if (isRepeatedPress(event) && isAtSamePlace(event) && control !== pressed) swallowClick(event)
      pressed = control
      place = { x: event.clientX, y: event.clientY }
      pressedAt = event.timeStamp
    },
    { capture: true },
  )
}
