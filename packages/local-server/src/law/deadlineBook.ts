import { addDays, isLegalOpen, todayIso, type DeadlineViewer } from '@vandrel/shared'
import type { AuditEntry } from '@vandrel/shared/wire/audit'
import type {
  DeadlineAlert,
  DeadlineBookFilter,
  DeadlineBookList,
  DeadlineOffset,
  LegalDeadline,
  LegalDeadlineItem,
} from '@vandrel/shared/wire/law'
import { cases, type StoredCase, fileNumberOf } from '../cases/cases'
import { firmTable, type Firm, type Session } from '../core/session'
import { deadlines, soonestFirst, type StoredDeadline } from '../deadlines/deadlines'
import { directionOf, documents } from '../documents/documents'
import { isLawyer, lawSettingsOf } from './settings'

/** Under the id of the deadline that it makes a legal one. */
export interface StoredLegalDeadline extends Omit<LegalDeadline, 'proofDocument'> {
  id: string
  /** The length of a free deadline. */
  customOffset: DeadlineOffset | null
  proofDocumentId: string | null
  /** The oldest first; nothing of it is ever taken away. */
  history: AuditEntry[]
}

export const legalDeadlines = firmTable<StoredLegalDeadline>('legalDeadlines', {
  missing: 'Diese Frist steht nicht im Fristenbuch.',
  visibleTo(session) {
    const visible = deadlines(session)
    return ({ id }) => visible.get(id) !== undefined
  },
})

/** Those entered before there was a mark seemed to be finished elsewhere, where that is always refused. */
export function markLegalDeadlines(firm: Firm) {
  const unmarked = deadlines(firm).list(({ id, legal }) => !legal && !!legalDeadlines(firm).get(id))
  for (const { id } of unmarked) deadlines(firm).patch(id, { legal: true })
}

export const viewerOf = (session: Session): DeadlineViewer => ({
  userId: session.account.id,
  canWrite: session.role !== 'guest',
  isLawyer: isLawyer(session),
  fourEyes: lawSettingsOf(session).fourEyes,
})

const isRunning = ({ legal }: LegalDeadlineItem) =>
  legal?.state === 'eingetragen' || legal?.state === 'geprueft'

function needsOf(item: LegalDeadlineItem, fourEyes: boolean): DeadlineAlert[] {
  if (!isLegalOpen(item)) return []
  const { deadline, legal } = item
  const today = todayIso()
  const isOverdue = deadline.dueDate < today
  const needs: Record<DeadlineAlert, boolean> = {
    trigger_bestaetigen: legal?.state === 'vorgeschlagen',
    pruefen: legal?.state === 'eingetragen' && fourEyes,
    nachweis: isRunning(item) && isOverdue,
    vorfrist_heute: legal?.preDueDate === today,
    notfrist_heute: Boolean(legal?.notfrist) && deadline.dueDate === today,
    ueberfaellig: isOverdue,
  }
  return (Object.keys(needs) as DeadlineAlert[]).filter((need) => needs[need])
}

const describeCase = (project: StoredCase) => ({
  id: project.id,
  name: project.name,
  aktenzeichen: fileNumberOf(project),
})

export function describeEntry(session: Session, deadline: StoredDeadline): LegalDeadlineItem {
  const { id, title, dueDate, status } = deadline
  const stored = legalDeadlines(session).get(id)
  const project = cases(session).get(deadline.caseId)
  const item: LegalDeadlineItem = {
    deadline: { id, title, dueDate, status },
    legal: stored ? describeLegal(session, stored) : null,
    case: project ? describeCase(project) : null,
    needs: [],
  }
  return { ...item, needs: needsOf(item, lawSettingsOf(session).fourEyes) }
}

function describeLegal(session: Session, stored: StoredLegalDeadline): LegalDeadline {
  const { id: _id, customOffset: _offset, history: _history, proofDocumentId, ...legal } = stored
  const proof = documents(session).get(proofDocumentId)
  return { ...legal, proofDocument: proof ? { title: proof.title } : null }
}

/**
 * Every legal deadline of the firm, and the plain ones of its case files, save for what clients owe. So is the objection
 * that a court's paper names before somebody has given it to a file.
 */
export const isInBook =
  (firm: Firm) =>
  ({ id, kind, caseId, documentId }: StoredDeadline) => {
    if (legalDeadlines(firm).get(id) || (kind === 'objection' && !caseId)) return true
    const bill = kind === 'payment' && documents(firm).get(documentId)
    return cases(firm).get(caseId)?.kind === 'case' && !(bill && directionOf(firm, bill) === 'out')
  }

/** Nobody did it: lists that only know open and done ones leave it to the book. */
export const isStruck = (firm: Firm, { id }: StoredDeadline) =>
  legalDeadlines(firm).get(id)?.state === 'gestrichen'

/** The soonest first. */
export function entriesOf(session: Session): LegalDeadlineItem[] {
  return deadlines(session)
    .sorted(soonestFirst)
    .filter(isInBook(session))
    .map((one) => describeEntry(session, one))
}

/** What has been missed stands in every view of what is still to do: perhaps it can be made good. */
function isForDaysUntil(last: string) {
  const first = todayIso()
  return (item: LegalDeadlineItem) => {
    const preDueDate = item.legal?.preDueDate ?? ''
    const beginsThen = preDueDate >= first && preDueDate <= last
    return isLegalOpen(item) && (item.deadline.dueDate <= last || beginsThen)
  }
}

const VIEWS: Record<DeadlineBookFilter, () => (item: LegalDeadlineItem) => boolean> = {
  heute: () => isForDaysUntil(todayIso()),
  woche: () => isForDaysUntil(addDays(todayIso(), 7)),
  offen: () => isLegalOpen,
  ungeprueft: () => (item) => item.needs.includes('pruefen'),
  erledigt: () => (item) => !isLegalOpen(item),
  alle: () => () => true,
}

export function listDeadlines(session: Session, view: DeadlineBookFilter, caseId?: string): DeadlineBookList {
  const all = entriesOf(session)
  const countOf = (need: DeadlineAlert) => all.filter(({ needs }) => needs.includes(need)).length
  return {
    items: all.filter((item) => !caseId || item.case?.id === caseId).filter(VIEWS[view]()),
    // Of the whole office: the book of one file must not say that nothing is due.
    counts: {
      notfristHeute: countOf('notfrist_heute'),
      vorfristHeute: countOf('vorfrist_heute'),
      ueberfaellig: countOf('ueberfaellig'),
      ungeprueft: countOf('pruefen'),
    },
    today: todayIso(),
    fourEyes: lawSettingsOf(session).fourEyes,
  }
}
