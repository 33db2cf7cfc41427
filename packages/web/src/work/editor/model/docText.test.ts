/*
 * Holds the text helpers to examples: which markdown stays inline and which becomes blocks, what
 * counts as a word or an empty block, and how a save time reads beside a fixed now.
 */
import { expect, it } from 'vitest'
import { isInlineText, nonEmptyBlocks, plainExcerpt, savedLabel, textToNodes, wordCount } from './docText'
import { markdownToDoc } from './sanitize'

it('lets one plain line flow into a paragraph, and makes blocks of all else', () => {
  const blocks = ['1. Punkt', '- Punkt', '• Punkt', '## Titel', '> Zitat', '| a |', '```', 'eins\nzwei', ' ']
  // "2026." has four digits, one more than a list marker may have, and "#hashtag" lacks the space
  // of a heading.
  expect([...blocks, '#hashtag', '2026. Ein Jahr'].filter(isInlineText)).toEqual([
    '#hashtag',
    '2026. Ein Jahr',
  ])
  expect(textToNodes(' Hallo ')).toEqual([{ type: 'text', text: 'Hallo' }])
  expect(textToNodes('- Punkt')).toMatchObject([{ type: 'bulletList' }])
})

it('reads words, excerpt and the blocks that say something', () => {
  expect([wordCount(' eins  zwei\ndrei '), wordCount(' ')]).toEqual([3, 0])
  // The empty paragraph is dropped, but the positions stay without a word of text: only paragraphs
  // are judged by what they say.
  const doc = markdownToDoc('eins\n\nzwei', [{ type: 'paragraph' }, { type: 'positions' }])
  expect(plainExcerpt(doc, 7)).toBe('eins zw')
  expect(nonEmptyBlocks(doc).map(({ type }) => type)).toEqual(['paragraph', 'paragraph', 'positions'])
  expect(nonEmptyBlocks('Text')).toEqual([])
})

it.each([
  ['2026-03-30T09:05:00', 'heute 09:05'],
  ['2026-04-02T10:00:00', 'heute 10:00'],
  ['2026-03-29T23:59:00', 'gestern'],
  ['2026-03-28T23:59:00', '28.03.2026'],
  ['nie', ''],
])('labels a change of %s', (time, label) => {
  // At a minute past midnight, 23:59 is already "gestern": days are compared, not hours. A time
  // ahead of now counts as today.
  expect(savedLabel(time, new Date('2026-03-30T00:01:00'))).toBe(label)
})
