/*
 * Checks how failures become sentences that a user can read. Answers of the server go through
 * `apiErrorFrom`, which settles status, code and message; whatever else was thrown goes through
 * `errorMessage`. Both ask `isGermanText` before they show a foreign text, and fall back to
 * `API_MESSAGES`.
 */
import { describe, expect, it } from 'vitest'
import { API_MESSAGES, ApiError, apiErrorFrom, errorMessage, isAbortError, isGermanText } from './errors'

describe('the error of an answer', () => {
  it.each([
    ['an English message', 500, { code: 'x', message: 'Internal error' }, 'x', API_MESSAGES.server],
    ['a German message', 500, { code: 'x', message: ' Dokument fehlt ' }, 'x', 'Dokument fehlt'],
    ['a blank message', 409, { message: '  ' }, 'http_409', API_MESSAGES.conflict],
    [
      'no code but a German message',
      404,
      { message: 'Zugriff verweigert' },
      'http_404',
      'Zugriff verweigert',
    ],
  ])('takes %s', (_case, status, error, code, message) => {
    expect(apiErrorFrom(status, { error })).toMatchObject({ status, code, message })
  })

  // 408 and 507 have no entry in the table by status: from 500 up that gives the server sentence,
  // below it the unknown one.
  it.each([
    [422, API_MESSAGES.invalid],
    [408, API_MESSAGES.unknown],
    [503, API_MESSAGES.unavailable],
    [507, API_MESSAGES.server],
  ])('has a sentence for a bare %i', (status, message) => {
    // None of these holds a record under `error`, so code and message come from the status alone.
    for (const body of [null, 'Bad Gateway', [], { error: 'text' }])
      expect(apiErrorFrom(status, body)).toMatchObject({ code: `http_${status}`, message })
  })

  it('keeps the details untouched', () => {
    const details = [{ path: ['docType'] }]
    expect(apiErrorFrom(400, { error: { code: 'validation_error', details } }).details).toBe(details)
  })
})

// One umlaut or ß is enough; otherwise a listed word must stand whole. "Sitzungen" runs on past
// "sitzung", and an underscore counts as a word character, so "und" has no boundary there.
it.each([
  ['Deine SITZUNG endet', true],
  ['Größe', true],
  ['Sitzungen', false],
  ['underscore_und_word', false],
  ['Access denied', false],
])('hears whether "%s" is German', (text, german) => {
  expect(isGermanText(text)).toBe(german)
})

// Two rows are a TypeError and differ only in their words. The last contains "nicht", but a bare
// string is never shown.
it.each([
  ['our own error', new ApiError(404, 'x', 'Weg.'), 'Weg.'],
  ['an abort', new DOMException('The user aborted a request.', 'AbortError'), API_MESSAGES.aborted],
  ['a broken connection', new TypeError('Failed to fetch'), API_MESSAGES.network],
  [
    'a mistake in our code',
    new TypeError("Cannot read properties of undefined (reading 'id')"),
    API_MESSAGES.unknown,
  ],
  ['a German error', new Error('Zugriff verweigert'), 'Zugriff verweigert'],
  ['an English error', new Error('Access denied'), API_MESSAGES.unknown],
  ['no error at all', 'nicht gut', API_MESSAGES.unknown],
])('has a German sentence for %s', (_case, failure, message) => {
  expect(errorMessage(failure)).toBe(message)
})

it('knows an abort, and a time-out from one', () => {
  const timeout = new ApiError(0, 'timeout', API_MESSAGES.timeout)
  expect(timeout).toMatchObject({ isNetwork: true, isAborted: false })
  expect(new ApiError(0, 'aborted', '')).toMatchObject({ isNetwork: false, isAborted: true })
  expect(
    [timeout, new ApiError(0, 'aborted', ''), new DOMException('', 'AbortError'), null].map(isAbortError),
  ).toEqual([false, true, true, false])
})
