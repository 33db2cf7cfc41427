/*
 * Shows lists of documents given by id, from a folder, from a search, in compact form, still
 * loading and deleted.
 */
import type { DocumentsCardData } from '@vandrel/shared/wire/cards'
import { NO_ANSWER, type CardSamples } from '../sampleKit'
import { answersFor, invoices } from './papers'

const ids = invoices.map(({ id }) => id)
const answers = answersFor(invoices)
/**
 * Lists all eight invoices unless `fields` names other ids.
 */
const documents = (id: string, fields: Partial<DocumentsCardData>): DocumentsCardData => ({
  id,
  kind: 'documents',
  documentIds: ids,
  ...fields,
})

/**
 * `total` may exceed the ids: 40 against three, or 12 against eight. The slash in the folder id
 * and the ampersand in the query need encoding in a URL.
 */
export const samples = {
  ofFolder: {
    card: documents('of-folder', {
      title: 'Rechnungen mit Skonto',
      documentIds: ids.slice(0, 3),
      total: 40,
      folderId: 'ein/gang',
    }),
    answers,
  },
  many: { card: documents('many', { query: 'Holz & Leim', total: 12 }), answers },
  compact: {
    card: documents('compact', { documentIds: ids.slice(0, 2) }),
    flags: { compact: true },
    answers,
  },
  loading: {
    card: documents('loading', { documentIds: ['slow', 'slower'] }),
    answers: { 'GET /api/documents/slow': NO_ANSWER },
  },
  gone: { card: documents('gone', { documentIds: ['deleted'] }) },
} satisfies CardSamples
