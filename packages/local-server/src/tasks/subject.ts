/*
 * Serves the task lists and counts, carries out actions on tasks, takes requests for approval and
 * runs the reminders each minute. Single and batch actions both go through `act`, which offers the
 * id to the to-dos and leave requests first and then looks among the stored tasks. An approval
 * starts in `askColleague` or the reviews route and is decided in `act`, which also stores the
 * amount that was approved. `describeDecided` later compares that amount and the time of the
 * decision with the paper as it stands now.
 */
import { isDeepStrictEqual } from 'node:util'
import { addDays, formatEur, formatTwoDecimals, todayIso } from '@vandrel/shared'
import type { DocumentReview } from '@vandrel/shared/wire/people'
import type { TaskBatchResult, TaskCount } from '@vandrel/shared/wire/tasks'
import { everyMinute } from '../core/everyMinute'
import { sessionIn, together, wholeFirm, type Firm, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { deriveCopies, deriveDeadlines } from '../deadlines/deadlines'
import {
  documents,
  findDocument,
  findValidDocument,
  onlySubmitted,
  type StoredDocument,
} from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleagueId } from '../people/colleagues'
import { decideBankAlert } from '../protection/bankCheck'
import { versionsOf } from '../uploads/replaceFile'
import { continueRun } from '../workflows/runs'
import { approversOf, describeReview, reportDecision, requestApproval } from './approvals'
import { delegatedRoutes, escalateOverdue } from './delegated'
import { addDemoTasks } from './demoTasks'
import { actOnTodo, openWork, standInTasks } from './dueTodos'
import { confirmDocument } from './reviews'
import { actOnLeave } from './leaveRequests'
import {
  describeTask,
  isUnfinished,
  openTasks,
  tasks,
  tasksFor,
  tellOfLeftOut,
  type StoredTask,
} from './tasks'

/** What each action makes of a task; an approval is decided, everything else gets done. */
const OUTCOMES = new Map<string, StoredTask['status']>([
  ['done', 'done'],
  ['confirm', 'done'],
  ['approve', 'approved'],
  ['reject', 'rejected'],
  ['dismiss', 'dismissed'],
  ['snooze', 'snoozed'],
])

const SNOOZE_MS = 3 * 3_600_000

export default {
  routes(api) {
    api.get('/tasks', (c) => {
      // Without a query only open tasks are listed; `all` skips the filter altogether.
      const status = c.req.query('status') ?? 'open'
      const all = [...tasksFor(c.var.session), ...standInTasks(c.var.session)].filter(
        (task) => status === 'all' || task.status === status,
      )
      return c.json(all.map((task) => describeTask(c.var.session, task)))
    })

    api.get('/tasks/count', (c) => {
      // This counts papers rather than review tasks, and leaves out those in the trash.
      const waiting = documents(c.var.session)
        .where('status', 'needs_review')
        .filter(({ trash }) => !trash)
      return c.json({
        open: openWork(c.var.session).length,
        needsReview: waiting.length,
      } satisfies TaskCount)
    })

    delegatedRoutes(api)

    api.post('/tasks/batch', async (c) => {
      const input = await readInput(c)
      const actionId = input.text('actionId')
      const result: TaskBatchResult = { done: [], failed: [] }
      for (const id of input.texts('ids')) {
        // A refusal concerns one id only: it is reported with its message and the rest go on. Any
        // other error ends the whole request.
        try {
          act(c.var.session, id, actionId)
          result.done.push(id)
        } catch (error) {
          if (!(error instanceof Refusal)) throw error
          result.failed.push({ id, message: error.message })
        }
      }
      return c.json(result)
    })

    api.post('/tasks/:id/action', async (c) => {
      const input = await readInput(c)
      const note = input.part('payload').optionalText('note', { label: 'Die Notiz' })
      return c.json(
        describeTask(c.var.session, act(c.var.session, c.req.param('id'), input.text('actionId'), note)),
      )
    })

    api.post('/tasks/request-approval', async (c) => {
      const input = await readInput(c)
      const title = input.text('title', { label: 'Der Titel', max: 200 })
      return c.json(askColleague(c.var.session, input, title, null), 201)
    })

    api.post('/documents/:id/request-approval', async (c) => {
      const input = await readInput(c)
      const { id, title } = findValidDocument(c.var.session, c.req.param('id'))
      return c.json(askColleague(c.var.session, input, `${title} freigeben`, id), 201)
    })

    api.get('/documents/:id/reviews', (c) => {
      const { session } = c.var
      // Whoever only handed it in still sees what has come of it.
      const handedIn = onlySubmitted(session, c.req.param('id'))
      const { id } = handedIn ?? findDocument(session, c.req.param('id'))
      // A person who merely handed the paper in gets the approvals their own session shows;
      // whoever may open the document gets those of the whole firm.
      const asked = tasks(handedIn ? session : wholeFirm(session))
        .where('documentId', id)
        .filter(({ kind }) => kind === 'approve')
      const document = documents(wholeFirm(session)).require(id)
      return c.json({ items: asked.reverse().map((task) => describeDecided(session, document, task)) })
    })

    api.post('/documents/:id/reviews', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const { id, title } = findValidDocument(session, c.req.param('id'))
      const target = input.part('target')
      // A group request has no assignee, while a user id is first resolved through `colleagueId`.
      const asked =
        target.oneOf('kind', ['user', 'group']) === 'group'
          ? { assigneeId: null, groupId: target.text('id') }
          : { assigneeId: colleagueId(session, target.text('id'), 'target') }
      const detail = input.optionalText('comment', { label: 'Der Kommentar', max: 1000 }) ?? ''
      const task = requestApproval(session, { ...asked, title: `${title} freigeben`, detail, documentId: id })
      return c.json(describeReview(session, task), 201)
    })
  },

  // Running this every minute does not repeat notifications, because each job marks the task
  // before it notifies: one sets `escalatedAt`, the other empties `snoozedBy`.
  resume: (server) =>
    everyMinute(server, (firm) => {
      escalateOverdue(firm)
      remindOfPutOff(firm)
    }),

  demoAfter: ['documents', 'notifications'],
  addDemo: addDemoTasks,
} satisfies Subject

