/*
 * Turns the query of a list or a search into one test for documents. The filters are checked once,
 * up front, and the returned function then only compares; all given filters must hold together,
 * and an absent or empty one lets everything through except voided documents.
 */
import { effectiveDate, isDocumentStatus } from '@vandrel/shared'
import { Refusal } from '../http/refusal'
import { type StoredDocument } from './documents'

/** The test that the filters of a list or a search describe; voided documents show only when asked for. */
export function documentFilter(query: Readonly<Record<string, string>>) {
  const { status, caseId, partyId, from, to } = query
  const docType = query.type || query.docType
  const wrong = [
    ...(status && !isDocumentStatus(status) ? ['status'] : []),
    ...(['from', 'to'] as const).filter((key) => query[key] && !/^\d{4}-\d{2}-\d{2}$/.test(query[key])),
    ...(['minAmount', 'maxAmount'] as const).filter((key) => query[key] && Number.isNaN(Number(query[key]))),
  ]
  // Wrong filters are collected first, so the refusal names each of them at once.
  if (wrong.length > 0) {
    const details = wrong.map((path) => ({ path, message: 'Dieser Filter ist ungültig.' }))
    throw new Refusal(422, 'validation_error', 'Ein Filter ist ungültig.', details)
  }
  // "0" is a non-empty text and becomes the limit 0, not null. So minAmount=0 still drops
  // documents without an amount.
  const [min, max] = [query.minAmount, query.maxAmount].map((text) => (text ? Number(text) : null))

  return (document: StoredDocument): boolean => {
    const day = effectiveDate(document)
    const amount = document.amountGross
    return (
      (status ? document.status === status : document.status !== 'voided') &&
      (!docType || document.docType === docType) &&
      (!caseId || document.caseId === caseId) &&
      (!partyId || document.senderId === partyId) &&
      (!from || day >= from) &&
      (!to || day <= to) &&
      (min == null || (amount !== null && amount >= min)) &&
      (max == null || (amount !== null && amount <= max))
    )
  }
}
