/*
 * Runs the one tooltip bubble that all elements share, with module variables for its owner, its
 * two timers and its window listeners. Showing fills the bubble, measures and places it, and only
 * then makes the element its owner; hiding undoes this and stops the listeners. Both first clear
 * the two timers, so a pending show or hide can't act on a newer state.
 */
import { anchorRect } from '@/design/overlays/anchor'
import { placeFloating, visibleViewport } from '@/design/overlays/placeFloating'
import './tip.css'

export interface TipRecord {
  text?: string | null
  placement?: 'top' | 'bottom'
  disabled?: boolean
}

/** What a caller binds; without a text there is no tooltip. */
export type TipValue = string | TipRecord | null | undefined

export interface Tip {
  text: string
  side: 'top' | 'bottom'
}

const ID = 'e-tip'
const HIDE_MS = 100

let bubble: HTMLElement | null = null
/** The element that the bubble explains now. */
let owner: Element | null = null
let showTimer: ReturnType<typeof setTimeout> | undefined
let hideTimer: ReturnType<typeof setTimeout> | undefined
let listening: AbortController | null = null

export function normalizeTip(value: TipValue): Tip | null {
  const {
    text,
    placement = 'top',
    disabled,
  }: TipRecord = typeof value === 'string' ? { text: value } : (value ?? {})
  // An empty text counts as none, and a side other than 'top' becomes 'bottom'.
  return text && !disabled ? { text, side: placement === 'top' ? 'top' : 'bottom' } : null
}

export const isTipOwner = (element: Element) => owner === element
export const isTipShown = () => owner !== null
export const keepTip = () => clearTimeout(hideTimer)
export const cancelTip = () => clearTimeout(showTimer)

export function showTipLater(show: () => void, wait: number) {
  // Only one show can be pending: the element entered last wins.
  cancelTip()
  showTimer = setTimeout(show, wait)
}

export function hideTipSoon() {
  keepTip()
  hideTimer = setTimeout(hideTip, HIDE_MS)
}

export function showTip(element: Element, { text, side }: Tip) {
  cancelTip()
  keepTip()
  if (owner && owner !== element) describe(owner, false)
  // A bubble that was taken out of the document is replaced, since it could be neither seen nor
  // measured.
  const tip = (bubble = bubble?.isConnected ? bubble : createBubble())
  tip.textContent = text

  const anchor = anchorRect(element)
  if (!anchor) return
  // Measured after the text is set, because the size depends on it.
  const size = { width: tip.offsetWidth, height: tip.offsetHeight }
  // Placing at the start of this box centres the bubble: for an anchor at 100 that is 40 wide and
  // a bubble of 120, left is 100 + (40 - 120) / 2 = 60.
  const centred = { ...anchor, left: anchor.left + (anchor.width - size.width) / 2, width: size.width }
  const place = placeFloating(centred, size, visibleViewport(), `${side}-start`)
  tip.style.left = `${place.left}px`
  tip.style.top = `${place.top}px`
  tip.dataset.side = place.placement.split('-')[0]

  owner = element
  describe(element, true)
  tip.classList.add('is-open')
  listen()
}

export function hideTip() {
  cancelTip()
  keepTip()
  listening?.abort()
  listening = null
  if (owner) describe(owner, false)
  owner = null
  bubble?.classList.remove('is-open')
}

function createBubble() {
  const tip = document.createElement('div')
  tip.id = ID
  tip.className = 'e-tip'
  tip.role = 'tooltip'
  // The pointer may move from the element onto the bubble: entering it within HIDE_MS stops the
  // pending hide.
  tip.addEventListener('pointerenter', keepTip)
  tip.addEventListener('pointerleave', hideTipSoon)
  document.body.append(tip)
  return tip
}

/** The bubble becomes one of the element's descriptions; those of others stay. */
function describe(element: Element, isDescribed: boolean) {
  // With 'hint e-tip', switching off leaves 'hint'. Filtering the ID out first also keeps it from
  // being listed twice when the same element is shown again.
  const others = (element.getAttribute('aria-describedby') ?? '').split(/\s+/).filter((id) => id && id !== ID)
  const ids = isDescribed ? [...others, ID] : others
  if (ids.length > 0) element.setAttribute('aria-describedby', ids.join(' '))
  else element.removeAttribute('aria-describedby')
}

function listen() {
  // Showing again while open, for a new text or another owner, keeps the listeners; they read
  // `owner` when an event comes.
  if (listening) return
  listening = new AbortController()
  // Scroll events of inner containers don't bubble, so only capturing lets the window hear them.
  const options = { capture: true, signal: listening.signal }
  const hideFor = ({ target }: Event) => {
    const isOwn = target instanceof Node && (owner?.contains(target) || bubble?.contains(target))
    if (!isOwn) hideTip()
  }
  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || event.isComposing) return
      event.stopImmediatePropagation() // this press closes nothing else
      hideTip()
    },
    options,
  )
  window.addEventListener('pointerdown', hideFor, options)
  window.addEventListener('scroll', hideFor, { ...options, passive: true })
}
