/*
 * Checks the blocks that markdown turns into, from headings and lists to quotes, code and tables.
 * `outline` writes the resulting tree as one line, so a case needs only a text and a string. The
 * last test feeds in extreme input and asks only that nothing is thrown.
 */
import { expect, it } from 'vitest'
import { markdownToDoc, parseMarkdownBlocks } from './markdownBlocks'
import type { RichTextNode } from './richText'

/** A short way to write what a text became: `heading3(Titel)`, `bulletList(a|b)`. */
function outline(nodes: readonly RichTextNode[] = []): string {
  // Neighbouring blocks are set apart by a bar, while text and line breaks within one line are
  // joined without one.
  return nodes
    .map(({ type, text, attrs, content }) => {
      if (type === 'text') return text
      if (type === 'hardBreak') return '/'
      // These two show only what is inside them. Other types add their attribute values to the
      // name, as in `orderedList3` or `taskItemtrue`.
      if (['paragraph', 'listItem'].includes(type)) return outline(content)
      return `${type}${Object.values(attrs ?? {}).join()}(${outline(content)})`
    })
    .join(nodes[0]?.type === 'text' || nodes.some(({ type }) => type === 'hardBreak') ? '' : '|')
}

it.each([
  ['a heading', '#### Titel ##', 'heading3(Titel)'],
  ['a hash without blank', '#Titel', '#Titel'],
  ['a rule, not a list', '- - -', 'horizontalRule()'],
  ['lines of one paragraph', 'Guten Tag,  \r\n  danke\r\rTschüss', 'Guten Tag,/danke|Tschüss'],
  ['a list in one level', '- a\n  * b\n• c\n1. d', 'bulletList(a|b|c)|orderedList1(d)'],
  ['a list that goes on', '3) drei\n4) vier', 'orderedList3(drei|vier)'],
  ['days as no list', '10. März\n10. Juni: Rest', '10. März/10. Juni: Rest'],
  ['sums and names as a list', '1. 2.500 €\n2. Maier', 'orderedList1(2.500 €|Maier)'],
  [
    'to-dos apart from points',
    '- a\n- [x] b\n- [ ] c',
    'bulletList(a)|taskList(taskItemtrue(b)|taskItemfalse(c))',
  ],
  ['a quote with a list', '> so:\n> - a\nEnde', 'blockquote(so:|bulletList(a))|Ende'],
  ['an empty quote', '>', 'blockquote()'],
  ['code as it stands', '```js\n# a\n\n- b\n```\nc', 'codeBlock(# a\n\n- b)|c'],
  ['code without an end', 'a\n```\nb', 'a|codeBlock(b)'],
  ['nothing', ' \n\n', ''],
])('reads %s', (_case, text, blocks) => {
  expect(outline(parseMarkdownBlocks(text))).toBe(blocks)
})

// In the cases without a table each row becomes a paragraph of its own. The bar that `outline`
// puts between them meets the bars of the text, hence the three in a row.
it.each([
  [
    'with as many cells as its head',
    '| Pos | **Preis** |\n|---|--:|\n| 1 |\n| 2 | 5 € | mehr |\nEnde',
    'table(tableRow(tableHeader(Pos)|tableHeader(Preis))|tableRow(tableCell(1)|tableCell())|tableRow(tableCell(2)|tableCell(5 €)))|Ende',
  ],
  ['only with a separator', '| a | b |\n| c | d |', '| a | b ||| c | d |'],
  ['not from a single row', 'Summe:\n| a |', 'Summe:|| a |'],
])('reads a table %s', (_case, text, blocks) => {
  expect(outline(parseMarkdownBlocks(text))).toBe(blocks)
})

it('makes a document of no text at all', () => {
  expect(markdownToDoc(null)).toEqual({ type: 'doc', content: [{ type: 'paragraph' }] })
})

// Each level of a quote strips one bracket and parses the rest again, so 10,000 brackets would
// nest as deep if the parser did not stop at 50 levels and keep the remainder as text.
it.each(['>', '> ', '*', '_', '[', '|', '`', '- ', '#'])('copes with a very long row of "%s"', (mark) => {
  expect(() => parseMarkdownBlocks(mark.repeat(10_000))).not.toThrow()
})
