import {
  cancelTip,
  hideTip,
  hideTipSoon,
  isTipOwner,
  isTipShown,
  keepTip,
  normalizeTip,
  showTip,
  showTipLater,
  type TipValue,
} from './tipBubble'

const HOVER_MS = 400
const LONG_PRESS_MS = 500
const STEADY_PX = 10 // a finger that moves further scrolls

const INTERACTIVE = [
  'button, a[href], input, select, textarea, summary',
  '[role=button], [role=link], [role=menuitem], [role=tab], [role=switch], [role=checkbox]',
].join(', ')

/** Explains an element on hover, on keyboard focus and on a long press. Returns what detaches it. */
export function attachTip(element: Element, value: () => TipValue): () => void {
  let pointerType = ''
  let wasLongPress = false
  let touchStart = { x: 0, y: 0 }
  let pressTimer: ReturnType<typeof setTimeout> | undefined

  const tip = () => normalizeTip(value())
  function show() {
    const shown = tip()
    if (shown) showTip(element, shown)
  }
  const cancelPress = () => clearTimeout(pressTimer)

  const handlers: { [type in keyof HTMLElementEventMap]?: (event: HTMLElementEventMap[type]) => void } = {
    pointerenter(event) {
      if (event.pointerType === 'touch' || !tip()) return
      keepTip()
      if (!isTipOwner(element)) showTipLater(show, isTipShown() ? 0 : HOVER_MS)
    },
    pointerleave(event) {
      if (event.pointerType === 'touch') return
      cancelTip()
      if (isTipOwner(element)) hideTipSoon()
    },
    focusin() {
      if (hasKeyboardFocus(element)) show()
    },
    focusout() {
      if (isTipOwner(element)) hideTip()
    },
    pointerdown(event) {
      pointerType = event.pointerType
      wasLongPress = false
      if (pointerType !== 'touch') {
        if (isTipOwner(element)) hideTip()
        cancelTip()
        return
      }
      touchStart = { x: event.clientX, y: event.clientY }
      cancelPress()
      pressTimer = setTimeout(() => {
        if (!tip()) return
        wasLongPress = true
        show()
      }, LONG_PRESS_MS)
    },
    pointermove(event) {
      if (Math.hypot(event.clientX - touchStart.x, event.clientY - touchStart.y) > STEADY_PX) cancelPress()
    },
    pointerup: cancelPress,
    pointercancel: cancelPress,
    contextmenu(event) {
      if (pointerType === 'touch' && tip()) event.preventDefault()
    },
  }

  function onClick(event: MouseEvent) {
    if (wasLongPress) {
      wasLongPress = false
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (pointerType === 'touch' && !element.matches(INTERACTIVE)) {
      if (isTipOwner(element)) hideTip()
      else show()
    }
  }

  const listening = new AbortController()
  const { signal } = listening
  for (const [type, handler] of Object.entries(handlers)) {
    element.addEventListener(type, handler as EventListener, { signal })
  }
  element.addEventListener('click', onClick as EventListener, { signal, capture: true })

  return () => {
    cancelPress()
    if (isTipOwner(element)) hideTip()
    listening.abort()
  }
}

/** An open tooltip follows its value. */
export function retargetTip(element: Element, value: TipValue) {
  if (!isTipOwner(element)) return
  const tip = normalizeTip(value)
  if (tip) showTip(element, tip)
  else hideTip()
}

function hasKeyboardFocus(element: Element) {
  try {
    return element.matches(':focus-visible')
  } catch {
    return true // a browser that can't tell
  }
}
