/*
 * Shows three suggested questions, once ready to use and once while the host is busy answering.
 */
import type { SuggestionsCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

const card: SuggestionsCardData = {
  id: 'suggestions',
  kind: 'suggestions',
  items: [
    'Was ist diese Woche fällig?',
    'Zeig mir offene Rechnungen',
    'Welche Lieferscheine von Brandner haben noch keine Rechnung?',
  ],
}

export const samples = {
  open: { card },
  whileAnswering: { card, host: { isBusy: true } },
} satisfies CardSamples
