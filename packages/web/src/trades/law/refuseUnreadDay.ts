/**
 * Why a form can't be sent while one of its days can't be read; null when all can. Such a field has no value or an
 * older one, so the deadline would follow from another day than the one on the screen.
 */
export function refuseUnreadDay(form: HTMLElement | null): string | null {
  const field = form?.querySelector<HTMLElement>('[aria-invalid="true"]')
  field?.focus()
  return field ? 'Ein Datum kann ich nicht lesen. Prüf es noch einmal.' : null
}
