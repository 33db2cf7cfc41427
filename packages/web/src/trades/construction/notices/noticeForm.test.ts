/*
 * Checks that each kind of letter is requested with its own fields only, and how blank or
 * unreadable input is sent.
 */
import { expect, it } from 'vitest'
import { blankNotice, noticeRequest } from './noticeForm'

/**
 * The point groups thousands, so 12500 is expected; the blank location becomes null and the text
 * loses its outer spaces.
 */
const form = { ...blankNotice(' Stahl fehlt '), date: '2026-03-12', amount: '12.500', location: ' ' }
const always = { text: 'Stahl fehlt', date: '2026-03-12', location: null }

it.each([
  ['behinderung', {}],
  ['nachtrag', { start: null, amount: 12500 }],
  ['abnahme', { abnahme: 'erfolgt' }],
  ['stundenlohn', { weekOf: '2026-03-12' }],
] as const)('asks for "%s" with just what belongs to it', (kind, own) => {
  expect(noticeRequest(kind, form)).toEqual({ kind, ...always, ...own })
})

it('leaves out an empty day, and sends no amount that it can’t read', () => {
  const request = noticeRequest('nachtrag', { ...form, date: null, amount: 'etwa tausend' })
  expect(request).toEqual({
    kind: 'nachtrag',
    text: 'Stahl fehlt',
    location: null,
    start: null,
    amount: null,
  })
})
