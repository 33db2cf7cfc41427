/*
 * Checks politely with pairs of an informal sentence and its polite wording; a sentence with
 * nothing to reword comes back as it was.
 */
import { expect, it } from 'vitest'
import { API_MESSAGES } from '@/api/errors'
import { politely } from './politely'

// The first two texts come from API_MESSAGES, so a new wording there may fail here.
it.each([
  [
    API_MESSAGES.network,
    'Keine Verbindung zum Server. Prüfen Sie Ihr Netz und versuchen Sie es noch einmal.',
  ],
  [API_MESSAGES.tooMany, 'Zu viele Anfragen. Warten Sie einen Moment und versuchen Sie es erneut.'],
  ['Bitte wähle ein Datum.', 'Bitte wählen Sie ein Datum.'],
  ['Zeile 1, Bild: Bitte füge ein Foto hinzu.', 'Zeile 1, Bild: Bitte fügen Sie ein Foto hinzu.'],
  ['Bitte gib Beginn und Ende an.', 'Bitte geben Sie Beginn und Ende an.'],
  ['Das Ende liegt vor dem Beginn.', 'Das Ende liegt vor dem Beginn.'],
])('says "%s" to strangers as "%s"', (text, polite) => {
  expect(politely(text)).toBe(polite)
})
