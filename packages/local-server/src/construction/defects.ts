/*
 * Keeps a defect in step with its deadline and with the invoice on which money is held back for
 * it. `changeDefect` is the common path: it patches the row, marks the invoices concerned anew and
 * stores the id of the deadline. `addDefect` ends in it with an empty change, and `followDeadline`
 * enters it from the other side, when the deadline's status has changed. `describeDefect` turns a
 * stored row into what a client gets.
 */
import { toCents, todayIso, toEuros } from '@vandrel/shared'
import type { BauDefect, NewBauDefect } from '@vandrel/shared/wire/construction'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { deriveDeadlines, type StoredDeadline } from '../deadlines/deadlines'
import { changeDocument, documents, RETENTION_TAG } from '../documents/documents'
import { editorDocs } from '../editor/editorDocs'
import { logged } from '../protection/auditChain'
import { keepDeadline } from './contract'
import { defects, type StoredDefect } from './siteDefects'

/**
 * Days are compared as ISO text, which sorts like the dates themselves. A defect due today isn't
 * overdue yet, and a fixed one no longer is.
 */
const isOverdue = ({ status, dueDate }: StoredDefect) =>
  status === 'open' && dueDate !== null && dueDate < todayIso()

/** Newest first. */
export const defectsOf = (firm: Firm, caseId: string) => defects(firm).where('caseId', caseId).toReversed()

/**
 * A fixed defect still counts as open until it is accepted, but can't be overdue. One open and
 * past its day, one fixed and one accepted give open 2, overdue 1.
 */
export function countDefects(firm: Firm, caseId: string) {
  const all = defectsOf(firm, caseId)
  return {
    open: all.filter(({ status }) => status !== 'accepted').length,
    overdue: all.filter(isOverdue).length,
  }
}

/** Names only papers that the person may see. */
export function describeDefect(session: Session, defect: StoredDefect): BauDefect {
  const { caseId: _caseId, clientId: _clientId, deadlineId: _deadlineId, ...rest } = defect
  const { invoiceDocumentId, noticeDocId, photoIds, ...plain } = rest
  // A document in the trash counts as not found: the invoice becomes null and a photo leaves the
  // list, while the stored row keeps their ids.
  const visible = (id: string | null) => {
    const document = documents(session).get(id)
    return document && !document.trash ? document : undefined
  }
  const invoice = visible(invoiceDocumentId)
  return {
    ...plain,
    overdue: isOverdue(defect),
    noticeDocId: editorDocs(session).get(noticeDocId)?.id ?? null,
    invoice: invoice ? { id: invoice.id, title: invoice.title } : null,
    photoIds: photoIds.filter(visible),
  }
}

/** Writes a change together with what follows from it: the deadline, and the mark on the invoice. */
export function changeDefect(session: Session, id: string, changes: Partial<StoredDefect>): StoredDefect {
  return together(session, () => {
    const before = defects(session).require(id)
    const defect = defects(session).patch(id, changes)
    // Runs after the patch, so that the sums include the change. When the link moves from one
    // invoice to another, the old one must lose its mark and the new one gain it; the Set handles
    // an unchanged link once.
    for (const documentId of new Set([before.invoiceDocumentId, defect.invoiceDocumentId]))
      markRetention(session, documentId)
    // A second patch, as the id is known only once the deadline is written. Without a due date it
    // becomes null.
    return defects(session).patch(id, { deadlineId: keepDefectDeadline(session, defect) })
  })
}

/**
 * Fixed and accepted both close the deadline. The title is cut because a defect's own title may be
 * up to 300 characters long.
 */
const keepDefectDeadline = (session: Session, defect: StoredDefect) =>
  keepDeadline(session, defect.deadlineId, {
    title: `Mangel Nr. ${defect.number}: ${defect.title}`.slice(0, 200),
    caseId: defect.caseId,
    kind: 'custom',
    dueDate: defect.dueDate,
    status: defect.status === 'open' ? 'open' : 'done',
  })

/** Whoever ticks off its deadline says that the defect is removed, and takes that back with the tick. */
export function followDeadline(session: Session, { id, status }: StoredDeadline) {
  const [defect] = defects(session).where('deadlineId', id)
  // Only the difference between open and not open counts, so an accepted defect with a closed
  // deadline isn't set back to fixed. Reopening the deadline reopens an accepted defect too.
  if (defect && (defect.status === 'open') !== (status === 'open'))
    changeDefect(session, defect.id, { status: status === 'open' ? 'open' : 'fixed' })
}

/** An invoice is marked as long as one of its defects isn't accepted, and its deadline names what is held back. */
function markRetention(session: Session, documentId: string | null) {
  // Reads through `wholeFirm` and not through the caller's session, so the sum doesn't depend on
  // who makes the change.
  const firm = wholeFirm(session)
  const invoice = documents(firm).get(documentId)
  if (!invoice) return
  const pending = defects(firm)
    .where('invoiceDocumentId', invoice.id)
    .filter(({ status }) => status !== 'accepted')
  const isDue = pending.length > 0
  // Added up in cents, so that 0.10 and 0.20 give 0.30 without a rounding remainder. A defect
  // without an amount adds nothing, but still keeps the invoice marked.
  const retained = toEuros(pending.reduce((sum, one) => sum + toCents(one.retentionAmount ?? 0), 0))
  // Written only when the mark has to change, so further edits of a defect don't add the same
  // entry again.
  if (invoice.tags.includes(RETENTION_TAG) !== isDue) {
    const others = invoice.tags.filter((tag) => tag !== RETENTION_TAG)
    changeDocument(firm, invoice.id, { tags: isDue ? [...others, RETENTION_TAG] : others }, [
      'document.tagged',
      isDue ? 'Einbehalt wegen eines Mangels vermerkt' : 'Einbehalt nicht mehr nötig',
    ])
  }
  if (retained !== (invoice.retained ?? 0)) {
    const changed = documents(firm).patch(invoice.id, { retained })
    // A voided invoice gets the new amount, but no deadlines are derived from it.
    if (changed.status !== 'voided') deriveDeadlines(firm, changed)
  }
}

export function addDefect(
  session: Session,
  caseId: string,
  values: Omit<NewBauDefect, 'clientId'> & { clientId?: string },
): StoredDefect {
  const { clientId = null, ...rest } = values
  const present = defectsOf(session, caseId)
  // Stands before `logged`, so a repeated request adds neither a row nor an entry. Defects without
  // a `clientId` never match each other.
  const sentBefore = present.find((one) => clientId !== null && one.clientId === clientId)
  if (sentBefore) return sentBefore
  return logged(session, `Mangel erfasst: ${values.title}`, () => {
    // `present` is newest first, so its first row holds the last number given: after 3 comes 4,
    // and a project's first defect gets 1.
    const { id } = defects(session).add({
      ...rest,
      caseId,
      clientId,
      number: (present[0]?.number ?? 0) + 1,
      status: 'open',
      noticeDocId: null,
      invoiceDocumentId: null,
      retentionAmount: null,
      photoIds: [],
      deadlineId: null,
    })
    // The empty change creates the deadline, which the new row doesn't have yet.
    return changeDefect(session, id, {})
  })
}
