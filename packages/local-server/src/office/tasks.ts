/*
 * Decides which tasks a person sees, whether they count as open and which actions are offered.
 * tasksFor is the base: it picks the tasks and shows a snoozed one as open once its day has come,
 * without writing that back. openTasks filters its result, and describeTask turns a task into the
 * answer for the client, so tasks should pass through tasksFor first or a woken one would get no
 * actions.
 */
import { todayIso } from '@vandrel/shared'
import type { Session } from '../accounts/session'
import type { Task } from '../documents/document'
import type { Server } from '../server'

interface TaskAction {
  /**
   * The ids must agree with OUTCOMES in the task routes; "open" has no outcome there and is
   * refused if sent as an action.
   */
  id: string
  label: string
  primary: boolean
}

const ACTIONS: Record<Task['kind'], TaskAction[]> = {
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

/** The tasks a person sees: the own ones and those that wait for anyone. */
export function tasksFor(
  { records }: Server,
  { account, tenant }: Pick<Session, 'account' | 'tenant'>,
): Task[] {
  return records
    .list(
      'tasks',
      (task) => task.tenantId === tenant.id && (task.assigneeId === null || task.assigneeId === account.id),
    )
    .map((task) => (isAwake(task) ? { ...task, status: 'open' } : task))
}

/**
 * ISO dates sort as text in the order of time. With snoozedUntil on the 5th, the task sleeps on
 * the 4th and is awake on the 5th itself.
 */
const isAwake = ({ status, snoozedUntil }: Task) => status === 'snoozed' && (snoozedUntil ?? '') <= todayIso()

export function describeTask({ records }: Server, task: Task) {
  // Tenant, assignee and snooze date are taken out here so that they don't reach the client
  // through rest.
  const { tenantId: _tenant, assigneeId: _assignee, documentId, snoozedUntil: _until, ...rest } = task
  // A document that is no longer in the records gives null in the answer, just like a task without
  // one.
  const document = documentId ? records.get('documents', documentId) : undefined
  return {
    ...rest,
    document: document ? { id: document.id, title: document.title, docType: document.docType } : null,
    actions: task.status === 'open' ? ACTIONS[task.kind] : [],
  }
}

export function openTasks(server: Server, session: Session): Task[] {
  return tasksFor(server, session).filter(({ status }) => status === 'open')
}
