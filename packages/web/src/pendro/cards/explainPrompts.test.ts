/*
 * Checks the wording of the prompts for explaining a document and for drafting a reply, including
 * odd titles and unknown languages.
 */
import { expect, it } from 'vitest'
import {
  documentPhrase,
  EXPLAIN_DISCLAIMER,
  explainLabel,
  explainPrompt,
  replyDraftPrompt,
} from './explainPrompts'

// Blank titles fall back to a general phrase, line breaks and repeated spaces become one space,
// and 300 letters are cut to 120.
it.each([
  [' \n ', 'dieses Dokument'],
  [' Bescheid\n vom  3. März ', 'das Dokument „Bescheid vom 3. März“'],
  ['a'.repeat(300), `das Dokument „${'a'.repeat(120)}“`],
])('names the document titled %j', (title, phrase) => {
  expect(documentPhrase(title)).toBe(phrase)
})

// The unknown code 'xx' must behave like no code.
it.each([
  [undefined, `„${EXPLAIN_DISCLAIMER}“`, 'Erklär mir das'],
  ['xx', `„${EXPLAIN_DISCLAIMER}“`, 'Erklär mir das'],
  ['tr', `„${EXPLAIN_DISCLAIMER}“ Antworte bitte auf Türkisch.`, 'Erklär mir das – auf Türkisch'],
])('asks for an explanation in the language %s', (code, ending, label) => {
  expect(explainPrompt('Bescheid', code).slice(-ending.length)).toBe(ending)
  expect(explainLabel(code)).toBe(label)
})

it('asks for a reply that is not sent', () => {
  // The dot does not match a line break, so this also proves that the prompt is one line, in this
  // order.
  expect(replyDraftPrompt('')).toMatch(/dieses Dokument.*Verschick nichts\..*KI-Erklärung.*Anwältin\.“$/)
})
