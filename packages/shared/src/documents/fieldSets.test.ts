/*
 * Ties the field sets to the document types, so that no use asks for a key its type doesn't
 * define, and checks which facts are offered for searching.
 */
import { expect, it } from 'vitest'
import { DOC_TYPES, isDocTypeId } from './documentTypes'
import { extractableFields, FIELD_SETS } from './fieldSets'

it.each(Object.values(FIELD_SETS))('$label asks only for facts that the documents carry', ({ fields }) => {
  for (const [docType, keys] of Object.entries(fields)) {
    const known = isDocTypeId(docType) ? DOC_TYPES[docType].fields.map(({ key }) => key) : []
    // Extra fields of the type are fine; an unknown type knows none, so any key fails.
    expect(known).toEqual(expect.arrayContaining([...keys]))
  }
})

it.each([
  ['lieferschein', ['sender', 'delivery_note_number', 'delivery_date', 'order_number', 'project']],
  ['lohnabrechnung', ['employee', 'period', 'gross_pay', 'net_pay']],
  ['unbekannt', []],
  ['constructor', []],
])('offers the single facts of %s for searching', (docType, keys) => {
  expect(extractableFields(docType).map(({ key }) => key)).toEqual(keys)
})

it('leaves out whether a contract renews itself', () => {
  // The key that must be present keeps an empty list from passing.
  const keys = extractableFields('vertrag').map(({ key }) => key)
  expect(keys).toContain('payment_interval')
  expect(keys).not.toContain('auto_renewal')
})
