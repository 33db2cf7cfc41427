/*
 * Runs single typed entries through `readFields` for label and type, then checks how a list is
 * split and where it is cut off.
 */
import { expect, it } from 'vitest'
import { readFields, splitList } from './typedKind'

// Only the last pair of parentheses is the hint, and it leaves the label: "Kaution (netto) (€)"
// keeps "(netto)", and "€" makes it money.
it.each([
  ['Mieter', 'Mieter', 'text'],
  ['Kaltmiete', 'Kaltmiete', 'money'],
  ['Absender', 'Absender', 'text'],
  ['Vertragsende', 'Vertragsende', 'date'],
  ['Maßstab', 'Maßstab', 'text'],
  ['Beginn (Datum)', 'Beginn', 'date'],
  ['Kaution (netto) (€)', 'Kaution (netto)', 'money'],
  ['Stichtag ab', 'Stichtag ab', 'date'],
  ['Abschlag', 'Abschlag', 'text'],
  ['Abänderung', 'Abänderung', 'text'],
  ['Zahlungsziel', 'Zahlungsziel', 'number'],
  ['Vertragsnummer', 'Vertragsnummer', 'text'],
  ['Postleitzahl', 'Postleitzahl', 'text'],
  ['x'.repeat(100), 'x'.repeat(80), 'text'],
])('reads the field %s', (typed, label, type) => {
  expect(readFields(typed)).toEqual([{ label, type }])
})

it('splits at commas, semicolons and line breaks, and takes twenty fields', () => {
  expect(splitList('a,,b; c\nd')).toEqual(['a', 'b', 'c', 'd'])
  expect(readFields('Raum,'.repeat(25))).toHaveLength(20)
})