/** What is due today comes back within the day, all else tomorrow. */
function snoozeEnd({ dueDate }: StoredTask): string {
  const today = todayIso()
  // Put off at 10:00, a task due today returns at 13:00. Any other, an overdue one included,
  // returns at the next local midnight, as a date and time without an offset is read as local
  // time.
  const end = dueDate === today ? Date.now() + SNOOZE_MS : `${addDays(today, 1)}T00:00`
  return new Date(end).toISOString()
}

/** Whoever put it off was told that they would be. */
function remindOfPutOff(firm: Firm) {
  // Both sides are UTC strings of the same form, so comparing them as text orders them by time.
  const now = new Date().toISOString()
  const isBack = ({ snoozedUntil, snoozedBy }: StoredTask) =>
    !!snoozedBy?.length && (snoozedUntil ?? '') <= now
  for (const { id, title: body, snoozedBy = [] } of tasks(firm).where('status', 'snoozed').filter(isBack))
    together(firm, () => {
      // The names are emptied before anybody is told, so the next run finds nobody left to remind.
      // The status stays `snoozed`.
      tasks(firm).patch(id, { snoozedBy: [] })
      // People without a session are skipped, and so are those on whose open list the task does
      // not appear.
      for (const person of snoozedBy.flatMap((userId) => sessionIn(firm, userId) ?? []))
        if (openTasks(person).some((task) => task.id === id))
          notify(firm, person.account.id, { kind: 'task', title: 'Erinnerung', body, href: '/heute' })
    })
}

