/*
 * Pins what a filled deadline form sends and which fields the check names as missing. Both work on
 * the same `filled` record, whose texts are untidy on purpose.
 */
import { expect, it } from 'vitest'
import {
  deadlineInputPayload,
  emptyDeadlineInput,
  validateDeadlineInput,
  type DeadlineInput,
} from './deadlineInput'

const filled: DeadlineInput = {
  ...emptyDeadlineInput('c1', '2026-03-01'),
  title: '  Angebot \n prüfen ',
  note: '  ',
}

it('sends tidy texts and only what was filled in', () => {
  expect(deadlineInputPayload(filled)).toEqual({
    title: 'Angebot prüfen',
    dueDate: '2026-03-01',
    kind: 'custom',
    caseId: 'c1',
  })
  // `as never` gets a kind past the type that the list doesn't hold; it falls back to 'custom'.
  expect(deadlineInputPayload({ ...filled, kind: 'skonto' as never }).kind).toBe('custom')
})

it.each([
  ['nothing at all', emptyDeadlineInput(), ['title', 'dueDate']],
  ['a day without leading zeros', { ...filled, dueDate: '2026-3-1' }, ['dueDate']],
  ['a full record', filled, []],
])('explains what %s lacks', (_case, input, fields) => {
  // Compares the order of the keys, too: title before date.
  expect(Object.keys(validateDeadlineInput(input))).toEqual(fields)
})
