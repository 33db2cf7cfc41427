import { isCoarsePointer } from '@/platform/environment'

const FIELDS = 'input:enabled, textarea:enabled, [role=combobox]:enabled'

/** The "next" key of a phone's keyboard is an Enter, which would send the form off half filled in. */
export function goToNextField(event: KeyboardEvent) {
  const { target, isComposing, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.enterKeyHint !== 'next') return
  if (isComposing || defaultPrevented || !isCoarsePointer()) return
  event.preventDefault()
  const fields = [...(target.form?.querySelectorAll<HTMLElement>(FIELDS) ?? [])]
  const next = fields.slice(fields.indexOf(target) + 1).find((field) => field.tabIndex >= 0)
  if (next) next.focus()
  else target.blur() // the keyboard makes room for the button
}
