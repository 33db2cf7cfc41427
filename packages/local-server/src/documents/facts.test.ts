/*
 * Pins down how a typed correction becomes a fact: a date without a year gets one from the field's
 * label, and an IBAN must pass its check. Each case builds a proposed fact with half confidence
 * and puts it through correctFact.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { correctFact, newFact } from './facts'

const fact = (label: string, type: 'date' | 'iban') =>
  newFact({ key: 'value', label, type }, '', { confidence: 0.5, page: 1, bbox: null, quote: null })

it('reads a corrected day without a year as the one that its field means', () => {
  const corrected = (label: string, typed: string) =>
    correctFact(fact(label, 'date'), typed, '2024-12-20').valueDate
  expect(corrected('Zahlen bis', '3.1.')).toBe('2025-01-03')
  expect(corrected('Zahlen bis', '5. Januar')).toBe('2025-01-05')
  const yesterday = addDays(todayIso(), -1)
  // Cutting to six characters leaves day and month, as in "16.10.", so the expected year must come
  // from the label alone.
  expect(corrected('Rechnungsdatum', formatIsoDate(yesterday).slice(0, 6))).toBe(yesterday)
  expect(() => corrected('Rechnungsdatum', 'bald')).toThrow('Bitte gib ein Datum ein')
})

it('confirms no account number that can’t exist', () => {
  const iban = fact('IBAN', 'iban')
  expect(correctFact(iban, 'DE89 3704 0044 0532 0130 00').status).toBe('confirmed')
  expect(() => correctFact(iban, 'DE00 1234')).toThrow('Diese IBAN ist nicht gültig.')
})
