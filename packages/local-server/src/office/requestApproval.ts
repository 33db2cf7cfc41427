/*
 * Creates approval tasks and tells the colleague who is asked to decide. The route resolves the
 * document and the colleague first and passes their ids on; requestApproval then stores the task,
 * notifies the assignee and returns the stored task for the answer. It also takes requests without
 * a document, so routes beyond this one can share it.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { Session, SignedIn } from '../accounts/session'
import type { Task } from '../documents/document'
import { findDocument } from '../documents/findDocuments'
import { readInput } from '../http/input'
import { notify } from '../notifications/notifications'
import { colleagueId } from '../people/colleagueId'
import type { Server } from '../server'
import { describeTask } from './tasks'

export function requestApproval(
  server: Server,
  { account, tenant }: Session,
  request: Pick<Task, 'title' | 'detail' | 'documentId' | 'assigneeId'>,
): Task {
  // The fixed fields follow the spread, so they win over a field of the same name in the request.
  const task = server.records.put('tasks', {
    ...request,
    id: randomUUID(),
    tenantId: tenant.id,
    kind: 'approve',
    status: 'open',
    dueDate: null,
    snoozedUntil: null,
    createdAt: new Date().toISOString(),
  })
  // A task without an assignee waits for anyone, so there is nobody to notify; people who assign a
  // task to themselves get no message either.
  if (request.assigneeId && request.assigneeId !== account.id) {
    notify(server, {
      tenantId: tenant.id,
      userId: request.assigneeId,
      kind: 'approval',
      title: `${account.name} bittet um Freigabe`,
      body: request.title,
      href: request.documentId ? `/dokument/${request.documentId}` : '/heute',
    })
  }
  return task
}

/** Asks a colleague to approve a document; mounted beside the document's other addresses. */
export function documentApprovalRoutes(server: Server) {
  const routes = new Hono<SignedIn>()
  routes.post('/:id/request-approval', async (c) => {
    const document = findDocument(server, c.var.session, c.req.param('id'))
    const input = await readInput(c)
    const task = requestApproval(server, c.var.session, {
      title: `${document.title} freigeben`,
      detail: input.optionalText('note', { label: 'Die Notiz', max: 2000 }) ?? '',
      documentId: document.id,
      assigneeId: colleagueId(server, c.var.session, input.optionalText('assigneeId')),
    })
    return c.json(describeTask(server, task), 201)
  })
  return routes
}
