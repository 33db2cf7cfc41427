/*
 * Opens, refreshes and closes the review tasks that ask people to check a document, and files the
 * document once its facts are confirmed. Open reviews are looked up across the whole firm, so the
 * result does not depend on what the acting person may see. `confirmDocument` is where a review
 * ends: it closes the tasks, files the paper and then starts matching.
 */
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { sessionIn, together, wholeFirm, type Firm, type Session } from '../core/session'
import { changeDocument, documents, pageTextsOf, type StoredDocument } from '../documents/documents'
import { notifications, settle } from '../notifications/notifications'
import { continueRun, runs, startMatching } from '../workflows/runs'
import { questionFor } from './reviewQuestion'
import { addTask, isUnfinished, tasks, WHICH_PROJECT, type StoredTask } from './tasks'

const openReviews = (firm: Firm, documentId: string) =>
  tasks(wholeFirm(firm))
    .where('documentId', documentId)
    .filter((task) => task.kind === 'review' && isUnfinished(task))

const headingOf = ({ title }: StoredDocument) => `${title} prüfen`

/** Asks people to look at a document, once. */
export function askForReview(firm: Firm, document: StoredDocument, detail: string) {
  // A second request adds no task: the open one is refreshed from the document, and the `detail`
  // passed in goes unused.
  if (openReviews(firm, document.id).length > 0) return renewReview(firm, document)
  addTask(firm, { kind: 'review', documentId: document.id, title: headingOf(document), detail })
}

/** To be called when its title, type, project or values have changed: what was missing may be there now. */
export function renewReview(firm: Firm, document: StoredDocument) {
  const detail = questionFor(document, pageTextsOf(firm, document).length > 0) ?? ''
  const ofWorkflows = runs(wholeFirm(firm))
    .where('documentId', document.id)
    .flatMap(({ taskIds }) => taskIds)
  // A task that belongs to a workflow run keeps its own title and detail. One that asks for the
  // project is done as soon as the document has a `caseId`; until then only its title is renewed,
  // since spreading an empty value adds nothing.
  for (const task of openReviews(firm, document.id)) {
    const isForProject = task.detail === WHICH_PROJECT
    const changes = isForProject ? document.caseId && { status: 'done' as const } : { detail }
    if (!ofWorkflows.includes(task.id))
      tasks(wholeFirm(firm)).patch(task.id, { title: headingOf(document), ...changes })
  }
}

export function closeReview(firm: Firm, documentId: string) {
  for (const { id } of openReviews(firm, documentId)) tasks(wholeFirm(firm)).patch(id, { status: 'done' })
  // The uploader's unread review notices for this paper are settled too, unless no session can be
  // had for them.
  const uploader = sessionIn(firm, documents(wholeFirm(firm)).require(documentId).createdBy)
  const isAsking = ({ kind, read }: NotificationItem) => kind === 'review' && !read
  if (uploader)
    settle(uploader, notifications(uploader).where('href', `/dokument/${documentId}`).filter(isAsking))
}

/** Nobody is to approve, pay or sign a voided document any more; a workflow that waits for it ends. */
export function withdrawRequests(session: Session, documentId: string) {
  const rows = tasks(wholeFirm(session))
  // Reviews are not among these kinds, so they stay open.
  const isAsked = (task: StoredTask) => ['approve', 'pay', 'sign'].includes(task.kind) && isUnfinished(task)
  for (const { id } of rows.where('documentId', documentId).filter(isAsked))
    continueRun(session, rows.patch(id, { status: 'dismissed', closedAt: new Date().toISOString() }))
}

/** Confirms the named facts, or all; with the last open one the document is filed. */
export function confirmDocument(session: Session, document: StoredDocument, factIds?: string[]) {
  // Without `factIds` every proposed fact is confirmed. With two proposed and one of them named,
  // the other stays proposed, so the values are saved but the paper is not filed yet.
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
    // Matching starts after the status is `filed`, and the document is read again below so that
    // the caller gets its latest state.
    startMatching(session, document.id, 'document.filed')
    return documents(session).require(document.id)
  })
}
