import { toCents } from '@vandrel/shared'
import { cases } from '../cases/cases'
import type { Firm } from '../core/session'
import { counts, documentsOf, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'

const NO_HOUSE = 'ohne Haus'
const MONEY_TYPES = ['rechnung', 'quittung', 'gutschrift', 'bescheid']

/** A value that somebody typed or that was read, by the key of its column. */
export const valueOf = ({ fieldValues, facts }: StoredDocument, key: string) =>
  Object.hasOwn(fieldValues, key) ? fieldValues[key] : activeFact(facts, [key])?.valueText

const yearOf = (document: StoredDocument) =>
  String(valueOf(document, 'abrechnungsjahr') ?? (document.documentDate ?? document.createdAt).slice(0, 4))

export const houseOf = (firm: Firm, document: StoredDocument) =>
  cases(firm).get(document.caseId)?.name ?? activeFact(document.facts, ['project'])?.valueText ?? NO_HOUSE

/** What the firm has paid for its houses, and been given back, by the papers that count for a year. */
export const papersOfYear = (firm: Firm, year: string) =>
  documentsOf(firm).filter(
    (document) =>
      counts(document) && MONEY_TYPES.includes(document.docType ?? '') && yearOf(document) === year,
  )

/** Below zero for a credit note. */
export const centsOfPaper = ({ docType, amountGross }: StoredDocument) =>
  (docType === 'gutschrift' ? -1 : 1) * toCents(amountGross ?? 0)
