/*
 * Samples of the briefing card from a full day down to one with nothing to do.
 */
import type { BriefingCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

/**
 * The id is built from the three counts, such as `briefing-8-2-14`, so samples with equal counts
 * would share one.
 */
const briefing = (needsYou: number, processing: number, filed: number): BriefingCardData => ({
  id: `briefing-${needsYou}-${processing}-${filed}`,
  kind: 'briefing',
  dateLabel: 'Donnerstag, 12. März',
  greeting: 'Guten Morgen, Miriam',
  stats: { needsYou, filed, linked: 3 },
  processing,
})

export const samples = {
  fullDay: { card: briefing(8, 2, 14) },
  oneThing: { card: briefing(1, 0, 0), host: { isBusy: true } },
  onlyReading: { card: briefing(0, 1, 0) },
  calm: { card: briefing(0, 0, 0) },
} satisfies CardSamples
