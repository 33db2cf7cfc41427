/*
 * Feeds texts and pairs of former and present message states to two pure functions and compares
 * their results.
 */
import { expect, it } from 'vitest'
import { answerAnnouncement, firstSentence } from './announcements'

// A full stop ends the sentence before a space or the end, so the date stays whole. 200 letters
// become 159 and an ellipsis.
it.each([
  ['**Fertig.** Die Rechnung ist abgelegt.', 'Fertig.'],
  ['Bis 3.5.2031 sind es [12,50 €](https://example.org/a.b)!\nMehr nicht.', 'Bis 3.5.2031 sind es 12,50 €!'],
  ['# Ohne\nPunkt', 'Ohne Punkt'],
  ['a'.repeat(200), `${'a'.repeat(159)}…`],
])('finds the first sentence of %j', (text, sentence) => {
  expect(firstSentence(text)).toBe(sentence)
})

const streaming = { key: 'a', status: 'streaming' }

// An end is announced if the same key was streaming just before.
it.each([
  ['a beginning', null, 'streaming', '', 'Vandrel schreibt …'],
  ['no further word', streaming, 'streaming', 'Drei', null],
  ['the end', streaming, 'done', 'Drei. Oder vier.', 'Antwort fertig: Drei.'],
  ['an end without text', streaming, 'done', '', 'Antwort fertig.'],
  ['no stored answer', { key: 'b', status: 'streaming' }, 'done', 'Drei.', null],
  ['no stopped answer', streaming, 'aborted', 'Drei.', null],
])('announces %s', (_case, previous, status, text, announcement) => {
  expect(answerAnnouncement(previous, { key: 'a', role: 'assistant', status, text }, 'Vandrel')).toBe(
    announcement,
  )
})
