/*
 * Checks the text rules of the composer: where a trigger is found and replaced, what may be sent,
 * when Enter sends and how a quote is added. The bar in the samples marks the caret and is taken
 * out before the functions see the text.
 */
import { expect, it } from 'vitest'
import { appendQuote, findTrigger, isSendable, isSendKey, replaceTrigger } from './composerText'

/** "|" stands for the caret. */
const triggerIn = (written: string) => findTrigger(written.replace('|', ''), written.indexOf('|'))

it.each([
  ['@|', '@', ''],
  ['Frag @Max Mu| nach', '@', 'Max Mu'],
  ['/rech|', '/', 'rech'],
  ['@max@firma.example|', '@', 'max@firma.example'],
  [`@${'x'.repeat(40)}|`, '@', 'x'.repeat(40)],
])('finds the trigger in %j', (written, kind, query) => {
  expect(triggerIn(written)).toMatchObject({ kind, query })
})

// These are an "@" or "/" inside a word, prices, a blank after the sign or the command, a line
// break, a query of 41 characters where 40 are allowed, and a caret before the sign.
it.each([
  'max@firma|',
  'und/oder|',
  '80 € /Tag|',
  '45,- /h|',
  '/rech |',
  '@ Max|',
  '@Max\nMu|',
  `@${'x'.repeat(41)}|`,
  '|@Max',
])('finds none in %j', (written) => {
  expect(triggerIn(written)).toBeNull()
})

// A blank after the caret is dropped if the text before it already ends in one. A line break
// stays, as in the last case.
it.each([
  ['Frag @Ma| nach', '', 'Frag |nach'],
  ['/rech| bitte', '', '|bitte'],
  ['Frag @Ma| nach', '@Max ', 'Frag @Max |nach'],
  ['@Ma|\nweiter', '@Max ', '@Max |\nweiter'],
])('in %j, puts %j in its place', (written, inserted, result) => {
  expect(replaceTrigger(written.replace('|', ''), triggerIn(written)!, inserted)).toEqual({
    text: result.replace('|', ''),
    caret: result.indexOf('|'),
  })
})

// The length is taken before trimming, so a blank as character 2001 is too much, even with a file.
it.each([
  ['2000 characters', 'x'.repeat(2000), 0, true],
  ['a blank beyond them', `${'x'.repeat(2000)} `, 1, false],
  ['blanks', ' \n', 0, false],
  ['blanks and a file', ' ', 1, true],
])('may send %s', (_case, text, fileCount, may) => {
  expect(isSendable(text, fileCount)).toBe(may)
})

// Composing wins over Ctrl, and on touch Enter needs Ctrl or Meta to send.
it.each([
  [{}, false, true],
  [{ shiftKey: true }, false, false],
  [{ altKey: true }, false, false],
  [{ isComposing: true, ctrlKey: true }, false, false],
  [{}, true, false],
  [{ metaKey: true, shiftKey: true }, true, true],
])('Enter with %j, on touch %s, sends: %s', (held, isTouch, sends) => {
  const plain = {
    key: 'Enter',
    isComposing: false,
    ctrlKey: false,
    metaKey: false,
    shiftKey: false,
    altKey: false,
  }
  expect(isSendKey({ ...plain, ...held }, isTouch)).toBe(sends)
})

// All three kinds of line break split the quote, and its blank line becomes a bare ">".
it.each([
  ['', ' eins \r\n \rzwei ', '> eins\n>\n> zwei\n\n'],
  ['Dazu: \n', 'eins', 'Dazu:\n\n> eins\n\n'],
  ['bleibt ', ' \n', 'bleibt '],
])('quotes below %j', (text, quoted, result) => {
  expect(appendQuote(text, quoted)).toBe(result)
})
