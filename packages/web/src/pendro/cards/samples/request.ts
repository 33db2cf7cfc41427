/*
 * Shows requests for a document or a decision. The first kind has no `ask`, the second sets it to
 * 'choice'.
 */
import type { RequestCardData } from '@vandrel/shared/wire/cards'
import type { CardSamples } from '../sampleKit'
import { invoices } from './papers'

const document: RequestCardData = {
  id: 'request',
  kind: 'request',
  question: 'Welchen Lieferschein soll ich abgleichen?',
  hint: 'Ein Foto reicht.',
  docType: 'lieferschein',
}

const choice: RequestCardData = {
  id: 'request-choice',
  kind: 'request',
  ask: 'choice',
  question: 'Mit Skonto überweisen?',
  options: [
    { value: 'ja', label: 'Ja' },
    { value: 'nein', label: 'Nein' },
  ],
}

/**
 * The archive answer is a full list of three, with no further page. The read-only case limits the
 * sources to 'pick' and drops the hint.
 */
export const samples = {
  document: {
    card: document,
    answers: { 'GET /api/documents': { items: invoices.slice(0, 3), nextCursor: null, total: 3 } },
  },
  onlyArchive: { card: { ...document, hint: undefined, sources: ['pick'] }, host: { canWrite: false } },
  choice: { card: choice },
} satisfies CardSamples
