import type { FormField } from '@vandrel/shared'
import type { InputHTMLAttributes } from 'vue'

type Keyboard = Pick<InputHTMLAttributes, 'inputmode' | 'autocapitalize' | 'autocomplete'>

/** The phone's keyboard for a one-line text; what it is for only shows in the field's name. */
export function keyboardFor({ key, type }: Pick<FormField, 'key' | 'type'>): Keyboard {
  if (type === 'person') return { autocomplete: 'off', autocapitalize: 'words' }
  if (/e_?mail/i.test(key)) return { inputmode: 'email', autocapitalize: 'none' }
  return /telefon|handy|mobil|phone/i.test(key) ? { inputmode: 'tel' } : {}
}
