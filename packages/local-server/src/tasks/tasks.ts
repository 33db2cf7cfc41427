import { randomUUID } from 'node:crypto'
import { formatAmount } from '@vandrel/shared'
import type { BankAlert } from '@vandrel/shared/wire/documentRecord'
import type { Task, TaskAction } from '@vandrel/shared/wire/tasks'
import { visibleWithCase } from '../cases/cases'
import { withholdingRemark } from '../construction/subcontractors'
import { firmTable, isSession, wholeFirm, type Firm, type Session } from '../core/session'
import { documents, submittedPapers, visibleWithDocument, type StoredDocument } from '../documents/documents'
import { currencyOf } from '../documents/facts'
import { groups } from '../groups/groups'
import { notify } from '../notifications/notifications'
import { assignedToday, standsInFor, tellOfStandIn, type Assignment } from '../people/standIns'

/** It waits for its assignee; null: for anyone who may write. */
export interface StoredTask
  extends Assignment, Pick<Task, 'id' | 'title' | 'detail' | 'dueDate' | 'createdAt'> {
  documentId: string | null
  /** Of one that has no paper, but belongs to a project. */
  caseId?: string | null
  kind: 'review' | 'approve' | 'reply' | 'pay' | 'sign' | 'custom'
  status: 'open' | 'snoozed' | 'done' | 'approved' | 'rejected' | 'dismissed'
  /** When a snoozed task is open again. */
  snoozedUntil: string | null
  /** Those who have put it off until then; it still waits for everybody else. */
  snoozedBy?: string[]
  closedAt?: string
  /** What its document asked for when it was approved or refused. */
  decidedAmount?: number | null
  /** Who gave it to someone else, or asked for the approval. */
  requestedBy?: string
  /** Where whoever asked for the approval goes on once it is given; missing: at the paper. */
  goesOnAt?: string
  /** What whoever approves it has to do, or to see to, from then on. */
  nextStep?: Pick<StoredTask, 'title' | 'detail'>
  /** The group that is asked for an approval in place of one person. */
  groupId?: string
  /** When the one who gave it last asked after it, and how long after its due day it is escalated. */
  followupAt?: string
  escalateAfterDays?: number | null
  escalatedAt?: string
  /** Never stored: it stands in for a to-do that is due. */
  isTodo?: boolean
  /** What the supplier has to be asked about the task's document. */
  question?: string
  /** The task stands for an account that has to be checked. */
  bankAlert?: Omit<BankAlert, 'taskId'>
}

export const tasks = firmTable<StoredTask>('tasks', {
  visibleTo(session) {
    const [isVisible, ownPapers] = [visibleWithDocument(session), submittedPapers(session)]
    const isOfVisibleCase = visibleWithCase(session)
    const mayKnow = ({ id, documentId, caseId = null, assigneeId }: StoredTask) =>
      assigneeId === session.account.id ||
      (documentId || caseId ? isOfVisibleCase({ id, caseId }) : session.role !== 'guest')
    // Whoever handed in a form follows its approval, also where only the office sees the paper.
    return (task) =>
      (isVisible(task) && mayKnow(task)) ||
      (task.requestedBy === session.account.id && ownPapers.get(task.documentId) !== undefined)
  },
})

const ACTIONS: Record<StoredTask['kind'], TaskAction[]> = {
  review: [
    { id: 'confirm', label: 'Passt so', primary: true },
    { id: 'open', label: 'Ansehen', primary: false },
  ],
  approve: [
    { id: 'approve', label: 'Freigeben', primary: true },
    { id: 'reject', label: 'Ablehnen', primary: false },
    { id: 'open', label: 'Ansehen', primary: false },
  ],
  pay: [
    { id: 'done', label: 'Ist bezahlt', primary: true },
    { id: 'snooze', label: 'Später', primary: false },
  ],
  reply: [
    { id: 'done', label: 'Beantwortet', primary: true },
    { id: 'snooze', label: 'Später', primary: false },
  ],
  sign: [
    { id: 'done', label: 'Unterschrieben', primary: true },
    { id: 'snooze', label: 'Später', primary: false },
  ],
  custom: [
    { id: 'done', label: 'Erledigt', primary: true },
    { id: 'snooze', label: 'Später', primary: false },
    { id: 'dismiss', label: 'Weglassen', primary: false },
  ],
}

/** Of a form whose work is billed by its project. */
export const WHICH_PROJECT =
  'Zu welchem Projekt gehört das? Ohne eines wird es nicht abgerechnet. Du setzt es mit „Einordnung ändern“.'

/** Whoever has written the form would say “Passt so”, and nobody would bill it. */
const WHICH_PROJECT_ACTIONS: TaskAction[] = [
  { id: 'open', label: 'Ansehen', primary: true },
  { id: 'dismiss', label: 'Weglassen', primary: false },
]

