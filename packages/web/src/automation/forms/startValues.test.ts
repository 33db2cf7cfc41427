/*
 * Runs the two steps of prefilling as one: `fillableFields` picks the fields that still look
 * untouched, then `withKnown` writes the known values into those alone, with decimal commas.
 */
import { makeFormField } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { fillableFields, withKnown } from './startValues'

it('fills in what is known only where nobody has entered anything, as a person would type it', () => {
  const fields = [
    makeFormField('name', 'Name', 'text'),
    makeFormField('ort', 'Ort', 'text'),
    makeFormField('preis', 'Preis', 'money'),
    makeFormField('laenge', 'Länge', 'number'),
    makeFormField('zeit', 'Zeit', 'daterange'),
    makeFormField('zeilen', 'Zeilen', 'rows', { columns: [makeFormField('menge', 'Menge', 'number')] }),
  ]
  // Half a date range already counts as entered, so `zeit` stays; the one blank row of `zeilen`
  // equals that of an empty form and gives way to the known row.
  const entered = {
    name: 'Jonas',
    ort: '',
    preis: '',
    laenge: '',
    zeit: { from: '2026-03-02', to: '' },
    zeilen: [{ menge: '' }],
  }
  const known = {
    name: 'Miriam',
    ort: 'Fellbach',
    preis: 1234.5,
    laenge: 0.125,
    zeit: { from: '2026-01-01', to: '2026-01-02' },
    zeilen: [{ menge: 2.5 }],
  }
  expect(withKnown(entered, fillableFields({ fields }, entered, known), known)).toEqual({
    name: 'Jonas',
    ort: 'Fellbach',
    preis: '1234,50',
    laenge: '0,125',
    zeit: { from: '2026-03-02', to: '' },
    zeilen: [{ menge: '2,5' }],
  })
})
