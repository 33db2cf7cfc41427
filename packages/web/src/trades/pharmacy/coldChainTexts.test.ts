/*
 * Checks the list of missing days at its limit, and German number signs.
 */
import { expect, it } from 'vitest'
import { missingDaysText, temperatureText } from './coldChainTexts'

it('names the first missing days and counts the others', () => {
  // From 10 to 24 March: twelve are named, three counted.
  const days = Array.from({ length: 15 }, (_, at) => `2026-03-${10 + at}`)
  expect(missingDaysText(days)).toMatch(/^Ohne Eintrag: 10\.03\.2026, .*21\.03\.2026 und 3 weitere$/)
  expect(missingDaysText(days.slice(0, 12))).toMatch(/21\.03\.2026$/)
  expect([null, 9.5].map(temperatureText)).toEqual(['–', '9,5 °C'])
})
