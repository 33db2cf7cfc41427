/*
 * Checks two rules of the list state: filters that mean the same share one key, and a search
 * counts as refused for its filters only when every field named is one that the device can apply
 * itself.
 */
import { expect, it } from 'vitest'
import { ApiError } from '@/api/errors'
import { emptyFilters } from './archiveFilters'
import { DEFAULT_LIST_KEY, isFilterValidationError, newDocumentListState } from './listState'

it('makes one list of filters that mean the same', () => {
  // The spaces, the capital letter and the party's name, given without an id, must leave no trace
  // in the key.
  const typed = newDocumentListState({ ...emptyFilters, q: ' Rechnung ', partyName: 'Holz Meier' })
  expect(typed).toMatchObject({ mode: 'search', items: [], loadedAt: 0 })
  expect(typed.key).toBe(newDocumentListState({ ...emptyFilters, q: 'rechnung' }).key)
  expect(newDocumentListState({ ...emptyFilters, q: '  ' })).toMatchObject({
    mode: 'list',
    key: DEFAULT_LIST_KEY,
  })
})

/**
 * Wraps each path as the server's details would hold it; anything but an array goes in unchanged,
 * to test malformed details.
 */
const refusal = (status: number, code: string, paths: unknown) =>
  new ApiError(status, code, '', Array.isArray(paths) ? paths.map((path) => ({ path })) : paths)

it.each([
  ['filters', refusal(422, 'validation_error', ['status', 'from']), true],
  ['paths as lists', refusal(400, 'validation_error', [['docType', 0]]), true],
  ['the text, too', refusal(422, 'validation_error', ['status', 'q']), false],
  ['nothing named', refusal(422, 'validation_error', []), false],
  ['no list', refusal(422, 'validation_error', { path: 'status' }), false],
  ['another code', refusal(422, 'bad_cursor', ['status']), false],
  ['a server error', refusal(500, 'validation_error', ['status']), false],
  ['no answer', new Error('offline'), false],
])('knows a search refused for its filters: %s', (_case, error, refused) => {
  expect(isFilterValidationError(error)).toBe(refused)
})
