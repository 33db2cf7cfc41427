const SEARCHES = '[type="search"], [enterkeyhint="search"], [role="combobox"]'
/** What is chosen in their calendar or list is written into their field, as if it had been typed. */
const DATES = '.e-date, .e-time'

const textOf = (field: HTMLElement) =>
  ('value' in field ? String(field.value) : (field.textContent ?? '')).trim()

/** Tells whether a form holds text that the user has typed. What stands in search fields and pickers is no such text. */
export function useTypedText() {
  /** The fields that were typed into, with what had stood there. */
  const typed = new Map<HTMLElement, string>()

  function watchField(field: HTMLElement | null | undefined) {
    if (field && !typed.has(field)) typed.set(field, textOf(field))
  }
  const dateFieldOf = ({ target }: Event) =>
    target instanceof Element ? target.closest(DATES)?.querySelector('input') : null
  const watchDateField = (event: Event) => watchField(dateFieldOf(event))

  const typingHandlers = {
    beforeinput({ target }: Event) {
      if (target instanceof HTMLElement && !target.matches(SEARCHES)) watchField(target)
    },
    pointerdown: watchDateField,
    keydown: watchDateField,
  }

  /** Fields that have gone or are locked were sent. */
  const holdsTypedText = () =>
    [...typed].some(([field, before]) => {
      const text = textOf(field)
      return text && text !== before && field.isConnected && !field.matches(':disabled')
    })

  return { typingHandlers, holdsTypedText, forgetTyped: () => typed.clear() }
}
