/*
 * Supplies the invoices and document answers that other samples share.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { documentDetail } from '../../../testing/documents'
import type { SampleAnswers } from '../sampleKit'

/**
 * The position sets ids and date: the third entry becomes 'invoice-3' of '2026-03-04'. Other
 * samples name these ids, so add at the end. A ninth entry would give the invalid day '010'.
 */
const INVOICES = [
  ['Lackwerk Süd', '77120', 689.45],
  ['Beschlagzentrum Vogt', '4410', 1305.6],
  ['Brandner Holzhandel', '2026-1187', 1615.19],
  ['Autohaus Remstal', '90412', 524.31],
  ['Werkzeug Huber', 'R-3318', 486.2],
  ['Glas Mayr', '26-077', 986.4],
  ['Sägen-Lang', '3318', 153.75],
  ['Stadtwerke Waiblingen', '118 204', 412],
] as const

/** The invoices that several kinds of cards show. */
export const invoices: DocumentDetail[] = INVOICES.map(([name, number, amountGross], index) =>
  documentDetail(`invoice-${index + 1}`, {
    title: `${name} ${number}`,
    sender: { id: `party-${index + 1}`, name },
    documentDate: `2026-03-0${index + 2}`,
    amountGross,
  }),
)

/**
 * Keys each document by the path that loads it.
 */
export const answersFor = (documents: DocumentDetail[]): SampleAnswers =>
  Object.fromEntries(documents.map((document) => [`GET /api/documents/${document.id}`, document]))
