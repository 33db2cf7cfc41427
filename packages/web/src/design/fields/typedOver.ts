import type { Directive } from 'vue'
import { isOnlyWindowLeft } from '@/platform/environment'

/**
 * `v-typed-over` marks the proposal in a field when the field is entered, so that what is typed replaces it. The next
 * click sets the cursor. Whoever comes back from another window types on.
 */
export const vTypedOver: Directive<HTMLElement> = {
  mounted(element) {
    let isEntering = false
    let isComingBack = false
    element.addEventListener('focusout', (event) => (isComingBack = isOnlyWindowLeft(event)))
    element.addEventListener('focusin', ({ target }) => isComingBack || mark(target))
    element.addEventListener('mousedown', ({ target }) => (isEntering = target !== document.activeElement))
    // Safari sets the cursor only after the focus.
    element.addEventListener('click', ({ target }) => isEntering && mark(target))
  },
}

function mark(field: EventTarget | null) {
  if (field instanceof HTMLInputElement && field.selectionStart === field.selectionEnd) field.select()
}
