const MODALS = '[role="dialog"][aria-modal="true"], [role="alertdialog"]'

/** Asks the topmost modal to close, the way the keyboard does; one that must not be dismissed stays. */
export function closeTopDialog(page: Document | undefined = globalThis.document): boolean {
  const top = [...(page?.querySelectorAll(MODALS) ?? [])].at(-1)
  top?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
  return top !== undefined
}

/** The router notes in each history entry which one came before it. */
export function canGoBackInHistory(): boolean {
  try {
    return Boolean(window.history.state?.back)
  } catch {
    return false
  }
}
