/*
 * Lists, creates and changes the deadlines of a firm. Both routes that change one go through
 * change, which looks the deadline up with find, patches it and describes the result. New
 * deadlines start open and without owner or document; the owner is set by a request of its own.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../accounts/session'
import type { Deadline } from '../documents/document'
import { readInput } from '../http/input'
import { invalid, notFound } from '../http/refusal'
import { colleagueId } from '../people/colleagueId'
import type { Server } from '../server'
import { deadlinesIn, describeDeadline } from './deadlines'
import { ownCaseId } from './ownCaseId'

export function deadlineRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  // Unknown ids and deadlines of other firms end in the same refusal, because undefined never
  // equals the tenant id.
  const find = (c: Context<SignedIn>) => {
    const deadline = records.get('deadlines', c.req.param('id') ?? '')
    if (deadline?.tenantId !== c.var.session.tenant.id) throw notFound('Diese Frist gibt es nicht mehr.')
    return deadline
  }
  // Calls find itself, after the caller has read the body, so the deadline is checked again right
  // before the patch.
  const change = (c: Context<SignedIn>, changes: Partial<Deadline>) =>
    c.json(describeDeadline(server, records.patch('deadlines', find(c).id, changes)!))

  routes.get('/', (c) => {
    const status = c.req.query('status') ?? 'open'
    const all = deadlinesIn(server, c.var.session).filter((one) => status === 'all' || one.status === status)
    return c.json(all.map((deadline) => describeDeadline(server, deadline)))
  })

  routes.post('/', async (c) => {
    const input = await readInput(c)
    const { tenant } = c.var.session
    const dueDate = input.date('dueDate')
    // The other fields are read inside put's argument, so any refusal there also comes before
    // something is stored.
    if (!dueDate) throw invalid('dueDate', 'Das Datum fehlt.')
    const deadline = records.put('deadlines', {
      id: randomUUID(),
      tenantId: tenant.id,
      documentId: null,
      caseId: ownCaseId(server, tenant.id, input.optionalText('caseId')),
      ownerId: null,
      title: input.text('title', { label: 'Der Titel', max: 200 }),
      kind: input.optionalText('kind') ?? 'custom',
      dueDate,
      status: 'open',
      amount: null,
      note: input.optionalText('note', { label: 'Die Notiz', max: 2000 }),
    })
    return c.json(describeDeadline(server, deadline), 201)
  })

  routes.patch('/:id', async (c) => {
    // Refuses an unknown deadline before the body is read; without it, a bad status would be
    // reported first.
    find(c)
    return change(c, { status: (await readInput(c)).oneOf('status', ['open', 'done']) })
  })

  routes.put('/:id/owner', async (c) => {
    find(c)
    // An ownerId of null passes through to the patch and leaves the deadline without an owner.
    return change(c, {
      ownerId: colleagueId(server, c.var.session, (await readInput(c)).optionalText('ownerId')),
    })
  })

  return routes
}
