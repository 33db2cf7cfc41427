/*
 * Runs tables of typed text through the parsers with a fixed today, so that no result hangs on the
 * machine's clock. The first tables cover notations and the choice of a year in `parseDateInput`;
 * the last two cover plain text fields and the meaning that a label implies.
 */
import { expect, it } from 'vitest'
import { meantYearOf, parseDateInput, parseWrittenDay } from './typedDay'

// With today in 2026, the two digits 46 still mean 2046, but 47 means 1947. "+1000" fails because
// an offset has at most three digits, and "constructor" must not be found among the words for
// days.
it.each([
  ['17.10.', '2026-10-17'],
  ['17.10', '2026-10-17'],
  ['17.10.26', '2026-10-17'],
  ['17.10.2026.', '2026-10-17'],
  ['17/10/2026', '2026-10-17'],
  ['17-10-26', '2026-10-17'],
  ['1. 2. 26', '2026-02-01'],
  ['1710', '2026-10-17'],
  ['171026', '2026-10-17'],
  ['17102026', '2026-10-17'],
  ['2026-10-17', '2026-10-17'],
  ['17.10.46', '2046-10-17'],
  ['17.10.47', '1947-10-17'],
  ['übermorgen', '2026-03-03'],
  ['Vorgestern ', '2026-02-27'],
  ['h', '2026-03-01'],
  ['+ 14', '2026-03-15'],
  ['+1000', null],
  ['31.02.', null],
  ['17.10.202', null],
  ['12345', null],
  ['17. Oktober', null],
  ['constructor', null],
  ['', null],
])('reads the date %j as %s', (typed, expected) => {
  expect(parseDateInput(typed, 'coming', { today: '2026-03-01' })).toBe(expected)
})

/**
 * Two days on either side of New Year, where the same day and month can belong to the year before
 * or after.
 */
const DECEMBER = '2026-12-27'
const JANUARY = '2027-01-03'

// For "coming", the search on 27 December starts 60 days back, on 28 October: 20.12. stays in
// 2026, 30.9. moves to 2027. In January it starts no earlier than 1 January, so 30.12. is the one
// ahead.
it.each([
  // typed, on, coming, nearby, past
  ['3.1.', DECEMBER, '2027-01-03', '2027-01-03', '2026-01-03'],
  ['0103', DECEMBER, '2027-03-01', '2027-03-01', '2026-03-01'],
  ['15.5.', DECEMBER, '2027-05-15', '2027-05-15', '2026-05-15'],
  ['30.9.', DECEMBER, '2027-09-30', '2026-09-30', '2026-09-30'],
  ['20.12.', DECEMBER, '2026-12-20', '2026-12-20', '2026-12-20'],
  ['30.12.', JANUARY, '2027-12-30', '2026-12-30', '2026-12-30'],
  ['1.8.', JANUARY, '2027-08-01', '2026-08-01', '2026-08-01'],
  ['28.12.27', JANUARY, '2027-12-28', '2027-12-28', '2027-12-28'],
  ['gestern', JANUARY, '2027-01-02', '2027-01-02', '2027-01-02'],
  ['+330', JANUARY, '2027-11-29', '2027-11-29', '2027-11-29'],
  ['31.02.', JANUARY, null, null, null],
])('finds the year of %j typed on %s', (typed, today, coming, nearby, past) => {
  expect(parseDateInput(typed, 'coming', { today })).toBe(coming)
  expect(parseDateInput(typed, 'nearby', { today })).toBe(nearby)
  expect(parseDateInput(typed, 'past', { today })).toBe(past)
})

// Two digits that lead past this year drop a century: 27 becomes 2027, then 1927. 26 is not past
// it, and four digits stay as typed.
it.each([
  ['3.4.41', '1941-04-03'],
  ['010127', '1927-01-01'],
  ['24.12.26', '2026-12-24'],
  ['3.4.2041', '2041-04-03'],
])('takes %j for a birth on %s', (typed, expected) => {
  expect(parseDateInput(typed, 'birth', { today: DECEMBER })).toBe(expected)
})

// With `since`, the years around that day are tried, not those around today: 2024-01-01 leads to
// 2024-12-31.
it.each([
  ['30.12.', 'nearby', { min: '2026-12-28' }, '2026-12-30'],
  ['31.12.', 'nearby', { min: '2027-01-01' }, '2027-12-31'],
  ['30.12.', 'coming', { max: '2027-01-31' }, '2026-12-30'],
  ['31.12.', 'past', { since: '2024-01-01' }, '2024-12-31'],
  ['31.12.', 'pastEnd', { today: DECEMBER }, '2026-12-31'],
  ['31.12.', 'pastEnd', {}, '2026-12-31'],
  ['1.2.', 'pastEnd', {}, '2026-02-01'],
  ['8.1.', 'coming', { since: '2028-01-04' }, '2028-01-08'],
  ['5.1.26', 'nearby', { min: '2027-01-01' }, '2026-01-05'], // refused by its field, not changed
] as const)('takes %j as a %s day within %j', (typed, year, bounds, expected) => {
  // The bounds are spread last, so a row can bring its own `today`.
  expect(parseDateInput(typed, year, { today: JANUARY, ...bounds })).toBe(expected)
})

it.each([
  ['3.1.', '2027-01-03'],
  ['5. Januar', '2027-01-05'],
  ['5. März 2026', '2026-03-05'],
  ['Freitag, 5.3.2026', '2026-03-05'],
  ['31.2.2026', null],
  ['5. Brumaire', null],
  ['bald', null],
])('reads %j in a plain text field as %s', (typed, expected) => {
  expect(parseWrittenDay(typed, 'nearby', { today: DECEMBER })).toBe(expected)
})

// "Benötigt am" also has the form of something done; it comes out as "coming" because that pattern
// is tested first.
it.each([
  ['Garantie bis', 'coming'],
  ['Gewünschter Liefertermin', 'coming'],
  ['Urlaub von – bis', 'coming'],
  ['Mietende', 'coming'],
  ['Hauptfälligkeit', 'coming'],
  ['Fertigstellung', 'coming'],
  ['Wiedervorlage', 'coming'],
  ['Krank von – bis', 'nearby'],
  ['Abrechnungszeitraum bis', 'nearby'],
  ['Lieferdatum', 'nearby'],
  ['Datum', 'nearby'],
  ['Kaufdatum', 'past'],
  ['Geburtsdatum des Kindes', 'birth'],
  ['Geboren am', 'birth'],
  ['Geb.-Datum', 'birth'],
  ['Zuletzt geprüft am', 'past'],
  ['Seit wann?', 'past'],
  ['Unfalltag', 'past'],
  ['Schadensdatum', 'past'],
  ['Benötigt am', 'coming'],
  ['Geplant am', 'coming'],
  ['Zu erledigen am', 'coming'],
  ['Abholen am', 'nearby'],
  ['Abgeholt am', 'past'],
])('takes "%s" for a field with a %s day', (label, year) => {
  expect(meantYearOf(label)).toBe(year)
})
