import { isOutgoingDocKind, OUTGOING_DOC_KINDS, type OutgoingDocKind } from '@vandrel/shared'
import type { EditorBilling, EditorDoc, EditorHistoryEntry } from '@vandrel/shared/wire/editor'
import { visibleWithCase } from '../cases/cases'
import { newlyKept, type Kept } from '../core/collection'
import { firmTable, wholeFirm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { counts, documents } from '../documents/documents'
import { hasNoOtherOwner } from '../people/colleagues'

/** What an offer or invoice got when it became final. */
export interface Issue {
  billingType: OutgoingDocKind
  number: string
  year: number
  seq: number
  pdfDocumentId: string
  isCancelled: boolean
}

export type EditorDocValues = Pick<EditorDoc, 'title' | 'kind' | 'content' | 'meta' | 'caseId'>

export interface StoredEditorDoc extends Kept, EditorDocValues {
  /** Who began it. */
  createdBy: string | null
  /** It comes from a room that only they may enter: so is its draft. */
  isForAdmins?: boolean
  exportedDocumentId: string | null
  /** The version that was filed: what is written since is a draft again. */
  filedVersion?: number
  /** The project it was in by then. */
  filedCaseId?: string | null
  /** What stood on each paper that was filed of it, as a checksum. */
  prints?: Record<string, string>
  /** Oldest first. */
  history: EditorHistoryEntry[]
  /** With it, the document no longer changes. */
  issue: Issue | null
  /** The offer or invoice that it was made from. */
  sourceId: string | null
}

/**
 * Through a session: what is filed goes by its PDF, a draft by its project. Guests see no drafts, also not what is
 * written on in a filed letter.
 */
export const editorDocs = firmTable<StoredEditorDoc>('editorDocs', {
  missing: 'Dieses Dokument gibt es nicht mehr.',
  visibleTo(session) {
    const [papers, isOfVisibleCase] = [documents(session), visibleWithCase(session)]
    return (doc) => {
      if (session.role === 'guest' && !doc.issue && doc.filedVersion !== doc.version) return false
      if (doc.exportedDocumentId) return papers.get(doc.exportedDocumentId) !== undefined
      return isOfVisibleCase(doc) && (!doc.isForAdmins || isAdminRole(session.role))
    }
  },
})

export const historyStep = (session: Session, label: string, documentId?: string): EditorHistoryEntry => ({
  actor: session.account.name,
  actorKind: 'user',
  label,
  documentId,
  at: new Date().toISOString(),
})

export function addEditorDoc(
  session: Session,
  values: EditorDocValues & Partial<StoredEditorDoc>,
  label = 'Angelegt',
): StoredEditorDoc {
  return editorDocs(session).add({
    ...newlyKept(),
    version: 0,
    createdBy: session.account.id,
    exportedDocumentId: null,
    history: [historyStep(session, label)],
    issue: null,
    sourceId: null,
    ...values,
  })
}

/** Notes a step that leaves the text as it is, and therefore its version. */
export function noteStep(
  session: Session,
  id: string,
  step: EditorHistoryEntry,
  changes?: Partial<StoredEditorDoc>,
) {
  const { history } = editorDocs(session).require(id)
  return editorDocs(session).patch(id, { ...changes, history: [...history, step] })
}

export const outgoingKind = (type: OutgoingDocKind) => OUTGOING_DOC_KINDS.find(({ id }) => id === type)!

/** Null for what is neither offer nor invoice. A cancellation can't be chosen: it is made by cancelling. */
export function billingTypeOf({ issue, kind, meta }: StoredEditorDoc): OutgoingDocKind | null {
  if (issue) return issue.billingType
  const chosen = meta.billingType
  if (isOutgoingDocKind(chosen) && chosen !== 'stornorechnung' && outgoingKind(chosen).kind === kind)
    return chosen
  return OUTGOING_DOC_KINDS.find((type) => type.kind === kind)?.id ?? null
}

export const billingStatusOf = ({ issue }: StoredEditorDoc): EditorBilling['status'] =>
  !issue ? 'draft' : issue.isCancelled ? 'cancelled' : 'final'

/** What is issued belongs to the project that its paper is in: an offer is often older than its project. */
export function caseIdOf(session: Session, { issue, caseId }: StoredEditorDoc): string | null {
  const paper = documents(wholeFirm(session)).get(issue?.pdfDocumentId)
  return paper && visibleWithCase(session)(paper) ? paper.caseId : caseId
}

/** A cancellation repeats the figures of its invoice, and counts against them. */
export const signOf = ({ issue }: StoredEditorDoc) => (issue?.billingType === 'stornorechnung' ? -1 : 1)

/** A filed PDF may have been moved to where the person can't see it. */
export const visibleId = (session: Session, id?: string | null) => documents(session).get(id)?.id ?? null

export function describeEditorDoc(session: Session, doc: StoredEditorDoc): EditorDoc {
  const { id, title, kind, content, version, updatedAt, issue } = doc
  const meta = session.role === 'guest' ? { ...doc.meta, comments: undefined } : doc.meta
  const billingType = billingTypeOf(doc)
  const billing = billingType && {
    status: billingStatusOf(doc),
    billingType,
    ...(issue && { number: issue.number, pdfDocumentId: visibleId(session, issue.pdfDocumentId) }),
  }
  const filed = documents(session).get(doc.exportedDocumentId)
  return {
    id,
    title,
    kind,
    content,
    meta,
    version,
    caseId: caseIdOf(session, doc),
    updatedAt,
    // One that was marked invalid or deleted is no longer the letter that is filed.
    exportedDocumentId: filed && counts(filed) ? filed.id : null,
    filedVersion: issue ? undefined : doc.filedVersion,
    canDelete: hasNoOtherOwner(session, doc.createdBy),
    ...(billing && { billing }),
  }
}
