/*
 * Inserts texts into a field with `maxlength` 10 and checks that a toast tells of exactly those
 * that lose more than white space at their end.
 */
import { expect, it } from 'vitest'
import { useToast } from '@/stores/toasts'
import { tellCutText } from './cutText'

it.each([
  ['fits', '1234567', 'insertFromPaste', false],
  ['loses its end', '12345678', 'insertFromPaste', true],
  ['loses an empty line only', '1234567\r\n', 'insertFromPaste', false],
  ['is typed', '8', 'insertText', false],
])('tells when a text that one inserts %s', (_case, data, inputType, isTold) => {
  const field = document.createElement('textarea')
  field.maxLength = 10
  field.value = 'abc and'
  // Four of the seven characters go, three are kept: 3 + 7 = 10 still fits, 3 + 8 = 11 does not.
  field.setSelectionRange(3, 7) // to be replaced
  field.addEventListener('beforeinput', tellCutText)
  field.dispatchEvent(new InputEvent('beforeinput', { data, inputType }))
  const { toasts, dismiss } = useToast()
  const told = toasts.map(({ text }) => text)
  // The list is shared by the cases, so each clears it.
  toasts.forEach(({ id }) => dismiss(id))
  expect(told).toEqual(isTold ? ['Hier passen nur 10 Zeichen hinein – das Ende des Textes fehlt.'] : [])
})
