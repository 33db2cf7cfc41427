/*
 * Shows a folder as a table in four states: filled, empty, slow and failed. The card knows just
 * the folder id, and the columns and rows come with the answer. The rows reuse the shared
 * invoices, so a change there shows up here.
 */
import type { FolderCardData } from '@vandrel/shared/wire/cards'
import { formatEur } from '@vandrel/shared'
import type { FolderTablePage } from '@vandrel/shared/wire/folders'
import { folderField, folderNode } from '../../../testing/folders'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'
import { invoices } from './papers'

const columns = [
  folderField('title', { label: 'Titel' }),
  folderField('number', { label: 'Nummer' }),
  folderField('gross', { label: 'Betrag', type: 'money' }),
  folderField('paid', { label: 'Bezahlt' }),
  folderField('remark', { label: 'Bemerkung' }),
]
const cell = (text: string) => ({ value: text, text, source: 'user' })

/**
 * Takes four invoices and numbers them E-101 to E-104. From the third row on, `index < 2 &&`
 * yields false, which spreads to nothing, so these rows have no 'paid' cell; 'remark' has none in
 * any row. The total is a capped 1000 although only four rows are present.
 */
const table: FolderTablePage = {
  folder: { ...folderNode('Eingangsrechnungen', { color: 'blue' }), description: '', fields: columns },
  columns,
  items: invoices.slice(0, 4).map((document, index) => ({
    document,
    folderId: null,
    values: {
      number: cell(`E-${101 + index}`),
      gross: cell(formatEur(document.amountGross ?? 0)),
      ...(index < 2 && { paid: cell('Ja') }),
    },
  })),
  total: 1000,
  totalCapped: true,
  nextCursor: null,
}
/**
 * Keeps the columns, so the table has a head but no rows.
 */
const emptyTable: FolderTablePage = {
  ...table,
  folder: { ...table.folder, name: 'Verträge', color: 'yellow' },
  items: [],
  total: 0,
  totalCapped: false,
}

/**
 * `answer` is unknown because it may be a page, NO_ANSWER or SERVER_TROUBLE.
 */
function sample(folderId: string, answer: unknown) {
  const card: FolderCardData = { id: folderId, kind: 'folder', folderId }
  return { card, answers: { [`GET /api/folders/${folderId}/table`]: answer } }
}

export const samples = {
  filled: sample('rechnungen', table),
  empty: sample('vertraege', emptyTable),
  loading: sample('slow', NO_ANSWER),
  failed: sample('trouble', SERVER_TROUBLE),
} satisfies CardSamples
