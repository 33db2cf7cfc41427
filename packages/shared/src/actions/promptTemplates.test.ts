/*
 * Pins down how prompt templates are read, filled and shortened, with small tables of template,
 * values and exact expected text. The cases follow the path of a request: placeholders are found,
 * sections are kept or dropped, values go in, gaps are closed, and only then is the length brought
 * under the limit. Expected strings are compared whole, so a change to a blank, a full stop or the
 * rounding of a cut shows up here.
 */
import { describe, expect, it } from 'vitest'
import { fillActionPrompt, fillTemplate, templatePlaceholders } from './promptTemplates'

it('finds each placeholder once, and takes other braces for text', () => {
  // Here {b} first occurs inside a section and {a} comes twice, yet the result keeps the order of
  // first use. A key must start with a lowercase letter and go on with lowercase letters, digits
  // or underscores, which is why {A}, {a-b} and { a } stay ordinary text.
  expect(templatePlaceholders('{a} [[{b} {a}]] {c} {A} {a-b} { a }')).toEqual(['a', 'b', 'c'])
})

describe('fillTemplate', () => {
  // Several rows depend on the order of steps. Sections are resolved before values go in, so
  // "[[x]]" typed by a user survives, and the comma of a kept section counts as the mark after
  // {a}: "Fegen." loses its stop there because four letters precede it, while "3.5." keeps its
  // own. In the last row runs of line breaks are folded before blanks beside them are stripped, so
  // "\n \n \n" still ends as three breaks.
  it.each([
    ['trims values', '{a}[[, bis {b}]].', { a: ' Angebot ', b: 'Freitag' }, 'Angebot, bis Freitag.'],
    ['drops a section for one blank value', '{a}[[, {a} und {b}]].', { a: 'x', b: ' ' }, 'x.'],
    ['keeps a section without placeholders', 'a[[ und\nb]]', {}, 'a und\nb'],
    ['takes values literally', '{a} {b}', { a: '$& {b} [[x]]', b: 'y' }, '$& {b} [[x]] y'],
    ['knows no inherited values', 'a {constructor} b[[ {constructor}]]', {}, 'a b'],
    ['closes gaps', 'x ( y ) ,\t z', {}, 'x (y), z'],
    ['keeps the no-break space', '{a} .', { a: '5\u00a0€' }, '5\u00a0€.'],
    ['ends a typed sentence once', '{a}. {b}. {a}', { a: 'Fegen.', b: 'Wann?' }, 'Fegen. Wann? Fegen.'],
    [
      'goes on after a typed sentence',
      '{a}[[, bis {b}]], los',
      { a: 'Fegen.', b: '3.5.' },
      'Fegen, bis 3.5., los',
    ],
    ['folds bare empty lines only', 'a\n\n\n\nb\n \n \nc', {}, 'a\n\nb\n\n\nc'],
  ])('%s', (_case, template, values, filled) => {
    expect(fillTemplate(template, values)).toBe(filled)
  })
})

describe('fillActionPrompt', () => {
  // Filler of an exact length, so that the expected cut can be worked out from the limit.
  const x = (length: number) => 'x'.repeat(length)

  // The first row shows the sum: 5 + 3000 + 1 characters are 1006 over the limit, so 3000 - 1006 -
  // 1 = 1993 are kept and the ellipsis makes it exactly 2000. A value used twice loses the excess
  // in both places and ends well below the limit. The unused 5000 shrinks by 500 a pass; after six
  // passes it is shorter than the used value, and the seventh cuts that one. With 6 allowed, the
  // cut at 5 would split the second emoji, so one unit less is kept.
  it.each([
    ['the value, not the request', 'Lies {a}.', { a: x(3000) }, 2000, `Lies ${x(1993)}….`],
    ['a value used twice', '{a} und {a}', { a: x(1500) }, 2000, `${x(494)}… und ${x(494)}…`],
    ['the first of two equal values', '{b} {a}', { a: 'aaaaa', b: 'bbbbb' }, 9, 'bbbbb aa…'],
    ['past a longer value that is not used', '{a}', { b: x(5000), a: x(2500) }, 2000, `${x(1999)}…`],
    ['the text when no value can give', 'Guten Morgen', { a: null }, 6, 'Guten…'],
    ['a value before an emoji', '{a}', { a: 'ab😀😀😀' }, 6, 'ab😀…'],
    ['the text before an emoji', 'ab😀😀😀', {}, 6, 'ab😀…'],
  ])('shortens %s', (_case, template, values, limit, filled) => {
    expect(fillActionPrompt(template, values, limit)).toBe(filled)
  })
})
