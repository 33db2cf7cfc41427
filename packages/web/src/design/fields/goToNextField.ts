import { isCoarsePointer } from '@/platform/environment'

const FIELDS = 'input:enabled, textarea:enabled, [role=combobox]:enabled'

/** On a phone's keyboard, the key below a text leads on. It is an Enter, and would send the form off half filled in. */
document.addEventListener('keydown', (event) => {
  const { target, key, isComposing, defaultPrevented } = event
  if (key !== 'Enter' || isComposing || defaultPrevented || !isCoarsePointer()) return
  if (!(target instanceof HTMLInputElement) || !target.form) return
  const isNext = target.enterKeyHint === 'next'
  if (target.enterKeyHint && !isNext) return
  const fields = [...target.form.querySelectorAll<HTMLElement>(FIELDS)]
  const next = fields.slice(fields.indexOf(target) + 1).find((field) => field.tabIndex >= 0)
  if (!next && !isNext) return
  event.preventDefault()
  if (next) next.focus()
  else target.blur() // the keyboard makes room for the button
})
