/*
 * Checks that mention tokens survive the way from `formatMention` through `parseMentions` to
 * readable text. Both sides share one token, so a change of its form must reach both.
 */
import { describe, expect, it } from 'vitest'
import { formatMention, isMentionKind, mentionsToPlainText, parseMentions } from './mentions'

const ID = '0b9f3c1e-52aa-4e0b-9d2f-aa10bb20cc30'
const PERSON = { kind: 'person', id: ID } as const
const token = formatMention(PERSON)

describe('parseMentions', () => {
  it('tells references from the text around them', () => {
    // The pattern takes capitals in an id: the segment's text keeps them, its `ref` doesn't.
    const upper = `@[document:${ID.toUpperCase()}]`
    expect(parseMentions(`Bitte ${token}${upper} ansehen`)).toEqual([
      { text: 'Bitte ' },
      { text: token, ref: PERSON },
      { text: upper, ref: { kind: 'document', id: ID } },
      { text: ' ansehen' },
    ])
  })

  it.each([
    ['a kind in capitals', `@[Person:${ID}]`],
    ['a kind that nobody knows', `an @[bill:${ID}] gedacht`],
    ['a short id', `@[person:${ID.slice(1)}]`],
    ['a missing bracket', `@[person:${ID}`],
  ])('takes %s for plain text', (_case, text) => {
    // The unknown kind does match the pattern, but is skipped without moving `end`, so its text
    // stays in one piece.
    expect(parseMentions(text)).toEqual([{ text }])
  })

  it.each(['', null])('finds nothing in %j', (text) => {
    expect(parseMentions(text)).toEqual([])
  })
})

it('writes ids in lower case', () => {
  expect(formatMention({ kind: 'document', id: ID.toUpperCase() })).toBe(`@[document:${ID}]`)
})

it('reads a text out with the labels it is given', () => {
  const text = `Bitte an ${token}`
  expect(mentionsToPlainText(text)).toBe('Bitte an @Person')
  // Labels are found by `mentionKey`, so the id in the map must be in lower case.
  expect(mentionsToPlainText(text, new Map([[`person:${ID}`, 'Anna Öztürk']]))).toBe('Bitte an @Anna Öztürk')
})

// An `in` check on an object would wrongly accept "toString".
it.each([
  ['inventory', true],
  ['persons', false],
  ['toString', false],
  [7, false],
  [null, false],
])('isMentionKind(%s) is %s', (value, expected) => {
  expect(isMentionKind(value)).toBe(expected)
})
