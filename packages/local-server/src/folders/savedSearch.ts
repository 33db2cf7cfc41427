/*
 * Turns a saved search into a test for single documents, and tells whether a bill is still owed.
 * What depends only on the query is worked out once, when the filter is built; the returned
 * function then runs for each document. All conditions have to hold together, and one that the
 * query leaves out lets every document pass, except that voided ones are hidden by default.
 */
import { addDays, effectiveDate, normalizeSearchText, todayIso, type SmartQuery } from '@vandrel/shared'
import type { Firm } from '../core/session'
import { deadlinesOf, isPaidOrDone, owedCentsOf } from '../deadlines/deadlines'
import { directionOf, senderOf, type StoredDocument } from '../documents/documents'
import { isActive } from '../documents/facts'
import { matchDocument, searchTerms } from '../search/matchDocument'
import { isClientsBill } from '../tax/clients'

/** The test that a saved search describes; cheap conditions come first, for it runs over every document. */
export function savedSearchFilter(firm: Firm, query: SmartQuery) {
  const {
    docTypes,
    status,
    minAmount,
    maxAmount,
    from,
    to,
    caseId,
    folderIds,
    direction,
    fields = [],
  } = query
  const party = normalizeSearchText(query.partyName ?? '')
  const terms = searchTerms(query.text ?? '')
  // Compared with undefined because 0 is a real value: it means due by today. There is no earliest
  // day, so overdue deadlines match as well, and -7 finds only those at least a week overdue. The
  // day is fixed when the filter is built.
  const lastDay = query.dueWithinDays === undefined ? null : addDays(todayIso(), query.dueWithinDays)

  // One and the same deadline has to be open, of a wanted kind and due in time; two that each meet
  // a part don't add up.
  const hasDeadline = (document: StoredDocument) =>
    deadlinesOf(firm, document).some(
      (one) =>
        one.status === 'open' &&
        (query.deadlineKinds?.includes(one.kind) ?? true) &&
        (!lastDay || one.dueDate <= lastDay),
    )

  return (document: StoredDocument): boolean => {
    const { amountGross } = document
    const hasTag = (wanted: string) => document.tags.some((tag) => tag.toLowerCase() === wanted.toLowerCase())
    // Voided documents appear only when the query names that status. A document without an amount
    // fails any limit, even a minAmount of 0. The last line relies on matchDocument giving more
    // than 0 when there are no search terms, or searches without text would find nothing.
    return (
      (status ? status.includes(document.status) : document.status !== 'voided') &&
      (!docTypes || docTypes.some((type) => type === document.docType)) &&
      (minAmount === undefined || (amountGross !== null && amountGross >= minAmount)) &&
      (maxAmount === undefined || (amountGross !== null && amountGross <= maxAmount)) &&
      (!from || effectiveDate(document) >= from) &&
      (!to || effectiveDate(document) <= to) &&
      (!caseId || document.caseId === caseId) &&
      (!folderIds || folderIds.includes(document.folderId ?? '')) &&
      (query.anyTags?.some(hasTag) ?? true) &&
      (query.tags?.every(hasTag) ?? true) &&
      !query.notTags?.some(hasTag) &&
      (!query.unpaid || isOwed(firm, document)) &&
      (!direction || directionOf(firm, document) === direction) &&
      (!party || normalizeSearchText(senderOf(firm, document) ?? '').includes(party)) &&
      (!(lastDay || query.deadlineKinds) || hasDeadline(document)) &&
      fields.every((condition) => fieldHolds(condition, document)) &&
      matchDocument(firm, document, terms) > 0
    )
  }
}

/** Nothing is owed on a cancellation, or when partial invoices have asked for all. */
export const isOwed = (firm: Firm, document: StoredDocument) =>
  !isPaidOrDone(firm, document) &&
  !isClientsBill(firm, document) &&
  (owedCentsOf(firm, document) ?? Infinity) > 0 // what names no amount may ask for one

function fieldHolds(
  { key, op, value }: NonNullable<SmartQuery['fields']>[number],
  { facts }: StoredDocument,
): boolean {
  // One active fact with the key is enough, even if others with the same key fail. A number is
  // compared with valueNum, anything else with valueDate, and a fact that lacks that value doesn't
  // match. Limits are inclusive: gte 500 accepts 500.
  return facts.some((fact) => {
    if (fact.key !== key || !isActive(fact)) return false
    if (op === 'contains') return fact.valueText.toLowerCase().includes(String(value).toLowerCase())
    const own = typeof value === 'number' ? fact.valueNum : fact.valueDate
    return own !== null && (op === 'gte' ? own >= value : own <= value)
  })
}
