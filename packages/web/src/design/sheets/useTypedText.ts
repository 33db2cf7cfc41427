const SEARCHES = '[type="search"], [enterkeyhint="search"], [role="combobox"]'

const textOf = (field: HTMLElement) =>
  ('value' in field ? String(field.value) : (field.textContent ?? '')).trim()

/** Tells whether a form holds text that the user has typed. What stands in search fields and pickers is no such text. */
export function useTypedText() {
  /** The fields that were typed into, with what had stood there. */
  const typed = new Map<HTMLElement, string>()

  function onBeforeinput({ target }: Event) {
    if (!(target instanceof HTMLElement) || typed.has(target)) return
    if (!target.matches(SEARCHES)) typed.set(target, textOf(target))
  }

  /** Fields that have gone or are locked were sent. */
  const holdsTypedText = () =>
    [...typed].some(([field, before]) => {
      const text = textOf(field)
      return text && text !== before && field.isConnected && !field.matches(':disabled')
    })

  return { onBeforeinput, holdsTypedText, forgetTyped: () => typed.clear() }
}
