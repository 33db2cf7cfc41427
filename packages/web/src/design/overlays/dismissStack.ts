/**
 * Why a layer closed: Escape, a press or a focus outside it, something that scrolled, or its owner after a choice.
 */
export type DismissReason = 'escape' | 'outside' | 'blur' | 'scroll' | 'select'

export interface DismissLayer {
  /** Whether the node lies in the layer itself or in what opened it. */
  contains: (node: Node) => boolean
  dismiss: (reason: DismissReason) => void
  closeOnScroll: () => boolean
}

/** The open layers of the whole app, the latest last. */
const layers: DismissLayer[] = []
let listening: AbortController | null = null
let isMovingFocus = false
let lastKeydown: KeyboardEvent | null = null
const closingPresses = new WeakSet<Event>()

export function addLayer(layer: DismissLayer) {
  if (layers.includes(layer)) return
  layers.push(layer)
  if (!listening) listen()
}

export function removeLayer(layer: DismissLayer) {
  const index = layers.indexOf(layer)
  if (index >= 0) layers.splice(index, 1)
  if (layers.length > 0) return
  listening?.abort()
  listening = null
}

/** Moves the focus without closing anything for it, and without scrolling the page. */
export function moveFocus(element: HTMLElement) {
  isMovingFocus = true
  try {
    element.focus({ preventScroll: true })
  } finally {
    isMovingFocus = false
  }
}

/** Whether a keydown is still being dispatched: it would also act on an element that gets the focus now. */
export const isKeyOnItsWay = () => lastKeydown !== null && lastKeydown.eventPhase !== Event.NONE

/** Whether this `pointerdown` has closed a layer. Such a press must not close the sheet below as well. */
export const hasClosedLayer = (press: Event) => closingPresses.has(press)

function listen() {
  listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  document.addEventListener('keydown', onKeydown, options)
  document.addEventListener('pointerdown', onPointerdown, options)
  document.addEventListener(
    'focusin',
    (event) => {
      if (!isMovingFocus) dismissOutside(event.target, 'blur')
    },
    options,
  )
  document.addEventListener('scroll', (event) => dismissOutside(event.target, 'scroll'), {
    ...options,
    passive: true,
  })
}

function onKeydown(event: KeyboardEvent) {
  lastKeydown = event
  if (event.key !== 'Escape' || event.isComposing) return
  event.preventDefault()
  event.stopPropagation()
  layers.at(-1)?.dismiss('escape')
}

function onPointerdown(event: PointerEvent) {
  const before = layers.length
  dismissOutside(event.target, 'outside')
  if (layers.length < before) closingPresses.add(event)
}

/** From the top down, every layer closes until one holds the node: that one and those below stay. */
function dismissOutside(target: EventTarget | null, reason: 'outside' | 'blur' | 'scroll') {
  const node = target instanceof Node ? target : document.documentElement
  for (const layer of layers.toReversed()) {
    if (layer.contains(node)) return
    if (reason !== 'scroll' || layer.closeOnScroll()) layer.dismiss(reason)
  }
}