export function addTask(
  firm: Firm,
  details: Pick<StoredTask, 'kind' | 'title'> & Partial<StoredTask>,
  mayReadSource: (standIn: Session) => boolean = () => true,
) {
  const asked: StoredTask = {
    id: randomUUID(),
    detail: '',
    assigneeId: null,
    documentId: null,
    status: 'open',
    dueDate: null,
    snoozedUntil: null,
    createdAt: new Date().toISOString(),
    ...details,
  }
  const mayKnow = (standIn: Session) => tasks(standIn).isVisible(asked) && mayReadSource(standIn)
  const task = tasks(firm).put({ ...asked, ...assignedToday(firm, asked, mayKnow) })
  tellOfStandIn(firm, task, task.documentId ? `/dokument/${task.documentId}` : undefined)
  return task
}

export function tellOfTask(session: Session, { assigneeId, title }: StoredTask) {
  if (!assigneeId || assigneeId === session.account.id) return
  const heading = `${session.account.name} gibt Dir eine Aufgabe`
  notify(session, assigneeId, { kind: 'task', title: heading, body: title, href: '/heute' })
}

/** Gone from their list, it would look done to whoever gave it. */
export function tellOfLeftOut(session: Session, { requestedBy, title }: StoredTask) {
  if (!requestedBy || requestedBy === session.account.id) return
  const heading = `${session.account.name} lässt Deine Aufgabe weg`
  notify(session, requestedBy, { kind: 'task', title: heading, body: title, href: '/aufgaben?vergeben=1' })
}

/** The tasks a person sees: the own ones and those that wait for anyone. */
export function tasksFor(session: Session): StoredTask[] {
  return tasks(session)
    .list((task) => waitsFor(session, task))
    .map((task) => (isAwake(session, task) ? { ...task, status: 'open' } : task))
}

function waitsFor(session: Session, { kind, assigneeId, groupId, requestedBy, documentId }: StoredTask) {
  const { id } = session.account
  if (requestedBy === id && assigneeId !== id) return false // back with them when a colleague has left
  // A customer who reads a project's papers neither approves nor orders: what waits for anybody is the office's.
  const isForOffice = kind === 'approve' || (kind === 'custom' && documentId && !assigneeId)
  if (isForOffice && session.role === 'guest') return false
  const group = groups(session).get(groupId)
  return group ? group.userIds.includes(id) : assigneeId === null || assigneeId === id
}

/** Whoever puts a task off leaves it to be done, by others, too. */
export const isUnfinished = ({ status }: { status: string }) => status === 'open' || status === 'snoozed'

const isAwake = ({ account }: Session, { status, snoozedUntil, snoozedBy }: StoredTask) =>
  status === 'snoozed' &&
  ((snoozedUntil ?? '') <= new Date().toISOString() || snoozedBy?.includes(account.id) === false)

export const openTasks = (session: Session) => tasksFor(session).filter(({ status }) => status === 'open')

function actionsOf({ kind, detail, bankAlert, question, isTodo }: StoredTask): TaskAction[] {
  if (isTodo) return ACTIONS[kind].filter(({ id }) => id === 'done')
  if (bankAlert) return [{ id: 'open', label: 'Ansehen', primary: true }]
  if (detail === WHICH_PROJECT) return WHICH_PROJECT_ACTIONS
  if (!question) return ACTIONS[kind]
  const others = ACTIONS[kind].map((action) => ({ ...action, primary: false }))
  return [{ id: 'inquiry', label: 'Rückfrage', primary: true }, ...others]
}

/** One tap in a list approves a bill. While a new version is read, the sum is still that of the former. */
const sumToApprove = ({ kind }: StoredTask, document: StoredDocument | undefined) =>
  kind === 'approve' && document?.amountGross && document.status !== 'processing'
    ? formatAmount(document.amountGross, currencyOf(document.facts))
    : ''

/** Two workflows may ask for the same bill, and one tap would have it paid after a colleague's no. */
const isRefusedElsewhere = (firm: Firm, { kind, status, documentId, createdAt }: StoredTask) =>
  kind === 'approve' &&
  status === 'open' &&
  documentId !== null &&
  tasks(wholeFirm(firm))
    .where('documentId', documentId)
    .some((other) => other.status === 'rejected' && (other.closedAt ?? '') > createdAt)

export function describeTask(firm: Firm, task: StoredTask): Task {
  const { id, kind, title, status, dueDate, createdAt } = task
  const document = documents(firm).get(task.documentId)
  const remark = kind === 'approve' && withholdingRemark(firm, document)
  const refusal = isRefusedElsewhere(firm, task) && 'Eine andere Freigabe wurde abgelehnt'
  const detail = [sumToApprove(task, document), task.detail, standsInFor(firm, task), remark, refusal]
    .filter(Boolean)
    .join(' · ')
  const isOwn = !isSession(firm) || waitsFor(firm, task)
  return {
    ...{ id, kind, title, detail, status, dueDate, createdAt },
    document: document ? { id: document.id, title: document.title, docType: document.docType } : null,
    actions: status === 'open' && isOwn ? actionsOf(task) : [],
  }
}
