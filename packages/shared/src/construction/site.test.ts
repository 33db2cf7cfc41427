/*
 * Pins the wording of the weather line and the counting of calendar days.
 */
import { expect, it } from 'vitest'
import { shiftIsoDate, weatherText } from './site'

const typed = { text: 'Regen', source: 'manual' }

// Wind of 29 stays out because 30 is the threshold. Halves round upwards, so -3.5 becomes -3, and
// -0.2 becomes a negative zero that prints as 0.
it.each([
  ['nothing', null, ''],
  ['typed words', typed, 'Regen'],
  ['no range from one temperature', { ...typed, tempMin: 3 }, 'Regen'],
  ['neither a dry day nor a breeze', { ...typed, precipitation: 0, wind: 29 }, 'Regen'],
  [
    'all that a service knows',
    { ...typed, tempMin: 3.4, tempMax: 8.6, precipitation: 2.5, wind: 45 },
    'Regen, 3–9 °C, 2,5 mm, Wind bis 45 km/h',
  ],
  ['frost around zero', { text: '', source: 'dwd', tempMin: -3.5, tempMax: -0.2 }, '-3–0 °C'],
])('words the weather: %s', (_case, weather, text) => {
  expect(weatherText(weather)).toBe(text)
})

// The night to 30 March 2025 loses an hour in Germany.
it('counts days over the clock change and the end of February', () => {
  expect([shiftIsoDate('2025-03-30', 1), shiftIsoDate('2025-03-01', -1)]).toEqual([
    '2025-03-31',
    '2025-02-28',
  ])
})