function act(session: Session, id: string, actionId: string, note: string | null = null): StoredTask {
  // Each of the two returns undefined for an id that is not its own, which passes it on. For its
  // own id it either answers or throws, so the stored tasks are not searched.
  const standIn = actOnTodo(session, id, actionId) ?? actOnLeave(session, id, actionId, note)
  if (standIn) return standIn
  // Only this person's tasks are searched, so one that exists but is not theirs gets the same 404
  // as one that is gone.
  const task = tasksFor(session).find((one) => one.id === id)
  if (!task) throw notFound('Diese Aufgabe gibt es nicht mehr.')
  if (!isUnfinished(task)) {
    const outcome = task.status === 'rejected' ? 'abgelehnt' : 'erledigt'
    throw new Refusal(409, 'already_done', `Das hat schon jemand ${outcome}.`)
  }
  const status = OUTCOMES.get(actionId)
  // `done` and `confirm` both map to `done`, so an approval turns down either, just like an
  // unknown action.
  if (!status || (task.kind === 'approve' && status === 'done')) {
    throw invalid('actionId', 'Das geht bei dieser Aufgabe nicht.')
  }
  const snoozedUntil = status === 'snoozed' ? snoozeEnd(task) : null
  const paper = documents(wholeFirm(session)).get(task.documentId)
  // While an earlier postponement still runs, its people stay on the list: if one colleague puts
  // the task off and then another does, both are kept. Once it has run out, the list starts anew
  // with the present person.
  const others = (task.snoozedUntil ?? '') > new Date().toISOString() ? (task.snoozedBy ?? []) : []
  const snoozedBy = snoozedUntil ? [...others, session.account.id] : []
  return together(session, () => {
    // Only `confirm` on a review touches the paper; `done` closes the task and leaves the facts
    // unconfirmed. A paper that no longer needs review is not filed a second time.
    const reviewed =
      task.kind === 'review' && actionId === 'confirm' ? documents(session).get(task.documentId) : undefined
    if (reviewed?.status === 'needs_review') confirmDocument(session, reviewed)
    if (task.bankAlert) decideBankAlert(session, task, actionId, note)
    // `decidedAmount` is stored with an approval so that a later change of the amount can be
    // noticed. It is left out while the paper is being processed.
    const after = tasks(session).patch(id, {
      status,
      snoozedUntil,
      snoozedBy,
      closedAt: new Date().toISOString(),
      // While a new version is read, the amount is still that of the former.
      ...(task.kind === 'approve' && paper?.status !== 'processing' && { decidedAmount: paper?.amountGross }),
    })
    if (task.kind === 'approve') {
      // Both calls get the patched row, which carries the new status.
      reportDecision(session, after)
      continueRun(session, after)
    } else if (status === 'dismissed') tellOfLeftOut(session, after)
    // Only approvals and bank alerts bear on payment, so other kinds leave the deadlines alone.
    const decided = task.kind === 'approve' || task.bankAlert ? after.documentId : null
    const bill = documents(wholeFirm(session)).get(decided)
    if (bill) {
      deriveDeadlines(session, bill) // they tell whether it is to be paid
      deriveCopies(session, bill)
    }
    return after
  })
}

/** An approval holds for what was seen: of a paper that has changed since, it names the version or the amount. */
function describeDecided(session: Session, document: StoredDocument, task: StoredTask): DocumentReview {
  const review = describeReview(session, task)
  const { closedAt = '', decidedAmount } = task
  if (review.status !== 'approved') return review
  const versions = versionsOf(session, document)
  // Picks the last version that existed when the task was closed, which relies on the versions
  // running from old to new. If none is that early, the first one is used.
  const seen = versions.findLast(({ createdAt }) => createdAt <= closedAt) ?? versions[0]!
  // The loose comparison covers null and undefined alike: with no amount on record there is
  // nothing to compare. If 500 was approved and the paper now says 620, the result names the 500.
  const isOtherAmount = decidedAmount != null && decidedAmount !== document.amountGross
  const what = [
    seen.id !== document.id && `Version ${seen.versionNo}`,
    isOtherAmount && `über ${formatTwoDecimals(decidedAmount)}`,
  ].filter(Boolean)
  return what.length > 0 ? { ...review, targetName: `${review.targetName} (${what.join(' ')})` } : review
}

function askColleague(session: Session, input: Input, title: string, documentId: string | null) {
  const assigneeId = colleagueId(session, input.optionalText('assigneeId'), 'assigneeId')
  const { amount = null } = input.values
  // The amount may be missing or zero, but a number sent as a string is refused.
  if (amount !== null && (typeof amount !== 'number' || amount < 0))
    throw invalid('amount', 'Der Betrag ist ungültig.')
  const note = input.optionalText('note', { label: 'Die Notiz', max: 2000 })
  const detail = [amount !== null && formatEur(amount), note].filter(Boolean).join(' · ')
  const request = { title, detail, documentId, assigneeId }
  // Without an assignee the request goes to all who may approve, so there has to be at least one
  // besides the person asking.
  if (!assigneeId && approversOf(session, request).length === 0)
    throw invalid('assigneeId', 'Außer Dir kann das niemand freigeben.')
  // Sent again when the answer got lost, it is the request that waits already.
  const waiting = tasks(wholeFirm(session)).find(
    ({ status, kind, requestedBy, assigneeId: doerId, insteadOf, ...asked }) =>
      status === 'open' &&
      kind === 'approve' &&
      requestedBy === session.account.id &&
      isDeepStrictEqual({ ...asked, ...request }, { ...asked, assigneeId: insteadOf ?? doerId }),
  )
  return describeTask(session, waiting ?? requestApproval(session, request))
}
