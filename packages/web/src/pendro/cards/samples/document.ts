/*
 * Shows a document card for a filed invoice, a scan still being read, a slow request and a failed
 * one. The card carries the document's id and a few display wishes, while title, facts and chips
 * come from the answer to the GET request.
 */
import type { DocumentCardData } from '@vandrel/shared/wire/cards'
import { documentDetail } from '../../../testing/documents'
import { sampleFact } from '../../../testing/sampleFact'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'
import { answersFor } from './papers'

/**
 * The facts mix several cases: a superseded gross amount with two digits swapped (1.651,19 instead
 * of 1.615,19), an order without a value, and facts with and without a page. The current gross
 * fact has to agree with `amountGross`.
 */
const invoice = documentDetail('brandner', {
  title: 'Brandner 2026-1187',
  sender: { id: 'brandner', name: 'Brandner Holzhandel' },
  amountGross: 1615.19,
  facts: [
    sampleFact('sender', 'Brandner Holzhandel', { label: 'Absender', page: 1 }),
    sampleFact('old_gross', '1.651,19 €', { label: 'Betrag brutto', status: 'superseded' }),
    sampleFact('order', '', { label: 'Bestellung' }),
    sampleFact('number', '2026-1187', { label: 'Nummer', page: 1 }),
    sampleFact('gross', '1.615,19 €', { label: 'Betrag brutto', page: 2 }),
    sampleFact('iban', 'DE02 1203 0000 0000 2020 51', { label: 'IBAN' }),
    sampleFact('due', '09.04.2026', { label: 'Fällig am', page: 2 }),
  ],
  chips: [
    { label: 'Skonto bis 20.03.', tone: 'green' },
    { label: 'Küche Hofer', tone: 'teal' },
  ],
  organizedSummary: {
    text: 'Ich habe die Rechnung bei Küche Hofer abgelegt und die Skontofrist eingetragen.',
    folder: null,
    fields: [],
    tags: { added: [] },
    links: [],
    deadlines: [],
    missing: [],
  },
})
/**
 * Still processing, so there is no gross amount yet.
 */
const unread = documentDetail('scan', {
  title: 'Scan vom 12.03.',
  docType: 'sonstiges',
  status: 'processing',
  amountGross: null,
})

/**
 * `fields` is spread last and would win over the id and kind set before it.
 */
const about = (documentId: string, fields?: Partial<DocumentCardData>): DocumentCardData => ({
  id: documentId,
  kind: 'document',
  documentId,
  ...fields,
})

/**
 * The page and the focus field belong together: 'due' is a fact found on page 2.
 */
export const samples = {
  filed: {
    card: about(invoice.id, { page: 2, focusField: 'due', actions: ['Überweisung vorbereiten'] }),
    answers: answersFor([invoice]),
  },
  beingRead: { card: about(unread.id), answers: answersFor([unread]) },
  loading: { card: about('slow'), answers: { 'GET /api/documents/slow': NO_ANSWER } },
  failed: { card: about('trouble'), answers: { 'GET /api/documents/trouble': SERVER_TROUBLE } },
} satisfies CardSamples
