/*
 * Shows tables with mixed cells, with many rows, on the canvas and with no rows at all.
 */
import type { TableCardData } from '@vandrel/shared/wire/figureCards'
import { SERVER_TROUBLE, type CardSamples } from '../sampleKit'

/**
 * Amounts are formatted texts, so sorting them as plain text would put '18.420,35 €' before
 * '5.240,15 €'. One date is null.
 */
const suppliers: TableCardData = {
  id: 'suppliers',
  kind: 'table',
  title: 'Ausgaben je Lieferant',
  columns: ['Lieferant', 'Belege', 'Betrag', 'Zuletzt'],
  rows: [
    ['Lackwerk Süd GmbH', 7, '5.240,15 €', '04.03.2026'],
    ['Brandner Holzhandel', 14, '18.420,35 €', '10.03.2026'],
    ['Glas Mayr', 4, '986,40 €', '20.02.2026'],
    ['Beschlagzentrum Vogt', 11, '9.310,80 €', '08.03.2026'],
    ['Autohaus Remstal', 3, '2.874,31 €', null],
    ['Werkzeug Huber e. K.', 2, '1.735,70 €', '09.02.2026'],
  ],
}

/**
 * The hours vary between 30 and 36 in halves, the same on each load: week 2 gets 30 + 7 / 2 =
 * 33.5. Only the first three weeks have a document.
 */
const hours: TableCardData = {
  id: 'hours',
  kind: 'table',
  columns: ['Stundenzettel', 'Stunden'],
  rows: Array.from({ length: 14 }, (_, at) => [`Woche ${at + 1}`, 30 + ((at * 7) % 13) / 2]),
  documentIds: Array.from({ length: 14 }, (_, at) => (at < 3 ? `zettel-${at + 1}` : null)),
}

/**
 * The export to a spreadsheet fails here on purpose, through SERVER_TROUBLE.
 */
export const samples = {
  suppliers: { card: suppliers, answers: { 'POST /api/editor/table-xlsx': SERVER_TROUBLE } },
  long: { card: hours },
  onCanvas: { card: { ...suppliers, title: 'Ausgaben im Quartal' }, flags: { expanded: true } },
  empty: { card: { ...suppliers, title: 'Offene Mahnungen', rows: [] } },
} satisfies CardSamples<TableCardData>
