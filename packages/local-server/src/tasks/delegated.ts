/*
 * Lists the tasks and to-dos a person gave to somebody else, lets them ask after one or choose
 * when it escalates, and tells both sides once it is late. `givenIn` brings both stores into one
 * shape, and the routes and `escalateOverdue` all read through it. The routes narrow that to what
 * the session's own account asked for, so nobody can nudge or escalate on another's behalf. Writes
 * go back through `change`, which finds the right store by id. The stamps `followupAt` and
 * `escalatedAt` on the row hold back repeated notifications.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { DelegatedTask } from '@vandrel/shared/wire/tasks'
import { sessionIn, together, type Firm, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { accounts } from '../core/tenants'
import { readInput } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { listWith, todos } from '../notes/todos'
import { notify } from '../notifications/notifications'
import { isUnfinished, tasks, type StoredTask } from './tasks'

/**
 * Days past the due date; null turns escalation off, while 0 is a real choice, so neither may be
 * tested by truthiness.
 */
const ESCALATION_DAYS = [null, 0, 1, 3, 7] as const
/** Between two nudges. */
const PATIENCE_MS = 24 * 3_600_000

/** A task, or a to-do with another doer. */
type Given = Pick<
  StoredTask,
  'id' | 'title' | 'dueDate' | 'followupAt' | 'escalateAfterDays' | 'escalatedAt'
> & { assigneeId: string; requestedBy: string }

/**
 * To-dos have no `requestedBy`, so their creator stands in for it. Rows without a giver or a doer,
 * or where both are the same person, are no delegation and drop out.
 */
const givenIn = (firm: Firm): Given[] =>
  [
    ...tasks(firm).list(isUnfinished),
    ...todos(firm)
      .list((todo) => isUnfinished(todo) && !todo.isCut)
      .map((todo) => ({ ...todo, requestedBy: todo.createdBy })),
  ].filter(
    (one): one is Given & StoredTask =>
      !!one.requestedBy && !!one.assigneeId && one.requestedBy !== one.assigneeId,
  )

const givenBy = (session: Session) =>
  givenIn(session).filter(({ requestedBy }) => requestedBy === session.account.id)

/**
 * The task store is asked first; an id it does not know is taken for a to-do.
 */
function change(firm: Firm, id: string, changes: Partial<Given>) {
  if (tasks(firm).get(id)) tasks(firm).patch(id, changes)
  else todos(firm).patch(id, changes)
}

/**
 * Finished work and work given by somebody else are both absent from the list, so either ends in
 * the same 404.
 */
function findGiven(session: Session, id: string) {
  const task = givenBy(session).find((one) => one.id === id)
  if (!task) throw notFound('Diese Aufgabe ist nicht mehr offen.')
  return task
}

/** Not when they have left the firm, or the task's paper has been hidden from them since. */
function reaches(firm: Firm, userId: string, taskId: string) {
  const person = sessionIn(firm, userId)
  return !!person && !!(tasks(person).get(taskId) ?? todos(person).get(taskId))
}

function describe({ server }: Firm, task: Given): DelegatedTask {
  const { id, title, dueDate, followupAt = null, escalatedAt = null } = task
  // A nudge at 09:00 on Monday yields 09:00 on Tuesday. Without a nudge this is 0, which lies in
  // the past and so comes out as null below.
  const next = followupAt ? Date.parse(followupAt) + PATIENCE_MS : 0
  return {
    id,
    title,
    assignee: { name: accounts(server).require(task.assigneeId).name },
    dueDate,
    overdue: !!dueDate && dueDate < todayIso(),
    escalatedAt,
    escalateAfterDays: ESCALATION_DAYS.find((days) => days === task.escalateAfterDays) ?? null,
    followupAt,
    nextFollowupAt: next > Date.now() ? new Date(next).toISOString() : null,
  }
}

/** What a person gave to a colleague stays in their view until it is done. */
export function delegatedRoutes(api: Api) {
  api.get('/tasks/delegated', (c) =>
    c.json(givenBy(c.var.session).map((task) => describe(c.var.session, task))),
  )

  api.post('/tasks/:id/followup', (c) => {
    const { session } = c.var
    const task = findGiven(session, c.req.param('id'))
    const { assignee, nextFollowupAt } = describe(session, task)
    // Both refusals come before the stamp is written, so a nudge that reached nobody does not
    // start the waiting time.
    if (nextFollowupAt)
      throw new Refusal(409, 'too_soon', 'Du hast gerade erst nachgefragt. Morgen ist es wieder möglich.')
    if (!reaches(session, task.assigneeId, task.id))
      throw new Refusal(409, 'unreachable', `${assignee.name} kann diese Aufgabe nicht mehr sehen.`)
    const followupAt = new Date().toISOString()
    together(session, () => {
      change(session, task.id, { followupAt })
      const title = `${session.account.name} fragt nach`
      const href = listWith(session, task.id)
      notify(session, task.assigneeId, { kind: 'task', title, body: task.title, href })
    })
    return c.json({ followupAt, assigneeName: assignee.name })
  })

  api.put('/tasks/:id/escalation', async (c) => {
    const { session } = c.var
    const { afterDays } = (await readInput(c)).values
    const { id } = findGiven(session, c.req.param('id'))
    // `find` gives undefined for a value outside the list but null for the listed null, hence the
    // strict comparison on the next line.
    const escalateAfterDays = ESCALATION_DAYS.find((days) => days === afterDays)
    if (escalateAfterDays === undefined) throw invalid('afterDays', 'Diese Auswahl ist ungültig.')
    change(session, id, { escalateAfterDays })
    // The new limit may already have passed, so it is applied at once; the row is then read again
    // to show a fresh `escalatedAt`.
    escalateOverdue(session)
    return c.json(describe(session, findGiven(session, id)))
  })
}

/** This server knows no superiors: it tells both sides, once. */
export function escalateOverdue(firm: Firm) {
  // Due on the 10th with 3 days, the 13th is still in time and the 14th is late; with 0 days it is
  // late from the 11th.
  const isLate = ({ dueDate, escalateAfterDays: days, escalatedAt }: Given) =>
    !escalatedAt && !!dueDate && typeof days === 'number' && addDays(dueDate, days) < todayIso()
  for (const { id, title: body, assigneeId, requestedBy } of givenIn(firm).filter(isLate)) {
    together(firm, () => {
      // Stamped before asking who can be reached, so a task that reaches neither side is not tried
      // again on the next run.
      change(firm, id, { escalatedAt: new Date().toISOString() })
      const title = 'Eine Aufgabe ist überfällig'
      if (reaches(firm, assigneeId, id))
        notify(firm, assigneeId, { kind: 'task', title, body, href: '/heute' })
      if (reaches(firm, requestedBy, id))
        notify(firm, requestedBy, { kind: 'task', title, body, href: '/aufgaben?vergeben=1' })
    })
  }
}
