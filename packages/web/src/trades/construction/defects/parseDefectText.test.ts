/*
 * Pins down how dictated German becomes a due date and the fields of a defect. The first table
 * tests the reading of days alone, the second whole sentences, which use the same day reader for
 * their deadlines. Both count from one fixed day, so the results don't depend on when the tests
 * run.
 */
import { expect, it } from 'vitest'
import { parseDefectText, type SpokenDefect } from './parseDefectText'
import { parseDueText } from './parseDueText'

/**
 * Passed as today. A deadline on the same weekday means a week later, so "bis mittwoch" gives the
 * 18th, while "am 11.6." is today itself.
 */
const WEDNESDAY = '2025-06-11'

// Dates without a year that have passed move to the next one: 10.6. becomes 2026. An impossible
// date is skipped, so "45.1. oder morgen" still finds tomorrow. "in elf tagen" is empty because
// that number word isn't known, and a bare "freitag" because it lacks a word like "bis".
it.each([
  ['bis 10.6.', '2026-06-10'],
  ['am 11.6.', '2025-06-11'],
  ['12.03.26', '2026-03-12'],
  ['5. 7. 2025', '2025-07-05'],
  ['31.2.', ''],
  ['45.1. oder morgen', '2025-06-12'],
  ['bis mittwoch', '2025-06-18'],
  ['bis Übermorgen', '2025-06-13'],
  ['wochenende', '2025-06-13'],
  ['Ende der Woche', '2025-06-13'],
  ['in vierzehn tagen', '2025-06-25'],
  ['in fünf Wochen', '2025-07-16'],
  ['bis 5. Juli', '2025-07-05'],
  ['bis 15. märz 2027', '2027-03-15'],
  ['31. Februar', ''],
  ['in 0 tagen', ''],
  ['in 99999999 wochen', ''],
  ['in elf tagen', ''],
  ['freitag', ''],
  ['bis Freitag nächster Woche', ''],
  ['bis Montag in einer Woche', ''],
  ['bis Freitag in der Küche', '2025-06-13'],
])('reads "%s" as %s', (phrase, day) => {
  expect(parseDueText(phrase, WEDNESDAY)).toBe(day)
})

it.each<[string, Partial<SpokenDefect>]>([
  [
    'Fliese im Bad EG gesprungen, Firma Lindenbau, bis Freitag',
    {
      title: 'Fliese im Bad EG gesprungen',
      location: 'Bad EG',
      trade: 'Fliesen',
      contractor: 'Lindenbau',
      dueDate: '2025-06-13',
    },
  ],
  [
    'Neuer Mangel: Steckdose im Flur 1. OG links lose. Frist 20.6.',
    {
      title: 'Steckdose im Flur 1. OG links lose',
      location: 'Flur 1. OG links',
      trade: 'Elektro',
      dueDate: '2025-06-20',
    },
  ],
  [
    'Riss in der Wand im Treppenhaus, Gewerk Putz und Firma Lindenbau, in zwei Wochen',
    { location: 'Treppenhaus', trade: 'Putz', contractor: 'Lindenbau', dueDate: '2025-06-25' },
  ],
  [
    'Parkett zerkratzt, Wo Schlafzimmer, bis morgen',
    { location: 'Schlafzimmer', trade: 'Bodenbelag', dueDate: '2025-06-12' },
  ],
  [
    'Wohnzimmer: Riss in der Wand, bis übermorgen',
    { title: 'Wohnzimmer: Riss in der Wand', location: '', trade: 'Putz', dueDate: '2025-06-13' },
  ],
  [
    'Firstziegel fehlt, Firma Kaiser, bis 15. Januar',
    { title: 'Firstziegel fehlt', contractor: 'Kaiser', dueDate: '2026-01-15' },
  ],
  [
    'Ziegel lose, bis zur Traufe neu decken, Frist Freitag',
    { title: 'Ziegel lose, bis zur Traufe neu decken, Frist Freitag', dueDate: '' },
  ],
  [
    'Rohr leckt 2,5 cm über dem Boden, bis morgen Wasser abstellen, Firma Kaiser',
    {
      title: 'Rohr leckt 2,5 cm über dem Boden, bis morgen Wasser abstellen',
      contractor: 'Kaiser',
      dueDate: '2025-06-12',
    },
  ],
  ['Mangelhafte Fuge in der Küche', { title: 'Mangelhafte Fuge in der Küche', location: 'Küche' }],
  ['Spiegel im Badezimmer eg fehlt', { location: 'Badezimmer EG' }],
  ['Dachrinne undicht, zuständig ist Kaiser', { trade: 'Sanitär', contractor: 'Kaiser' }],
  ['kratzer, gewerk maler, Gewerk Putz', { title: 'Kratzer', trade: 'Maler' }],
  ['', { title: '', location: '', trade: '', contractor: '', dueDate: '' }],
])('sorts "%s"', (text, fields) => {
  // Compares only the fields that a row names; the others may hold anything.
  expect(parseDefectText(text, WEDNESDAY)).toMatchObject(fields)
})
