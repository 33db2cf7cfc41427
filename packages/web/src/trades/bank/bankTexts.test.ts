/*
 * Pins down the German texts of the bank screen and the check that a CSV mapping is complete. The
 * cases sit at the edges: limits of confidence, singular and plural, missing names and parts that
 * are left out at zero.
 */
import type { MatchSuggestion } from '@vandrel/shared/wire/bank'
import { expect, it } from 'vitest'
import {
  bulkHeading,
  clarifyQuestion,
  confidenceText,
  decisionResultText,
  importResultText,
  isMappingComplete,
} from './bankTexts'

// The limits 0.9 and 0.6 belong to the higher step: 0.89 and 0.59 already fall to the next one.
it.each([
  [0.9, 'sehr sicher'],
  [0.89, 'sicher'],
  [0.8, 'sicher'],
  [0.6, 'wahrscheinlich'],
  [0.59, 'unsicher'],
])('tells a confidence of %s as "%s"', (confidence, text) => expect(confidenceText(confidence)).toBe(text))

// Each letter is one suggestion: "o" is outgoing, anything else incoming. Outgoing ones alone are
// headed as payments received; in the mixed case "oi" the heading speaks of invoices and counts
// both.
it.each([
  ['', 'Keine sicheren Zuordnungen'],
  ['o', 'Zahlungseingang erkannt – übernehmen?'],
  ['oo', '2 Zahlungseingänge erkannt – übernehmen?'],
  ['i', 'Diese Rechnung ist bezahlt – übernehmen?'],
  ['oi', 'Diese 2 Rechnungen sind bezahlt – übernehmen?'],
])('heads the safe matches "%s" with "%s"', (directions, heading) => {
  const suggestions = [...directions].map((letter) => ({
    direction: letter === 'o' ? 'outgoing' : 'incoming',
  }))
  expect(bulkHeading(suggestions as MatchSuggestion[])).toBe(heading)
})

// The amount gets a dot for thousands and a comma for cents, while the date stays as it is stored.
// A null name becomes "ohne Namen", an empty purpose a dash.
it('asks about a booking with its German amount, also when it has no name and purpose', () => {
  const booking = { id: 'b', bookingDate: '2026-03-09', amount: -1234.5, counterpartyName: null, purpose: '' }
  expect(clarifyQuestion(booking)).toContain(': 2026-03-09, -1.234,50 €, ohne Namen, Zweck „–“. Such ')
})

// The number of bookings is told even at 0, but duplicates, suggestions and unread lines only when
// there are some. A decision that merely skipped something gives an empty text.
it('sums up what an import and a decision did', () => {
  expect(importResultText({ added: 1, duplicates: 0, suggestions: 0 })).toBe('1 Buchung eingelesen')
  expect(importResultText({ added: 2, duplicates: 0, suggestions: 0, unread: 1 })).toBe(
    '2 Buchungen eingelesen · 1 Zeile ohne lesbaren Tag oder Betrag ausgelassen',
  )
  expect(importResultText({ added: 0, duplicates: 4, suggestions: 2 })).toBe(
    '0 Buchungen eingelesen · 4 schon bekannt · 2 Vorschläge',
  )
  expect(decisionResultText({ paid: 1, partial: 2, skipped: [] })).toBe(
    '1 Rechnung als bezahlt markiert · 2 Teilzahlungen vermerkt',
  )
  expect(decisionResultText({ paid: 0, partial: 0, skipped: [{ reason: 'x' }] })).toBe('')
})

// A credit column alone counts as an amount. "side" doesn't, even next to a day, and an amount
// without a day isn't enough either.
it('reads a CSV file once its day and an amount are known', () => {
  expect(isMappingComplete({ Tag: 'bookingDate', Haben: 'credit' })).toBe(true)
  expect(isMappingComplete({ Tag: 'bookingDate', 'S/H': 'side' })).toBe(false)
  expect(isMappingComplete({ Umsatz: 'amount' })).toBe(false)
})
