/*
 * Checks what becomes of entries whose field or column has left the form: they drop out of the
 * values, while their words and photos are offered in toasts.
 */
import { makeFormField } from '@vandrel/shared'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { useToast } from '@/stores/toasts'
import { textsWithoutField, withoutGoneFields } from './goneFields'

// Toasts outlast a test and would be counted in the next one. The list is copied so that
// dismissing cannot disturb the loop.
beforeEach(() => {
  const { toasts, dismiss } = useToast()
  for (const { id } of [...toasts]) dismiss(id)
})

it('offers what was typed into a field that the firm has taken out since', () => {
  setActivePinia(createPinia())
  const schema = { fields: [makeFormField('ort', 'Ort', 'text')] }
  expect(withoutGoneFields(schema, { ort: 'Flur', mangel: 'Tür klemmt', fest: true })).toEqual({
    ort: 'Flur',
  })
  // Blank text is nothing to rescue, so the one toast below comes from the call before.
  withoutGoneFields(schema, { ort: 'Flur', mangel: '' })
  expect(useToast().toasts).toMatchObject([{ action: { label: 'Kopieren' } }])
})

it('finds such words also in a table and in one of its columns, and offers them and photos once', () => {
  setActivePinia(createPinia())
  const hours = makeFormField('stunden', 'Stunden', 'rows', {
    columns: [makeFormField('name', 'Name', 'text')],
  })
  const entered = {
    stunden: [{ name: 'Jonas', art: 'Helfer' }],
    material: [
      { was: 'Muffe 22 mm', menge: 2.5 },
      { was: 'Rohr', menge: '' },
    ],
    foto: 'data:image/jpeg;base64,/9j/',
    unterschrift: 'data:image/png;base64,AA==',
    dringend: true,
  }
  const schema = { fields: [hours] }
  // Cells are joined by a space and rows by a line break; 2.5 becomes “2,5”, and the empty `menge`
  // leaves no gap behind “Rohr”.
  expect(textsWithoutField(schema, entered)).toEqual(['Helfer', 'Muffe 22 mm 2,5\nRohr'])
  expect(withoutGoneFields(schema, entered)).toEqual({ stunden: [{ name: 'Jonas' }] })
  // All words share one toast and the JPEG gets its own. The PNG counts as a signature and `true`
  // has no words, so neither is offered.
  expect(useToast().toasts.map(({ action }) => action?.label)).toEqual(['Kopieren', 'Speichern'])
})
