/*
 * Pins down how Markdown becomes speakable text, where that is cut into sentences and chunks, and
 * how chunks are joined for the server.
 */
import { expect, it } from 'vitest'
import { batchForServer, speakableText, splitForSpeech } from './sentences'

it.each([
  ['## Stand\n- **Eins** [1]\n2. `Zwei` ✅', 'Stand\nEins\nZwei'],
  ['Siehe [Rechnung](/d/1) ![Foto](a.png) auf https://a.example/x dort', 'Siehe Rechnung auf dort'],
  ['| a | b |\n|--|--|\n```js\nnever closed', ''],
  ['Fertig.\n weiter: Noch etwas?', 'Fertig.'],
  ['1. Maier\n2. März ist Abgabe', 'Maier\n2. März ist Abgabe'],
  [undefined, ''],
])('speaks %j as %j', (text, spoken) => expect(speakableText(text)).toBe(spoken))

// "15." goes on because a month follows, while "3. Danach" is cut. "Nr." counts as an
// abbreviation, but the "4." after it ends a sentence.
it.each([
  ['Gut! Was noch?', ['Gut!', 'Was noch?']],
  [
    'Das sind ca. 30 Stück, z. B. Nr. 4. Summe: 12 Euro',
    ['Das sind ca. 30 Stück, z. B. Nr. 4.', 'Summe:', '12 Euro'],
  ],
  [
    'Fällig am 15. März 2026. Heute ist der 3. Danach',
    ['Fällig am 15. März 2026.', 'Heute ist der 3.', 'Danach'],
  ],
  ['Er sagt: „Ja“. dann\n\nmehr', ['Er sagt:', '„Ja“. dann', 'mehr']],
])('cuts %j into sentences', (text, chunks) => expect(splitForSpeech(text)).toEqual(chunks))

// With a limit of 20, a pause counts only beyond position 8 (0.4 of 20): the first comma stands at
// 11, the early one at 1.
it.each([
  ['after a comma', 'aaaa bbbb c, dddd eeee', ['aaaa bbbb c,', 'dddd eeee']],
  ['before a dash', 'aaaa bbbb c – dddd eeee', ['aaaa bbbb c', '– dddd eeee']],
  ['between words when the comma is too early', 'a, bbbb cccc dddd eeee', ['a, bbbb cccc dddd', 'eeee']],
  ['anywhere without a space', 'a'.repeat(25), ['a'.repeat(20), 'aaaaa']],
])('cuts a long sentence %s', (_case, text, chunks) => expect(splitForSpeech(text, 20)).toEqual(chunks))

it('fills a batch up to its limit', () => {
  // 4 + 1 + 5 letters fill the 10 exactly, since the joining space counts too.
  expect(batchForServer(['aaaa', 'bbbbb', 'c'], 10)).toEqual(['aaaa bbbbb', 'c'])
})
