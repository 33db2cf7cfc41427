/*
 * Takes saved searches through the editor's form and back. Values become text on the way, so the
 * round trip must lose neither a number nor a condition without an input.
 */
import type { SmartQuery } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { queryFromForm, smartQueryForm, type SmartQueryForm } from './smartQueryForm'

it('saves an untouched search as it was, with all that the form has no input for', () => {
  const stored: SmartQuery = {
    docTypes: ['rechnung'],
    direction: 'in',
    status: ['needs_review', 'error'],
    minAmount: 1234.5,
    dueWithinDays: 0,
    tags: ['a'],
    anyTags: ['b'],
    notTags: ['c'],
    deadlineKinds: ['skonto'],
    from: '2026-01-01',
    caseId: 'case',
    fields: [{ key: 'iban', op: 'contains', value: 'DE' }],
  }
  // 1234.5 has to survive as text, and 0 days must not be taken for no limit. With `anyTags`
  // present only "b" is shown, so `tags` has to stay as it was.
  expect(queryFromForm(smartQueryForm(stored))).toEqual(stored)
})

it.each<[string, SmartQuery, Partial<SmartQueryForm>, SmartQuery]>([
  ['a direction without invoices', { docTypes: ['rechnung'], direction: 'in' }, { docTypes: [] }, {}],
  ['too many days', {}, { days: '9999' }, { dueWithinDays: 3650 }],
  ['days in the past', { dueWithinDays: 7 }, { days: '-1' }, {}],
  [
    'the switch turned off',
    { status: ['needs_review', 'filed'] },
    { needsYou: false },
    { status: ['filed'] },
  ],
  ['required tags left in the field', { tags: ['a', 'b'] }, {}, { anyTags: ['a', 'b'] }],
  ['required tags taken out of the field', { tags: ['a'] }, { tags: '' }, { tags: ['a'] }],
])('makes a search of %s', (_case, start, typed, query) => {
  // The typed fields overlay the filled form. Tags "a, b" left in the field come back as `anyTags`
  // and replace `tags`; an emptied field leaves `tags` alone.
  expect(queryFromForm({ ...smartQueryForm(start), ...typed })).toEqual(query)
})
