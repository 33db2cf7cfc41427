/*
 * Pins the lookups by id, then the shape of the whole table of types.
 */
import { expect, it } from 'vitest'
import { DOC_TYPE_IDS, DOC_TYPES, docTypeLabel, requiredFieldKeys } from './documentTypes'

// Required keys are expected in the order of the fields. "constructor" must fall back like any
// unknown id, although a plain object inherits a property of that name.
it.each([
  ['rechnung', 'Rechnung', 'Rechnungen', ['sender', 'invoice_number', 'invoice_date', 'total_gross']],
  ['gutschrift', 'Gutschrift', 'Gutschriften', ['sender', 'invoice_number', 'invoice_date', 'total_gross']],
  ['quittung', 'Beleg / Quittung', 'Belege', ['sender', 'receipt_date', 'total_gross']],
  ['kontoauszug', 'Kontoauszug', 'Kontoauszüge', ['sender', 'iban', 'statement_date']],
  ['sonstiges', 'Dokument', 'Dokumente', []],
  ['unbekannt', 'Dokument', 'Dokumente', []],
  ['constructor', 'Dokument', 'Dokumente', []],
])('knows the names and required facts of %s', (id, label, plural, required) => {
  expect([docTypeLabel(id), docTypeLabel(id, true)]).toEqual([label, plural])
  expect(requiredFieldKeys(id)).toEqual(required)
})

it('lists every type in one order, each with its own id and with facts that are told apart by key', () => {
  // The comparison includes the order, so a type that is moved in only one of the two lists fails
  // here.
  expect(Object.values(DOC_TYPES).map((type) => type.id)).toEqual(DOC_TYPE_IDS)
  for (const { fields } of Object.values(DOC_TYPES)) {
    expect(new Set(fields.map((field) => field.key)).size).toBe(fields.length)
  }
})
