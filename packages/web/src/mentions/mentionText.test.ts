/*
 * Checks the text side of mentions: finding the one being written at the caret, putting a label in
 * its place, and turning labels into references and back. Encoding and decoding are tested against
 * each other, because a text may only be decoded if encoding gives the very same text again.
 */
import { expect, it } from 'vitest'
import {
  decodeMentions,
  encodeMentions,
  findMentionTrigger,
  insertMention,
  textWithNames,
} from './mentionText'

// The caret stands at the end of each text. Forty letters after the at sign are the longest query;
// one more ends the mention.
it.each([
  ['a query', 'Hallo @An', { start: 6, query: 'An' }],
  ['a lone at sign', '@', { start: 0, query: '' }],
  ['an opening bracket before it', '(@An', { start: 1, query: 'An' }],
  ['one blank inside', '@Leyla D', { start: 0, query: 'Leyla D' }],
  ['a mail address', 'leyla@demir', null],
  ['a blank right behind it', '@ An', null],
  ['two blanks at the end', '@An  ', null],
  ['a line break', '@An\nna', null],
  ['40 letters', `@${'a'.repeat(40)}`, { start: 0, query: 'a'.repeat(40) }],
  ['41 letters', `@${'a'.repeat(41)}`, null],
])('finds the mention being written with %s', (_case, text, found) => {
  expect(findMentionTrigger(text, text.length)).toEqual(found)
})

it.each([
  ['a blank', ' bitte prüfen', 'Hallo @Angebot Dach bitte prüfen'],
  ['a line break', '\nDanke', 'Hallo @Angebot Dach \nDanke'],
])('writes the label before %s', (_case, rest, text) => {
  const trigger = { start: 6, query: 'An' }
  expect(insertMention(`Hallo @An${rest}`, trigger, 9, 'Angebot Dach')).toEqual({ text, caret: 20 })
})

it('encodes the labels that still stand, the longest first', () => {
  const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
  const picked = [
    { label: 'Angebot', ref: { kind: 'document', id: id(1) } as const },
    { label: 'Angebot Dach', ref: { kind: 'document', id: id(2) } as const },
    { label: 'Müller (Bau)', ref: { kind: 'contact', id: id(3) } as const },
  ]
  const text = '@Angebot Dach und @Angebot, (@Müller (Bau)) aber @Angebote und an@Angebot nicht'
  expect(encodeMentions(text, picked)).toBe(
    `@[document:${id(2)}] und @[document:${id(1)}], (@[contact:${id(3)}]) aber @Angebote und an@Angebot nicht`,
  )
})

it('decodes a sent text only where it can be encoded again', () => {
  const offer = '00000000-0000-4000-8000-000000000001'
  const copy = '00000000-0000-4000-8000-000000000002'
  const labels = new Map([offer, copy].map((id) => [`document:${id}`, { label: 'Angebot' }]))

  const sent = `Schau in @[document:${offer}], bitte.`
  const { text, picked } = decodeMentions(sent, labels)
  expect(text).toBe('Schau in @Angebot, bitte.')
  expect(encodeMentions(`${text} Danke!`, picked)).toBe(`${sent} Danke!`)

  const twoOfOneName = `@[document:${offer}] oder @[document:${copy}]`
  const both = decodeMentions(twoOfOneName, labels)
  // Without a hint the second thing gets a number, so that each label leads back to its own id.
  expect(both.text).toBe('@Angebot oder @Angebot (2)')
  expect(encodeMentions(both.text, both.picked)).toBe(twoOfOneName)
  // Without a known label the reference stays as it was sent.
  expect(decodeMentions(sent, new Map()).text).toBe(sent)
})

it('names what a text refers to only to those who may see it', () => {
  const id = '00000000-0000-4000-8000-000000000001'
  const item = (access: boolean) => new Map([[`document:${id}`, { label: 'Angebot Dach', access }]])
  const text = `@[document:${id}] prüfen`
  expect(textWithNames(text, item(true))).toBe('@Angebot Dach prüfen')
  expect(textWithNames(text, item(false))).toBe('@Dokument prüfen')
})
