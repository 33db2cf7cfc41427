/*
 * Lists and counts a person's tasks, takes approval requests without a document and carries out
 * actions on tasks. Single and batch actions both go through act, which checks that the person
 * sees the task, that it is open and that the action fits, and only then writes. Confirming a
 * review also files its document through confirm, in the same records.together call as the change
 * to the task.
 */
import { Hono } from 'hono'
import { addDays, todayIso } from '@vandrel/shared'
import type { Session, SignedIn } from '../accounts/session'
import type { Task } from '../documents/document'
import { closeReview, documentsOf, findDocument } from '../documents/findDocuments'
import { historyEntry } from '../documents/history'
import { readInput } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { colleagueId } from '../people/colleagueId'
import type { Server } from '../server'
import { requestApproval } from './requestApproval'
import { describeTask, openTasks, tasksFor } from './tasks'

/** What each action makes of a task; an approval is decided, everything else gets done. */
const OUTCOMES: Record<string, Task['status']> = {
  done: 'done',
  confirm: 'done',
  approve: 'approved',
  reject: 'rejected',
  dismiss: 'dismissed',
  snooze: 'snoozed',
}

export function taskRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => {
    const status = c.req.query('status') ?? 'open'
    // The filter runs after tasksFor, so a snoozed task whose day has come is found under open,
    // not under snoozed.
    const all = tasksFor(server, c.var.session).filter((task) => status === 'all' || task.status === status)
    return c.json(all.map((task) => describeTask(server, task)))
  })

  routes.get('/count', (c) => {
    // The two counts differ in scope: needsReview covers the documents of the whole tenant, open
    // just the tasks this person sees.
    const waiting = documentsOf(server, c.var.session.tenant.id).filter(
      ({ status }) => status === 'needs_review',
    )
    return c.json({ open: openTasks(server, c.var.session).length, needsReview: waiting.length })
  })

  routes.get('/delegated', (c) => c.json([]))

  routes.post('/batch', async (c) => {
    const input = await readInput(c)
    const actionId = input.text('actionId')
    const done: string[] = []
    const failed: { id: string; message: string }[] = []
    // Every id is handled by itself, so a refusal for one doesn't undo the others. An id listed
    // twice is in both lists if its first turn succeeds, because the second finds the task no
    // longer open.
    for (const id of input.texts('ids')) {
      try {
        act(c.var.session, id, actionId)
        done.push(id)
      } catch (error) {
        // Only refusals are collected per id; another error ends the whole request, after earlier
        // ids may already have been changed.
        if (!(error instanceof Refusal)) throw error
        failed.push({ id, message: error.message })
      }
    }
    return c.json({ done, failed })
  })

  routes.post('/request-approval', async (c) => {
    const input = await readInput(c)
    const task = requestApproval(server, c.var.session, {
      title: input.text('title', { label: 'Der Titel', max: 200 }),
      detail: input.optionalText('note', { label: 'Die Notiz', max: 2000 }) ?? '',
      documentId: null,
      assigneeId: colleagueId(server, c.var.session, input.optionalText('assigneeId')),
    })
    return c.json(describeTask(server, task), 201)
  })

  routes.post('/:id/action', async (c) => {
    const actionId = (await readInput(c)).text('actionId')
    return c.json(describeTask(server, act(c.var.session, c.req.param('id'), actionId)))
  })

  function act(session: Session, id: string, actionId: string): Task {
    // Searching in tasksFor makes a task assigned to someone else look the same as one that
    // doesn't exist.
    const task = tasksFor(server, session).find((one) => one.id === id)
    if (!task) throw notFound('Diese Aufgabe gibt es nicht mehr.')
    if (task.status !== 'open') throw new Refusal(409, 'already_done', 'Das hat schon jemand erledigt.')
    const status = OUTCOMES[actionId]
    const decides = actionId === 'done' || actionId === 'confirm'
    // An action without an outcome, such as "open", is refused here. An approval can't be finished
    // with done or confirm, since that would leave no decision.
    if (!status || (task.kind === 'approve' && decides)) {
      throw invalid('actionId', 'Das geht bei dieser Aufgabe nicht.')
    }
    // A task snoozed on the 4th gets the 5th and is open again that day. Every other outcome sets
    // the date to null.
    const snoozedUntil = status === 'snoozed' ? addDays(todayIso(), 1) : null
    return records.together(() => {
      // The document is filed before the task is patched; an error in confirm therefore keeps the
      // task from being marked as done.
      if (task.kind === 'review' && actionId === 'confirm' && task.documentId)
        confirm(session, task.documentId)
      return records.patch('tasks', id, { status, snoozedUntil })!
    })
  }

  function confirm(session: Session, documentId: string) {
    const { id, status, facts, history } = findDocument(server, session, documentId)
    // The document may have left review by another way; it then stays as it is, while act still
    // completes the task.
    if (status !== 'needs_review') return
    // Only proposed facts become confirmed; facts with another status are carried over unchanged,
    // and the history gains one entry at its end.
    records.patch('documents', id, {
      status: 'filed',
      facts: facts.map((fact) => (fact.status === 'proposed' ? { ...fact, status: 'confirmed' } : fact)),
      history: [...history, historyEntry('document.filed', 'Bestätigt und abgelegt', session.account)],
    })
    closeReview(server, id)
  }

  return routes
}
