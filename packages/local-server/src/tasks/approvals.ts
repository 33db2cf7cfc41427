/*
 * Handles approvals, which are tasks of kind `approve`, with or without a document: it finds who
 * may decide, asks them and carries out what follows from the decision. `approversOf` is the
 * common base, so a request is refused and people are notified by the same rule. `requestApproval`
 * checks first and then writes the history, the task and the notices together; `reportDecision`
 * takes over once the task has been decided. Other functions tell whether a bill needs another
 * decision and describe an approval for the client.
 */
import type { DocumentReview, ReviewStatus } from '@vandrel/shared/wire/people'
import { COUNTS_LATER } from '../absences/calendarItems'
import { isSession, sessionIn, together, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { deadlines } from '../deadlines/deadlines'
import { changeDocument, documents, type StoredDocument } from '../documents/documents'
import { groups } from '../groups/groups'
import { invalid } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from '../people/colleagues'
import { addTask, type StoredTask } from './tasks'

/**
 * The part of a task that the choice of approvers needs, so that the same functions take a request
 * before it is stored and the task afterwards.
 */
type Request = Pick<
  StoredTask,
  'title' | 'documentId' | 'assigneeId' | 'groupId' | 'requestedBy' | 'goesOnAt' | 'nextStep'
>

const hrefOf = ({ documentId }: Request) => (documentId ? `/dokument/${documentId}` : '/heute')

/** Those of the people asked who can decide. Four eyes: the one who asks never does. */
export function approversOf(firm: Firm, request: Request): Session[] {
  const { documentId, requestedBy } = request
  // Before the task exists `requestedBy` may be unset, so the account of the session is excluded
  // as well. For a plain firm the second entry is `false`, which equals no id. If A asks a group
  // of A and B, only B remains.
  const askers = [requestedBy, isSession(firm) && firm.account.id]
  // The document is looked up through each colleague's own session, so whoever can't see it there
  // drops out, as do guests and ids without a session.
  return askedBy(firm, request)
    .flatMap((userId) => (!askers.includes(userId) && sessionIn(firm, userId)) || [])
    .filter(
      (colleague) => colleague.role !== 'guest' && (!documentId || documents(colleague).get(documentId)),
    )
}

export function tellApprovers(firm: Firm, request: Request, heading = 'Bitte freigeben') {
  for (const { account } of approversOf(firm, request)) {
    notify(firm, account.id, {
      kind: 'approval',
      title: heading,
      body: request.title,
      href: hrefOf(request),
    })
  }
}

/** Refuses when none of the people asked can decide. */
export function requireApprover(session: Session, request: Request) {
  // A request to nobody in particular passes unchecked, even if no one could decide it at the
  // moment.
  if ((request.groupId || request.assigneeId) && approversOf(session, request).length === 0)
    throw invalid('assigneeId', whyNobodyCan(session, request))
}

/** Asks a person, a group or anyone who may write. */
export function requestApproval(session: Session, request: Request & Pick<StoredTask, 'detail'>): StoredTask {
  const { account } = session
  const { documentId } = request
  requireApprover(session, request)

  // A form goes to the office by itself, where its author may not look.
  const sender = documents(session).get(documentId) ? session : wholeFirm(session)
  // The check for approvers has already run, so a refusal there leaves no entry in the history.
  return together(session, () => {
    if (documentId) changeDocument(sender, documentId, {}, ['approval.requested', 'Zur Freigabe geschickt'])
    // `kind` and `requestedBy` come after the spread, so nothing in the request can override them.
    const task = addTask(session, { ...request, kind: 'approve', requestedBy: account.id })
    tellApprovers(session, task, `${account.name} bittet um Freigabe`)
    return task
  })
}

/**
 * A group takes precedence over a single person, and one that doesn't exist is refused by
 * `require`. With neither, all colleagues are asked; `approversOf` sorts out who can decide.
 */
function askedBy(firm: Firm, { assigneeId, groupId }: Request): string[] {
  if (groupId) return groups(firm).require(groupId).userIds
  return assigneeId ? [assigneeId] : colleaguesOf(firm).map(({ account }) => account.id)
}

/**
 * Expects that `approversOf` came back empty. Without an assignee the request must have gone to a
 * group, because `requireApprover` lets open requests through.
 */
function whyNobodyCan(session: Session, { assigneeId, documentId }: Request) {
  if (!assigneeId) return 'In dieser Gruppe kann das niemand außer Dir freigeben.'
  if (assigneeId === session.account.id) return 'Freigeben kann nur jemand anderes als Du.'
  const { name } = accounts(session.server).require(assigneeId)
  return documentId
    ? `${name} darf dieses Dokument nicht sehen oder nicht freigeben.`
    : `${name} darf nichts freigeben.`
}

/** Who has approved a bill hasn't approved more than it asked for, and who has refused it wanted it corrected. */
export function isToDecideAnew(asked: StoredTask[], { amountGross, history }: StoredDocument): boolean {
  // The last one in list order counts, so `asked` has to run from oldest to newest. Without any
  // approval the status is undefined and the answer is false.
  const last = asked.findLast(({ kind }) => kind === 'approve')
  const { status, closedAt = '', decidedAmount } = last ?? {}
  // Approved at 100, a bill of 120 needs a new decision and one of 80 doesn't. An approval without
  // a noted amount holds for any sum.
  if (status === 'approved') return decidedAmount != null && (amountGross ?? 0) > decidedAmount
  if (status !== 'rejected') return false
  // Times are compared as text, which needs one sortable format. Without `closedAt` every new
  // version counts as later.
  const hasNewFile = history.some(({ action, at }) => action === 'document.version' && at > closedAt)
  // After a refusal any difference counts, also a lower sum: refused at 100 and now 90 gives true.
  return hasNewFile || (decidedAmount !== undefined && decidedAmount !== amountGross)
}

/** Notes the decision at the document, tells the one who asked, and leaves what follows to whoever has approved. */
export function reportDecision(session: Session, task: StoredTask) {
  const { documentId, requestedBy, status, title, detail, nextStep } = task
  // Putting the task off is no decision, so nothing is noted and nobody is told.
  if (status === 'snoozed') return
  const isApproved = status === 'approved'
  if (documentId)
    changeDocument(session, documentId, {}, [
      `approval.${status}`,
      isApproved ? 'Freigegeben' : 'Freigabe abgelehnt',
    ])
  // The next step falls to whoever approved, not to the one who asked.
  if (isApproved && nextStep)
    addTask(session, { ...nextStep, kind: 'custom', documentId, assigneeId: session.account.id })
  // What was refused isn't ordered, and nobody waits for its delivery.
  if (status === 'rejected' && nextStep)
    for (const { id, kind } of deadlines(wholeFirm(session)).where('documentId', documentId))
      if (kind === 'appointment') deadlines(wholeFirm(session)).remove(id)
  const heading = `${session.account.name} hat ${isApproved ? 'freigegeben' : 'abgelehnt'}`
  const body = isApproved && detail.endsWith(COUNTS_LATER) ? `${title} · ${COUNTS_LATER}` : title
  // A target that the task brings along goes before the link to its document.
  const href = task.goesOnAt ?? hrefOf(task)
  if (requestedBy) notify(session, requestedBy, { kind: 'approval', title: heading, body, href })
}

/**
 * A status without an entry here is shown as `pending` by `describeReview`.
 */
const REVIEW_STATES: Partial<Record<StoredTask['status'], ReviewStatus>> = {
  open: 'pending',
  snoozed: 'pending',
  approved: 'approved',
  rejected: 'rejected',
  dismissed: 'cancelled',
}

export function describeReview(
  firm: Firm,
  { id, status, assigneeId, groupId, detail, closedAt }: StoredTask,
): DocumentReview {
  // Uses `get`, not `require`, so that a review can still be described after its group has been
  // deleted; the name then reads "(gelöscht)".
  const target = groupId ? groups(firm).get(groupId) : accounts(firm.server).get(assigneeId)
  const state = REVIEW_STATES[status] ?? 'pending'
  return {
    id,
    status: state,
    targetKind: groupId ? 'group' : 'user',
    targetName: target?.name ?? (groupId ? '(gelöscht)' : 'Alle, die freigeben dürfen'),
    ...(state !== 'pending' && { decidedAt: closedAt }),
    ...(detail && { comment: detail }),
  }
}
