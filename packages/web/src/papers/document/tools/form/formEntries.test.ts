/*
 * Follows one form from the file's fields through `formEntries` to `changedValues`, first
 * untouched and then with typed values.
 */
import type { PdfFormField } from '@vandrel/shared/wire/documentTools'
import { expect, it } from 'vitest'
import { changedValues, formEntries } from './formEntries'

const field = (name: string, value: PdfFormField['value'], more?: Partial<PdfFormField>): PdfFormField => ({
  name,
  label: name,
  type: 'text',
  value,
  readOnly: false,
  ...more,
})
const suggestion = { value: 'Lauffen', source: 'aus den Firmendaten' }

// The field named "constructor" has no suggestion and must stay empty: a plain lookup on the
// suggestions object would find the inherited property of that name. The value "Off" of a checkbox
// reads as false, so an unticked box is not taken for a change.
it('sends untouched suggestions, emptied fields and unticked boxes, and nothing else', () => {
  const form = {
    fields: [
      field('stored', 'Heilbronn'),
      field('empty', null),
      field('locked', '', { readOnly: true }),
      field('constructor', ''),
      field('ticked', true, { type: 'checkbox' }),
      field('unticked', 'Off', { type: 'checkbox' }),
    ],
    suggestions: { stored: suggestion, empty: suggestion, locked: suggestion },
    xfa: false,
  }
  const entries = formEntries(form, new Map())
  expect(entries.map(({ value }) => value)).toEqual(['Heilbronn', 'Lauffen', '', true, false])
  expect(changedValues(entries)).toEqual({ empty: 'Lauffen' })

  // An emptied field and an unticked box are falsy but still the user's choice; neither may fall
  // back to what is stored or suggested.
  const typed = new Map<string, string | boolean>([
    ['stored', ''],
    ['ticked', false],
  ])
  expect(changedValues(formEntries(form, typed))).toEqual({ stored: '', empty: 'Lauffen', ticked: false })
})
