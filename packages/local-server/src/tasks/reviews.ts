import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { changeDocument, documents, type StoredDocument } from '../documents/documents'
import { startMatching } from '../workflows/runs'
import { addTask, tasks } from './tasks'

const openReviews = (firm: Firm, documentId: string) =>
  tasks(wholeFirm(firm))
    .where('documentId', documentId)
    .filter(({ kind, status }) => kind === 'review' && (status === 'open' || status === 'snoozed'))

/** Asks people to look at a document, unless they have been asked already. */
export function askForReview(firm: Firm, { id, title }: StoredDocument, detail: string) {
  if (openReviews(firm, id).length > 0) return
  addTask(firm, { kind: 'review', documentId: id, title: `${title} prüfen`, detail })
}

export function closeReview(firm: Firm, documentId: string) {
  for (const { id } of openReviews(firm, documentId)) tasks(wholeFirm(firm)).patch(id, { status: 'done' })
}

/** Confirms the named facts, or all; with the last open one the document is filed. */
export function confirmDocument(session: Session, document: StoredDocument, factIds?: string[]) {
  const facts = document.facts.map((fact) =>
    fact.status === 'proposed' && (factIds?.includes(fact.id) ?? true)
      ? { ...fact, status: 'confirmed' as const }
      : fact,
  )
  if (facts.some(({ status }) => status === 'proposed')) {
    return changeDocument(session, document.id, { facts }, ['fact.confirmed', 'Werte bestätigt'])
  }
  return together(session, () => {
    closeReview(session, document.id)
    changeDocument(session, document.id, { facts, status: 'filed' }, [
      'document.filed',
      'Bestätigt und abgelegt',
    ])
    startMatching(session, document.id, 'document.filed')
    return documents(session).require(document.id)
  })
}
