/*
 * Serves the projects and the parties of a firm. In caseRoutes, find is the gate for addresses
 * with an id, and describe turns a stored record into the answer, working out its counts from
 * documents and deadlines on each request. Nothing derived is stored, so a changed document or
 * deadline shows up in the next answer. Records are matched against the tenant of the session
 * throughout.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../accounts/session'
import { describeSummary } from '../documents/describeDocument'
import type { CaseRecord } from '../documents/document'
import { documentsOf } from '../documents/findDocuments'
import { readInput } from '../http/input'
import { notFound } from '../http/refusal'
import type { Server } from '../server'
import { describeDeadline } from './deadlines'
import { describeTask, tasksFor } from './tasks'

const CASE_KINDS = ['project', 'case', 'object', 'person', 'tax_year', 'other'] as const
const CASE_STATUSES = ['active', 'done', 'archived'] as const

export function caseRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  // A missing record gives undefined here, which differs from the tenant id too, so an unknown id
  // and a project of another firm get the same answer.
  const find = (c: Context<SignedIn>) => {
    const record = records.get('cases', c.req.param('id') ?? '')
    if (record?.tenantId !== c.var.session.tenant.id) throw notFound('Dieses Projekt gibt es nicht.')
    return record
  }

  function describe(record: CaseRecord) {
    const { id, kind, name, number, status, meta, createdAt } = record
    // Voided documents count neither for documentCount nor for lastActivity. The latter starts
    // from the project's own createdAt, so a project without documents still has a date;
    // timestamps are compared as text, which works for ISO times in UTC.
    const documents = records.list('documents', (one) => one.caseId === id && one.status !== 'voided')
    return {
      id,
      kind,
      name,
      number,
      status,
      meta,
      documentCount: documents.length,
      openDeadlines: deadlinesOf(record).filter((deadline) => deadline.status === 'open').length,
      lastActivity: documents.reduce(
        (latest, one) => (one.createdAt > latest ? one.createdAt : latest),
        createdAt,
      ),
    }
  }

  const deadlinesOf = (record: CaseRecord) => records.list('deadlines', ({ caseId }) => caseId === record.id)

  routes.get('/', (c) => {
    // "all" is no stored status but switches the filter off, and it is also the default.
    const status = c.req.query('status') ?? 'all'
    const limit = Number(c.req.query('limit') ?? 1000)
    const all = records.list(
      'cases',
      (one) => one.tenantId === c.var.session.tenant.id && (status === 'all' || one.status === status),
    )
    return c.json(all.slice(0, limit).map(describe))
  })

  routes.post('/', async (c) => {
    const input = await readInput(c)
    // The input is read while the record is being built, so a refused field stops the request
    // before put runs.
    const record = records.put('cases', {
      id: randomUUID(),
      tenantId: c.var.session.tenant.id,
      kind: input.oneOf('kind', CASE_KINDS, 'project'),
      name: input.text('name', { label: 'Der Name', max: 200 }),
      number: input.optionalText('number', { label: 'Die Nummer', max: 60 }),
      status: 'active',
      meta: null,
      createdAt: new Date().toISOString(),
    })
    return c.json(describe(record), 201)
  })

  routes.get('/:id', (c) => {
    const record = find(c)
    // The tasks below are chosen through these documents: a task belongs to the project only if
    // its documentId is among them.
    const documents = documentsOf(server, record.tenantId).filter(({ caseId }) => caseId === record.id)
    return c.json({
      ...describe(record),
      documents: documents.map((document) => describeSummary(server, document)),
      deadlines: deadlinesOf(record).map((deadline) => describeDeadline(server, deadline)),
      tasks: tasksFor(server, c.var.session)
        .filter((task) => documents.some(({ id }) => id === task.documentId))
        .map((task) => describeTask(server, task)),
    })
  })

  routes.patch('/:id', async (c) => {
    const record = find(c)
    const input = await readInput(c)
    // Only fields present in the request enter changes, so an absent one keeps its stored value.
    const changes: Partial<CaseRecord> = {}
    if (input.has('status')) changes.status = input.oneOf('status', CASE_STATUSES)
    if (input.has('name')) changes.name = input.text('name', { label: 'Der Name', max: 200 })
    if (input.has('number')) changes.number = input.optionalText('number', { label: 'Die Nummer', max: 60 })
    if (input.has('meta')) changes.meta = input.values.meta
    return c.json(describe(records.patch('cases', record.id, changes)!))
  })

  return routes
}

export function partyRoutes({ records }: Server) {
  const routes = new Hono<SignedIn>()
  routes.get('/', (c) => {
    // An empty search matches each name, since every string includes the empty one; "  HOF " finds
    // "Hofer".
    const wanted = (c.req.query('q') ?? '').trim().toLowerCase()
    const parties = records.list(
      'parties',
      ({ tenantId, name }) => tenantId === c.var.session.tenant.id && name.toLowerCase().includes(wanted),
    )
    // Counts by sender whatever the status, so voided documents are included here, unlike in a
    // project's documentCount.
    const count = (id: string) => records.list('documents', ({ senderId }) => senderId === id).length
    return c.json(parties.map(({ id, name, kind }) => ({ id, name, kind, documentCount: count(id) })))
  })
  return routes
}
