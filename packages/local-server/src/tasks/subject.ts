import { addDays, todayIso } from '@vandrel/shared'
import type { TaskBatchResult, TaskCount } from '@vandrel/shared/wire/tasks'
import { sessionOf, together, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { documents, findDocument, findEditableDocument } from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleagueId } from '../people/colleagues'
import { confirmDocument } from './reviews'
import { addTask, describeTask, openTasks, tasks, tasksFor, type StoredTask } from './tasks'

/** What each action makes of a task; an approval is decided, everything else gets done. */
const OUTCOMES = new Map<string, StoredTask['status']>([
  ['done', 'done'],
  ['confirm', 'done'],
  ['approve', 'approved'],
  ['reject', 'rejected'],
  ['dismiss', 'dismissed'],
  ['snooze', 'snoozed'],
])

export default {
  routes(api) {
    api.get('/tasks', (c) => {
      const status = c.req.query('status') ?? 'open'
      const all = tasksFor(c.var.session).filter((task) => status === 'all' || task.status === status)
      return c.json(all.map((task) => describeTask(c.var.session, task)))
    })

    api.get('/tasks/count', (c) => {
      const waiting = documents(c.var.session)
        .where('status', 'needs_review')
        .filter(({ trash }) => !trash)
      return c.json({
        open: openTasks(c.var.session).length,
        needsReview: waiting.length,
      } satisfies TaskCount)
    })

    api.get('/tasks/delegated', (c) => c.json([]))

    api.post('/tasks/batch', async (c) => {
      const input = await readInput(c)
      const actionId = input.text('actionId')
      const result: TaskBatchResult = { done: [], failed: [] }
      for (const id of input.texts('ids')) {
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
      const actionId = (await readInput(c)).text('actionId')
      return c.json(describeTask(c.var.session, act(c.var.session, c.req.param('id'), actionId)))
    })

    api.post('/tasks/request-approval', async (c) => {
      const input = await readInput(c)
      const title = input.text('title', { label: 'Der Titel', max: 200 })
      return c.json(requestApproval(c.var.session, input, title, null), 201)
    })

    api.post('/documents/:id/request-approval', async (c) => {
      const input = await readInput(c)
      const { id, title } = findEditableDocument(c.var.session, c.req.param('id'))
      return c.json(requestApproval(c.var.session, input, `${title} freigeben`, id), 201)
    })

    api.get('/documents/:id/reviews', (c) => {
      findDocument(c.var.session, c.req.param('id'))
      return c.json({ items: [] })
    })
  },

  addDemo({ owner }) {
    addTask(owner, {
      kind: 'reply',
      title: 'Frau Hofer wegen der Arbeitsplatte zurückrufen',
      detail: 'Sie möchte Eiche statt Buche.',
      dueDate: addDays(todayIso(), 1),
    })
  },
} satisfies Subject

function act(session: Session, id: string, actionId: string): StoredTask {
  const task = tasksFor(session).find((one) => one.id === id)
  if (!task) throw notFound('Diese Aufgabe gibt es nicht mehr.')
  if (task.status !== 'open') throw new Refusal(409, 'already_done', 'Das hat schon jemand erledigt.')
  const status = OUTCOMES.get(actionId)
  if (!status || (task.kind === 'approve' && status === 'done')) {
    throw invalid('actionId', 'Das geht bei dieser Aufgabe nicht.')
  }
  const snoozedUntil = status === 'snoozed' ? addDays(todayIso(), 1) : null
  return together(session, () => {
    const reviewed =
      task.kind === 'review' && actionId === 'confirm' ? documents(session).get(task.documentId) : undefined
    if (reviewed?.status === 'needs_review') confirmDocument(session, reviewed)
    return tasks(session).patch(id, { status, snoozedUntil })
  })
}

function requestApproval(session: Session, input: Input, title: string, documentId: string | null) {
  const assigneeId = colleagueId(session, input.optionalText('assigneeId'), 'assigneeId')
  const assignee = assigneeId ? sessionOf(session.server, session.tenant.id, assigneeId) : null
  if (assignee && documentId && !documents(assignee).get(documentId)) {
    throw invalid('assigneeId', `${assignee.account.name} darf dieses Dokument nicht sehen.`)
  }
  const detail = input.optionalText('note', { label: 'Die Notiz', max: 2000 }) ?? ''
  const task = addTask(session, { kind: 'approve', title, detail, documentId, assigneeId })
  if (assigneeId && assigneeId !== session.account.id) {
    notify(session, assigneeId, {
      kind: 'approval',
      title: `${session.account.name} bittet um Freigabe`,
      body: title,
      href: documentId ? `/dokument/${documentId}` : '/heute',
    })
  }
  return describeTask(session, task)
}
