import { expect, it } from 'vitest'
import { readDate, readTime } from './fieldReadings'

const today = '2026-03-01'
const year = { min: '2026-01-01', max: '2026-12-31' }

it.each([
  [readDate('day', '31.02.', {}, today), 'Das Datum verstehe ich nicht – z. B. 17.10.2026.'],
  [readDate('month', '13.2026', {}, today), 'Den Monat verstehe ich nicht – z. B. 10.2026.'],
  [readDate('day', '5.1.27', year, today), 'Bitte zwischen 01.01.2026 und 31.12.2026.'],
  [readDate('day', '5.1.25', { min: year.min }, today), 'Frühestens 01.01.2026.'],
  [readDate('month', 'jan 27', { max: '2026-10' }, today), 'Spätestens Oktober 2026.'],
  [readTime('9:5', {}), 'Die Uhrzeit verstehe ich nicht – z. B. 9:30.'],
  [readTime('19', { min: '08:00', max: '18:00' }), 'Bitte zwischen 08:00 und 18:00 Uhr.'],
  [readTime('7', { min: '08:00' }), 'Frühestens 08:00 Uhr.'],
  [readTime('19', { min: 'früh', max: '18:00' }), 'Spätestens 18:00 Uhr.'],
])('explains what is wrong (%#)', (reading, problem) => {
  expect(reading).toEqual({ problem })
})

it('takes what lies on the bounds', () => {
  expect(readDate('day', '31.12.', year, today)).toEqual({ value: '2026-12-31' })
  expect(readTime('18', { max: '18:00' })).toEqual({ value: '18:00' })
})

it('looks for a day to come only where this year’s lies before the earliest', () => {
  const typed = (min?: string) => readDate('day', '15.10.', { min, coming: true }, '2026-12-27')
  expect(typed()).toEqual({ value: '2027-10-15' })
  expect(typed('2026-12-01')).toEqual({ value: '2027-10-15' })
  expect(typed('2026-10-01')).toEqual({ value: '2026-10-15' })
})

it('takes the nearest day only within the bounds', () => {
  const typed = (min?: string) => readDate('day', '31.12.', { min, nearby: true }, '2027-01-03')
  expect(typed()).toEqual({ value: '2026-12-31' })
  expect(typed('2027-01-01')).toEqual({ value: '2027-12-31' })
})
