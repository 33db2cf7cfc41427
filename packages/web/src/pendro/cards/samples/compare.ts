/*
 * Builds one comparison of an order with its invoice and derives a second one from it that holds
 * just the matching rows.
 */
import type { CompareCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'

const same = (label: string, value: string) => ({ label, left: value, right: value, diff: false })

/**
 * Each `delta` is right minus left: 118,40 − 109,90 gives +8,50. The delivery row has none,
 * because its left side is words rather than an amount.
 */
const card: CompareCardData = {
  id: 'compare',
  kind: 'compare',
  title: 'Bestellung und Rechnung',
  leftId: 'order',
  rightId: 'brandner',
  leftLabel: 'Bestellung 0227',
  rightLabel: 'Brandner 2026-1187',
  rows: [
    same('Lieferant', 'Brandner Holzhandel'),
    { label: 'Preis Eiche 27 mm', left: '109,90 €', right: '118,40 €', diff: true, delta: '+8,50 €' },
    { label: 'Anlieferung', left: 'frei Haus', right: '45,00 €', diff: true },
    same('Zahlungsziel', '30 Tage'),
    { label: 'Betrag brutto', left: '1.500,95 €', right: '1.615,19 €', diff: true, delta: '+114,24 €' },
  ],
}

/**
 * Dropping the rows with `diff` leaves two, supplier and payment term. This card also goes without
 * a title and column labels.
 */
export const samples = {
  differing: { card },
  equal: {
    card: {
      id: 'equal',
      kind: 'compare',
      leftId: 'a',
      rightId: 'b',
      rows: card.rows.filter(({ diff }) => !diff),
    },
    flags: { expanded: true },
  },
} satisfies CardSamples<CompareCardData>
