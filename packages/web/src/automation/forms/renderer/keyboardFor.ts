import type { FormField } from '@vandrel/shared'
import type { InputHTMLAttributes } from 'vue'

type Keyboard = Pick<InputHTMLAttributes, 'inputmode' | 'autocapitalize' | 'autocomplete'>

/** The phone's keyboard for a one-line entry; what it is for only shows in the field's name. */
export function keyboardFor({ key, label, type }: Pick<FormField, 'key' | 'label' | 'type'>): Keyboard {
  if (type === 'number' || type === 'money') {
    // An iPhone's figure keys have no minus, and a freezer has -18 °C.
    const mayFreeze = /temperatur|°/i.test(label)
    return { inputmode: mayFreeze ? 'text' : 'decimal', autocomplete: 'off' }
  }
  if (type === 'person') return { autocomplete: 'off', autocapitalize: 'words' }
  if (/e_?mail/i.test(key)) return { inputmode: 'email', autocapitalize: 'none' }
  return /telefon|handy|mobil|phone/i.test(key) ? { inputmode: 'tel' } : {}
}
