/*
 * Ties the tooltip's listeners to the life of an element. They are attached once, on mounting, and
 * read the current tip from the shared state, so an update only replaces that state.
 */
import type { ObjectDirective } from 'vue'
import { attachTip, retargetTip } from './attachTip'
import { normalizeTip, type Tip, type TipValue } from './tipBubble'

interface TipState {
  tip: Tip | null
  release: () => void
}

const states = new WeakMap<HTMLElement, TipState>()

/** `v-tip="text"` explains an element; a record also names the side, or switches it off. */
export const tip: ObjectDirective<HTMLElement, TipValue> = {
  mounted(element, { value }) {
    element.removeAttribute('title') // the browser would show a second one
    const state: TipState = { tip: normalizeTip(value), release: () => {} }
    state.release = attachTip(element, () => state.tip && { text: state.tip.text, placement: state.tip.side })
    states.set(element, state)
  },
  updated(element, { value }) {
    element.removeAttribute('title')
    const state = states.get(element)
    if (!state) return
    const before = state.tip
    state.tip = normalizeTip(value)
    // A parent's new render may bind a new but equal record. Comparing text and side keeps an open
    // bubble from being placed anew each time.
    if (before?.text !== state.tip?.text || before?.side !== state.tip?.side) retargetTip(element, value)
  },
  beforeUnmount(element) {
    states.get(element)?.release()
    states.delete(element)
  },
}
