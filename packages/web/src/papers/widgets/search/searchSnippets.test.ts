/*
 * Checks how snippets and notes are cut into marked and unmarked segments, and which entities are
 * decoded.
 */
import { expect, it } from 'vitest'
import { decodeEntities, markSegments, noteSegments } from './searchSnippets'

it('cuts at the marks only, and decodes afterwards', () => {
  expect(markSegments('a &amp; <MARK>b</mark><b>&lt;mark&gt;')).toEqual([
    { text: 'a & ', mark: false },
    { text: 'b', mark: true },
    { text: '<b><mark>', mark: false },
  ])
})

it.each([
  ['&#x1F600;&#X41;&#065;', '😀AA'],
  ['&QUOT;&amp;lt;', '"&lt;'],
  ['&#0;&#1114112;&auml;&constructor;', '&#0;&#1114112;&auml;&constructor;'],
])('decodes %s', (text, decoded) => {
  // Decoding runs once, so '&amp;lt;' stops at '&lt;'. 1114112 is one past the last code point and
  // stays as written.
  expect(decodeEntities(text)).toBe(decoded)
})

it('marks what a note has between its angles, also at the start', () => {
  expect(noteSegments('<<Eiche>> bestellen')).toEqual([
    { text: 'Eiche', mark: true },
    { text: ' bestellen', mark: false },
  ])
})
