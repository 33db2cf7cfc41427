/*
 * Checks that each reading holds either a value or the German sentence that tells the user what is
 * wrong, for days, months and times.
 */
import { expect, it } from 'vitest'
import { readDate, readTime } from './fieldReadings'

const today = '2026-03-01'
const year = { min: '2026-01-01', max: '2026-12-31' }

// The readings are made while the table is built, and %# names a case by its index. The bound
// "früh" is no time, so it is dropped and the sentence names 18:00 alone.
it.each([
  [readDate('31.02.', 'nearby', { today }), 'Das Datum verstehe ich nicht – z. B. 17.10.2026.'],
  [readDate('13.2026', undefined, { today }), 'Den Monat verstehe ich nicht – z. B. 10.2026.'],
  [readDate('5.1.27', 'nearby', { ...year, today }), 'Bitte zwischen 01.01.2026 und 31.12.2026.'],
  [readDate('5.1.25', 'nearby', { min: year.min, today }), 'Frühestens 01.01.2026.'],
  [readDate('jan 27', undefined, { max: '2026-10', today }), 'Spätestens Oktober 2026.'],
  [readTime('9:5', {}), 'Die Uhrzeit verstehe ich nicht – z. B. 9:30.'],
  [readTime('7:30', { onlyHours: true }), 'Hier gehen nur volle Stunden – z. B. 7 Uhr.'],
  [readTime('19', { min: '08:00', max: '18:00' }), 'Bitte zwischen 08:00 und 18:00 Uhr.'],
  [readTime('7', { min: '08:00' }), 'Frühestens 08:00 Uhr.'],
  [readTime('19', { min: 'früh', max: '18:00' }), 'Spätestens 18:00 Uhr.'],
])('explains what is wrong (%#)', (reading, problem) => {
  expect(reading).toEqual({ problem })
})

// Both bounds are inclusive: 18 becomes 18:00, which equals max and passes.
it('takes what lies on the bounds', () => {
  expect(readDate('31.12.', 'nearby', { ...year, today })).toEqual({ value: '2026-12-31' })
  expect(readTime('18', { max: '18:00' })).toEqual({ value: '18:00' })
})

it('reads a day typed on the number pad, which has a comma in place of the dot', () => {
  expect(readDate('1,2,27', 'nearby', { today })).toEqual({ value: '2027-02-01' })
})
