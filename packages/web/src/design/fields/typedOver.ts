import type { Directive } from 'vue'

/**
 * `v-typed-over` marks the proposal in a field when the field is entered, so that what is typed replaces it. The next
 * click sets the cursor.
 */
export const vTypedOver: Directive<HTMLElement> = {
  mounted(element) {
    let isEntered = false
    element.addEventListener('focusin', ({ target }) => {
      isEntered = true
      mark(target)
    })
    // Safari sets the cursor only after the focus.
    element.addEventListener('click', ({ target }) => {
      if (isEntered) mark(target)
      isEntered = false
    })
  },
}

function mark(field: EventTarget | null) {
  if (field instanceof HTMLInputElement && field.selectionStart === field.selectionEnd) field.select()
}
