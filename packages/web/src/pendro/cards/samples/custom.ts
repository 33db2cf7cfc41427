/*
 * Builds custom cards, whose layout is a spec of blocks and whose figures come from named data
 * sets. A block picks its set through `from` and its columns through their keys, so these names
 * have to agree between spec and data. The samples cover a plain card, a pinned one with tabs, a
 * grid with incomplete data and a guest's view.
 */
import type { CustomCardData, CustomCardDataSet, CustomCardSpec } from '@vandrel/shared/wire/customCards'
import type { CardSamples } from '../sampleKit'
import { answersFor, invoices } from './papers'

/**
 * `documentIds` runs parallel to `rows`: the first row belongs to 'invoice-3', and the last has no
 * document. Adding, removing or moving a row means doing the same here.
 */
const receipts: CustomCardDataSet = {
  label: 'Belege Küche Hofer',
  columns: [
    { key: 'title', label: 'Beleg', type: 'text' },
    { key: 'day', label: 'Datum', type: 'date' },
    { key: 'amount', label: 'Betrag', type: 'money' },
  ],
  rows: [
    { title: 'Rechnung Brandner 2026-1187', day: '2026-03-10', amount: 1615.19 },
    { title: 'Beschläge von Vogt', day: '2026-02-27', amount: 1914.06 },
    { title: 'Öl und Lack', day: '2026-03-06', amount: 689.4 },
  ],
  documentIds: ['invoice-3', 'invoice-2', null],
}

/**
 * The default data has the single key `receipts`, which is the name the blocks use in `from`. A
 * spec that reads another set has to pass its own data, as the grid does.
 */
const cardOf = (
  id: string,
  spec: CustomCardSpec,
  data: CustomCardData['data'] = { receipts },
): CustomCardData => ({
  id,
  kind: 'custom',
  spec,
  data,
  refreshedAt: '2026-03-12T08:12:00',
})

/**
 * From the three receipts the sum is 1615.19 + 1914.06 + 689.40 = 4218.65, the average about
 * 1406.22 and the count 3. The count needs no column.
 */
const project = cardOf('project', {
  title: 'Stand Küche Hofer',
  blocks: [
    { type: 'kpi', label: 'Material', from: 'receipts', column: 'amount', agg: 'sum' },
    { type: 'kpi', label: 'Im Schnitt', from: 'receipts', column: 'amount', agg: 'avg' },
    { type: 'kpi', label: 'Belege', from: 'receipts', agg: 'count' },
    { type: 'title', text: 'Bisher' },
    { type: 'timeline', from: 'receipts', date: 'day', label: 'title' },
    {
      type: 'buttons',
      items: [
        { kind: 'ask', label: 'Abschlag schreiben', text: 'Schreib einen Abschlag für die Küche Hofer' },
        { kind: 'open', label: 'Zum Projekt', route: '/projekte' },
      ],
    },
  ],
})

/**
 * `tab` counts from zero, so 1 is 'Melden' and 2 is 'Zahlen'; the first form names no tab. The
 * placeholders in `text` are the keys of the form's own fields, so renaming a field means changing
 * the text too. Only `what` is required, which means the other placeholders can be left without a
 * value.
 */
const tabs = cardOf('tabs', {
  title: 'Material Küche Hofer',
  layout: 'tabs',
  tabs: ['Bestellen', 'Melden', 'Zahlen'],
  blocks: [
    {
      type: 'form',
      title: 'Nachbestellen',
      fields: [
        { key: 'what', label: 'Was fehlt', type: 'text', required: true },
        { key: 'amount', label: 'Menge', type: 'number' },
        { key: 'from', label: 'Lieferant', type: 'select', options: ['Brandner', 'Vogt'] },
        { key: 'day', label: 'Bis', type: 'date' },
      ],
      submit: {
        kind: 'ask',
        label: 'Bestellung entwerfen',
        text: 'Bestell {amount} {what} bei {from} bis {day}',
      },
    },
    {
      type: 'form',
      tab: 1,
      fields: [{ key: 'what', label: 'Was ist beschädigt', type: 'text' }],
      submit: { kind: 'ask', label: 'Mangel melden', text: 'Mangel: {what}' },
    },
    { type: 'table', tab: 2, from: 'receipts' },
  ],
})

/**
 * One set is marked as truncated and the other carries an error in place of columns and rows, so
 * the wages figure has nothing to add up. The `{title}` in the list action is a column key of the
 * receipts, not a form field.
 */
const grid = cardOf(
  'grid',
  {
    title: 'Kosten im Blick',
    layout: 'grid',
    blocks: [
      { type: 'kpi', label: 'Material', from: 'receipts', column: 'amount', agg: 'sum' },
      { type: 'kpi', label: 'Löhne', from: 'wages', column: 'amount', agg: 'sum' },
      { type: 'chart', from: 'receipts', x: 'day', y: 'amount', chart: 'bar' },
      {
        type: 'list',
        from: 'receipts',
        label: 'title',
        detail: 'amount',
        action: { kind: 'ask', label: 'Prüfen', text: 'Prüf {title}' },
      },
      {
        type: 'text',
        text: 'Die Beschläge waren teurer als angeboten.',
        from: 'receipts',
        documentIds: ['invoice-2'],
      },
      { type: 'table', from: 'receipts', columns: ['title', 'amount'], title: 'Alle Belege' },
      { type: 'preview', from: 'receipts' },
    ],
  },
  {
    receipts: { ...receipts, truncated: true },
    wages: { label: 'Löhne', columns: [], rows: [], error: 'Die Löhne darfst Du nicht sehen.' },
  },
)

/**
 * Running the card again returns the same project under a new id and a later time, 09:30 instead
 * of 08:12. The id that pinning hands out is also the last part of the DELETE path, so both must
 * stay equal.
 */
const answers = {
  'POST /api/cards/custom/run': { card: { ...project, id: 'anew', refreshedAt: '2026-03-12T09:30:00' } },
  'POST /api/cards/tiles': { id: 'kachel' },
  'DELETE /api/cards/tiles/kachel': {},
}

/**
 * The grid refers to 'invoice-2' and 'invoice-3', and answering for all invoices covers both.
 */
export const samples = {
  project: { card: project, answers },
  tabsPinned: { card: { ...tabs, tileId: 'kachel' } },
  gridIncomplete: { card: grid, answers: answersFor(invoices) },
  guestWhileAnswering: { card: project, host: { canWrite: false, isBusy: true } },
} satisfies CardSamples<CustomCardData>
