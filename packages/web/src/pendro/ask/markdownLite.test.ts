/*
 * Pins down the markdown dialect from the inside out: the parts of a single line, the blocks of an
 * answer, then the cutting into sections, the plain copy and the accepted link targets. The small
 * builders below keep the expected records short.
 */
import { describe, expect, it } from 'vitest'
import {
  answerPlainText,
  parseLiteInline,
  parseMarkdownLite,
  safeLinkHref,
  splitSections,
} from './markdownLite'

const text = (words: string, emphasis = {}) => ({ kind: 'text', text: words, ...emphasis })
const money = (amount: string, emphasis = {}) => ({ kind: 'money', text: amount, ...emphasis })
/**
 * A whole line without any marks, which is how most expected blocks contain their text.
 */
const line = (words: string) => [text(words)]

// Several rows guard what must stay plain. "12 Euros" has a letter after the currency, "Nr12 €"
// one before the number, and in "40*50*20" the star follows a digit. Neighbouring runs with the
// same emphasis merge, so `**a**__b__` is one bold "ab", while an amount in italics keeps no
// emphasis.
describe('a line', () => {
  it.each([
    ['Summe: 1.234,56 €', [text('Summe: '), money('1.234,56 €')]],
    ['€ 12,5', [money('€ 12,5')]],
    ['-50 EUR-Kurs', [money('-50 EUR'), text('-Kurs')]],
    ['12 Euros, 12 EURO, Nr12 €', line('12 Euros, 12 EURO, Nr12 €')],
    ['A4 12€', [text('A4 '), money('12€')]],
    ['**5.000 €** *5 €*', [money('5.000 €', { bold: true }), text(' '), money('5 €')]],
    ['Da[12] [123]', [text('Da'), { kind: 'cite', text: '[12]', n: 12 }, text(' [123]')]],
    ['[3](https://a.example)', [{ kind: 'link', text: '3', href: 'https://a.example' }]],
    ['[3](ftp://a.example) [x](javascript:1)', line('[3](ftp://a.example) [x](javascript:1)')],
    ['noch **offen', line('noch offen')],
    ['3 * 4', line('3 * 4')],
    ['40*50*20 mm', line('40*50*20 mm')],
    ['**a**__b__', [text('ab', { bold: true })]],
    ['_ja_ mein_feld_name', [text('ja', { italic: true }), text(' mein_feld_name')]],
    ['`**1 €**`', [{ kind: 'code', text: '**1 €**' }]],
  ])('%s', (written, parts) => {
    expect(parseLiteInline(written)).toEqual(parts)
  })
})

describe('an answer', () => {
  // Serves two tests, alone and joined. "10. März" and "1. 7. Rest" look like list items but stay
  // paragraphs because they read as dates. A fence that is never closed takes everything to the
  // end, including the last empty line. In a table, `:--:` aligns right because it ends in `-:`, a
  // column without a delimiter goes left, and a short row isn't padded.
  const ANSWERS: [string, object[]][] = [
    [
      ' a\r\nb\r\rc',
      [
        { kind: 'p', lines: [line('a'), line('b')] },
        { kind: 'p', lines: [line('c')] },
      ],
    ],
    [
      '## Titel ##\n# Raum 5#\n#### Tief',
      [
        { kind: 'h', level: 2, content: line('Titel') },
        { kind: 'h', level: 1, content: line('Raum 5') },
        { kind: 'p', lines: [line('#### Tief')] },
      ],
    ],
    [
      '- a\n  • b\n3. drei\n7) sieben',
      [
        { kind: 'ul', items: [line('a'), line('b')] },
        { kind: 'ol', start: 3, items: [line('drei'), line('sieben')] },
      ],
    ],
    ['10. März\n1. 7. Rest', [{ kind: 'p', lines: [line('10. März'), line('1. 7. Rest')] }]],
    [
      '> a\n>  b\nc',
      [
        { kind: 'quote', lines: [line('a'), line(' b')] },
        { kind: 'p', lines: [line('c')] },
      ],
    ],
    [
      '```sql\n a\n\n**b**\n```\n\n```\n- offen\n',
      [
        { kind: 'code', text: ' a\n\n**b**' },
        { kind: 'code', text: '- offen\n' },
      ],
    ],
    ['| a | b |', [{ kind: 'p', lines: [line('| a | b |')] }]],
    [
      '| a | b | c |\n:-- | :--:\n| 1 |\nEnde',
      [
        {
          kind: 'table',
          head: [line('a'), line('b'), line('c')],
          rows: [[line('1')]],
          align: ['left', 'right', 'left'],
        },
        { kind: 'p', lines: [line('Ende')] },
      ],
    ],
  ]

  it.each(ANSWERS)('%j', (written, blocks) => {
    expect(parseMarkdownLite(written)).toEqual(blocks)
  })

  it('reads the same section by section, wherever the stream stands', () => {
    const whole = ANSWERS.map(([written]) => written).join('\n\n')
    // Starts at the empty text and includes the full one, so a cut falls inside fences, marks and
    // line breaks too.
    for (let length = 0; length <= whole.length; length++) {
      const soFar = whole.slice(0, length)
      // This equality is what allows sections to be parsed separately. It would break if a blank
      // line inside an open fence split the code in two.
      expect(splitSections(soFar).flatMap(parseMarkdownLite)).toEqual(parseMarkdownLite(soFar))
    }
  })

  it('is copied without its marks', () => {
    // The space before "[1]" goes with the citation, so the full stop follows "Vertrag" directly.
    // Four line breaks shrink to two, and a link keeps its label even with a target the parser
    // wouldn't accept.
    expect(answerPlainText('Siehe **Vertrag** [1].\n\n\n\n`A` [hier](ftp://x) ')).toBe(
      'Siehe Vertrag.\n\nA hier',
    )
  })
})

// The scheme may be written in capitals, but it has to be there: an address starting with `//` is
// refused just like `javascript:`.
it.each([
  ['HTTPS://a.example', true],
  ['mailto:a@b.example', true],
  ['javascript:alert(1)', false],
  ['//a.example', false],
])('takes %s as a link: %s', (href, isTaken) => {
  expect(safeLinkHref(href)).toBe(isTaken ? href : null)
})
