/*
 * Shows the risk found on an invoice as open, reported, resolved and without findings. The card
 * doubles as the server's answer, so reporting or resolving returns the same card with a new
 * status.
 */
import type { RiskCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

const card: RiskCardData = {
  id: 'risk',
  kind: 'risk',
  documentId: 'invoice-2',
  title: 'Beschlagzentrum Vogt 4410',
  level: 'high',
  signals: [
    {
      code: 'sender',
      label: 'Ungewohnter Absender',
      detail: 'Die Mail kam von vogt-beschlag.example, sonst von vogt.example.',
      why: 'Betrüger schreiben von Adressen, die der echten ähneln.',
    },
    {
      code: 'iban',
      label: 'Neue Bankverbindung',
      detail: 'Die letzten 11 Rechnungen gingen auf ein anderes Konto.',
      why: 'Eine geänderte IBAN ist der häufigste Trick.',
      source: { page: 4, quote: 'Bitte beachten Sie unsere neue IBAN' },
    },
  ],
}
/**
 * Resolving also lowers the level to 'low', while reporting leaves it at 'high'.
 */
const answers = {
  'GET /api/risk/invoice-2': card,
  'POST /api/risk/invoice-2/report': { ...card, status: 'reported' },
  'POST /api/risk/invoice-2/resolve': { ...card, status: 'resolved', level: 'low' },
}
/**
 * Keeps only the signal about the sender.
 */
const signals = card.signals.slice(0, 1)
const reported: RiskCardData = { ...card, level: 'medium', status: 'reported', signals }

/**
 * The later GET key replaces the one from `answers`. Without it, loading the reported card would
 * bring back the open one.
 */
export const samples = {
  open: { card, answers },
  reported: { card: reported, answers: { ...answers, 'GET /api/risk/invoice-2': reported } },
  resolved: { card: { ...card, level: 'low', status: 'resolved', signals } },
  nothingFound: { card: { ...card, level: 'none', signals: [] } },
} satisfies CardSamples<RiskCardData>
