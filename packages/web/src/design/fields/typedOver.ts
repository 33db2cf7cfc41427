import type { Directive } from 'vue'

/**
 * `v-typed-over` marks the proposal in a field when the field is entered, so that what is typed replaces it. The next
 * click sets the cursor.
 */
export const vTypedOver: Directive<HTMLElement> = {
  mounted(element) {
    let isEntering = false
    element.addEventListener('focusin', ({ target }) => mark(target))
    element.addEventListener('mousedown', ({ target }) => (isEntering = target !== document.activeElement))
    // Safari sets the cursor only after the focus.
    element.addEventListener('click', ({ target }) => isEntering && mark(target))
  },
}

function mark(field: EventTarget | null) {
  if (field instanceof HTMLInputElement && field.selectionStart === field.selectionEnd) field.select()
}
