/*
 * Decides whether one stored document meets a saved search. The conditions are joined by AND, and
 * one that is left out or is an empty list narrows nothing. matchesSearch first tests what the
 * document and its sender's name can answer, and only for those that pass does it fetch the
 * deadlines and the read text. Directions and facts have helpers of their own at the end.
 */
import { addDays, normalizeSearchText, todayIso, type SmartQuery } from '@vandrel/shared'
import type { StoredDocument } from '../documents/document'
import { isActive } from '../documents/facts'
import type { Server } from '../server'

/** What people may save as a search: the conditions of the packs' own folders and many more. */
export interface SavedSearch extends SmartQuery {
  notTags?: string[]
  partyName?: string
  minAmount?: number
  maxAmount?: number
  from?: string
  to?: string
  caseId?: string
  folderIds?: string[]
  text?: string
  fields?: { key: string; op: 'contains' | 'gte' | 'lte'; value: string | number }[]
}

export const isPaid = ({ tags }: StoredDocument) => tags.some((tag) => tag.toLowerCase() === 'bezahlt')

export function matchesSearch({ records }: Server, query: SavedSearch, document: StoredDocument): boolean {
  // A search without a status finds documents of every status but this one; voided documents show
  // up only when the search names it.
  if (document.status === 'voided' && !query.status?.includes('voided')) return false
  const { amountGross, docType, status, caseId, folderId } = document
  // A document without a date counts by the day of its creation. Days written as "2026-03-05" sort
  // correctly as strings, so they are compared as such below, with both ends included.
  const day = document.documentDate ?? document.createdAt.slice(0, 10)
  const tags = document.tags.map((tag) => tag.toLowerCase())
  const hasTag = (tag: string) => tags.includes(tag.toLowerCase())
  const sender = document.senderId ? (records.get('parties', document.senderId)?.name ?? '') : ''
  const includes = (text: string, part: string) =>
    normalizeSearchText(text).includes(normalizeSearchText(part))

  // The amount limits are compared with undefined so that 0 is a real limit. A document without an
  // amount fails as soon as either limit is set, even a minimum of 0.
  const simple =
    (!query.docTypes?.length || query.docTypes.some((type) => type === docType)) &&
    (!query.direction || directionOf(records, document, sender) === query.direction) &&
    (!query.status?.length || query.status.includes(status)) &&
    (!query.partyName || includes(sender, query.partyName)) &&
    (query.minAmount === undefined || (amountGross !== null && amountGross >= query.minAmount)) &&
    (query.maxAmount === undefined || (amountGross !== null && amountGross <= query.maxAmount)) &&
    (!query.anyTags?.length || query.anyTags.some(hasTag)) &&
    (!query.tags?.length || query.tags.every(hasTag)) &&
    !query.notTags?.some(hasTag) &&
    (!query.from || day >= query.from) &&
    (!query.to || day <= query.to) &&
    (!query.caseId || caseId === query.caseId) &&
    (!query.folderIds?.length || (folderId !== null && query.folderIds.includes(folderId)))
  if (!simple) return false

  const deadlines = records.list('deadlines', ({ documentId }) => documentId === document.id)
  // A payment deadline that is done settles a document just as the tag does.
  const isSettled =
    isPaid(document) || deadlines.some((one) => one.kind === 'payment' && one.status === 'done')
  // There is no lower end: on 10 March, 7 days give 17 March, and an open deadline of 1 March
  // matches, too.
  const lastDay = query.dueWithinDays === undefined ? null : addDays(todayIso(), query.dueWithinDays)
  const wantsDeadline = lastDay !== null || !!query.deadlineKinds?.length
  // Kind and day must be met by the same open deadline, not by two different ones.
  const hasDeadline = deadlines.some(
    ({ kind, status: state, dueDate }) =>
      state === 'open' &&
      (!query.deadlineKinds?.length || query.deadlineKinds.includes(kind)) &&
      (lastDay === null || dueDate <= lastDay),
  )
  return (
    !(query.unpaid && isSettled) &&
    (!wantsDeadline || hasDeadline) &&
    (!query.text ||
      includes(`${document.title} ${records.get('texts', document.id)?.text ?? ''}`, query.text)) &&
    (query.fields ?? []).every((condition) => fieldHolds(condition, document))
  )
}

/** An invoice of the firm itself goes out, everyone else's came in. */
function directionOf(records: Server['records'], { tenantId }: StoredDocument, sender: string): 'in' | 'out' {
  // Every string includes the empty one, so without this check a firm with no name would seem to
  // have sent everything.
  const firm = records.get('tenants', tenantId)?.name ?? ''
  return firm && sender.toLowerCase().includes(firm.toLowerCase()) ? 'out' : 'in'
}

function fieldHolds(
  { key, op, value }: NonNullable<SavedSearch['fields']>[number],
  { facts }: StoredDocument,
): boolean {
  return facts.some((fact) => {
    if (fact.key !== key || !isActive(fact)) return false
    if (op === 'contains') return fact.valueText.toLowerCase().includes(String(value).toLowerCase())
    // The type of the wanted value picks the side to compare: a number is held against the fact's
    // number, a string against its date. A fact that lacks that side doesn't match.
    const own = typeof value === 'number' ? fact.valueNum : fact.valueDate
    return own !== null && (op === 'gte' ? own >= value : own <= value)
  })
}
