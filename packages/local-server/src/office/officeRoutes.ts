/*
 * Serves projects, parties, deadlines, tasks, approvals and the today page, with one router per
 * function over the shared records. Requests are narrowed to the session's tenant before records
 * are read out or changed. Tasks have the longest path: act checks the task and the action, and
 * for a confirmed review also files the document through confirm. Both ways of asking for approval
 * meet in requestApproval, which stores the task and then notifies the colleague. openTasks feeds
 * the task count and the today page, so the two agree on what is open.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { addDays, todayIso } from '@vandrel/shared'
import { currentMembership } from '../accounts/accounts'
import type { Session, SignedIn } from '../accounts/session'
import { closeReview, documentsOf, findDocument } from '../documents/documentRoutes'
import type { CaseRecord, Deadline, Task } from '../documents/document'
import { describeSummary } from '../documents/describeDocument'
import { historyEntry } from '../documents/history'
import { readInput } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import type { Server } from '../server'
import { describeDeadline } from './deadlines'
import { describeTask, tasksFor } from './tasks'

const CASE_KINDS = ['project', 'case', 'object', 'person', 'tax_year', 'other'] as const
const CASE_STATUSES = ['active', 'done', 'archived'] as const

/**
 * Routes with an id call find first and work on the record it returns; describe shapes the answer
 * for list, creation, single view and change alike.
 */
export function caseRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  // The comparison covers two cases at once: with no record the left side is undefined, with
  // another firm's record it is a different id. Both give the same not-found answer, so the caller
  // learns nothing about other firms' projects.
  const find = (c: Context<SignedIn>) => {
    const record = records.get('cases', c.req.param('id') ?? '')
    if (record?.tenantId !== c.var.session.tenant.id) throw notFound('Dieses Projekt gibt es nicht.')
    return record
  }

  // Counts and dates are worked out from the records at the moment of the call. With a project
  // created on 1 March and documents from 3 and 2 March, lastActivity is 3 March; with no
  // documents it stays 1 March.
  function describe(record: CaseRecord) {
    const { id, kind, name, number, status, meta, createdAt } = record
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

  // Used by describe above, which works because describe runs only once a request arrives, when
  // this constant is set.
  const deadlinesOf = (record: CaseRecord) => records.list('deadlines', ({ caseId }) => caseId === record.id)

  routes.get('/', (c) => {
    const status = c.req.query('status') ?? 'all'
    const limit = Number(c.req.query('limit') ?? 1000)
    // The status is compared as plain text, so one that no project has gives an empty list, not a
    // refusal. The limit is applied afterwards and counts matching projects only.
    const all = records.list(
      'cases',
      (one) => one.tenantId === c.var.session.tenant.id && (status === 'all' || one.status === status),
    )
    return c.json(all.slice(0, limit).map(describe))
  })

  routes.post('/', async (c) => {
    const input = await readInput(c)
    // Name, number and kind are checked while this object is built, so a refusal leaves no
    // half-made project behind. The kind falls back to "project".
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
    // Serves two purposes: these documents are listed in the answer, and their ids pick the
    // project's tasks from those the session gets. Tasks without a document therefore never appear
    // here.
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
    // Starts empty and takes up only what the request names. Sending just a status leaves name,
    // number and meta as they were.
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
    // Trimmed and lowercased like the names it is compared with; without q it is empty and matches
    // all parties of the firm.
    const wanted = (c.req.query('q') ?? '').trim().toLowerCase()
    const parties = records.list(
      'parties',
      ({ tenantId, name }) => tenantId === c.var.session.tenant.id && name.toLowerCase().includes(wanted),
    )
    // Goes through the documents once for each party found, whatever their status.
    const count = (id: string) => records.list('documents', ({ senderId }) => senderId === id).length
    return c.json(parties.map(({ id, name, kind }) => ({ id, name, kind, documentCount: count(id) })))
  })
  return routes
}

export function deadlineRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  const find = (c: Context<SignedIn>) => {
    const deadline = records.get('deadlines', c.req.param('id') ?? '')
    if (deadline?.tenantId !== c.var.session.tenant.id) throw notFound('Diese Frist gibt es nicht mehr.')
    return deadline
  }
  // Looks the deadline up anew, although the routes have already called find: the body was awaited
  // in between, and the patch should meet a deadline that still exists and belongs to the firm.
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
    if (!dueDate) throw invalid('dueDate', 'Das Datum fehlt.')
    const caseId = input.optionalText('caseId')
    // Without a caseId the check is skipped and the deadline stands alone. An id given must lead
    // to a project of this firm, so a deadline cannot be hung on another firm's project.
    if (caseId && records.get('cases', caseId)?.tenantId !== tenant.id) {
      throw invalid('caseId', 'Dieses Projekt gibt es nicht.')
    }
    const deadline = records.put('deadlines', {
      id: randomUUID(),
      tenantId: tenant.id,
      documentId: null,
      caseId,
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
    // The arguments of change are evaluated first, body included, so this call is what puts "not
    // found" ahead of complaints about the input.
    find(c)
    return change(c, { status: (await readInput(c)).oneOf('status', ['open', 'done']) })
  })

  routes.put('/:id/owner', async (c) => {
    find(c)
    return change(c, {
      ownerId: colleagueId(server, c.var.session, (await readInput(c)).optionalText('ownerId')),
    })
  })

  return routes
}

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
    const all = tasksFor(server, c.var.session).filter((task) => status === 'all' || task.status === status)
    return c.json(all.map((task) => describeTask(server, task)))
  })

  routes.get('/count', (c) => {
    // Counts documents of the whole firm, while the open tasks are those tasksFor gives for this
    // session; the two numbers need not match.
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
    // Each id is carried out on its own, and a refusal only moves that id to failed while the rest
    // go on. Any other error ends the request, with the ids before it already changed. An id given
    // twice with "done" succeeds once and is then refused.
    for (const id of input.texts('ids')) {
      try {
        act(c.var.session, id, actionId)
        done.push(id)
      } catch (error) {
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

  // Carries out one action for the single and the batch route. The task is sought among those
  // tasksFor gives for the session, not in the records directly, so an id outside that list counts
  // as not found. All refusals come before the first write.
  function act(session: Session, id: string, actionId: string): Task {
    const task = tasksFor(server, session).find((one) => one.id === id)
    if (!task) throw notFound('Diese Aufgabe gibt es nicht mehr.')
    // Keeps a second click or a colleague's later answer from overwriting a decision.
    if (task.status !== 'open') throw new Refusal(409, 'already_done', 'Das hat schon jemand erledigt.')
    const status = OUTCOMES[actionId]
    // An approval needs a clear yes or no, so "done" and "confirm" are turned down for it, though
    // both have an outcome in the table. "dismiss" and "snooze" remain possible.
    const decides = actionId === 'done' || actionId === 'confirm'
    if (!status || (task.kind === 'approve' && decides)) {
      throw invalid('actionId', 'Das geht bei dieser Aufgabe nicht.')
    }
    // Snoozing on 5 March stores 6 March; other outcomes store null.
    const snoozedUntil = status === 'snoozed' ? addDays(todayIso(), 1) : null
    // The document and the task change inside one together. The task is patched last, so the
    // status from OUTCOMES is what remains, whatever closeReview did before.
    return records.together(() => {
      if (task.kind === 'review' && actionId === 'confirm' && task.documentId)
        confirm(session, task.documentId)
      return records.patch('tasks', id, { status, snoozedUntil })!
    })
  }

  // Files a document whose proposed facts the person has accepted; facts with another status stay
  // as they are. If the document no longer waits for review, nothing is changed here, and act
  // still marks the task as done.
  function confirm(session: Session, documentId: string) {
    const { id, status, facts, history } = findDocument(server, session, documentId)
    if (status !== 'needs_review') return
    records.patch('documents', id, {
      status: 'filed',
      facts: facts.map((fact) => (fact.status === 'proposed' ? { ...fact, status: 'confirmed' } : fact)),
      history: [...history, historyEntry('document.filed', 'Bestätigt und abgelegt', session.account)],
    })
    closeReview(server, id)
  }

  return routes
}

/** Asks a colleague to approve a document; mounted beside the document's other addresses. */
export function documentApprovalRoutes(server: Server) {
  const routes = new Hono<SignedIn>()
  routes.post('/:id/request-approval', async (c) => {
    const document = findDocument(server, c.var.session, c.req.param('id'))
    const input = await readInput(c)
    // A document titled "Angebot" gives the task "Angebot freigeben". Its id travels along, so the
    // notification leads to the document and not to the today page.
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

export function todayRoutes(server: Server) {
  const routes = new Hono<SignedIn>()
  routes.get('/', (c) => {
    const { session } = c.var
    const documents = documentsOf(server, session.tenant.id)
    const open = openTasks(server, session)
    // A sliding 24 hours, not the calendar day: at 9:00 it reaches back to 9:00 yesterday. Both
    // sides are ISO times in UTC, so comparing the text is enough.
    const yesterday = new Date(Date.now() - 24 * 3_600_000).toISOString()
    const isNew = ({ createdAt }: { createdAt: string }) => createdAt > yesterday
    // The task list stops at 50 entries and the documents at 10, but the stats count everything,
    // so needsYou in the stats can exceed the length of the list.
    return c.json({
      greeting: '',
      dateLabel: '',
      needsYou: open.slice(0, 50).map((task) => describeTask(server, task)),
      deadlines: deadlinesIn(server, session)
        .filter(({ status }) => status === 'open')
        .map((deadline) => describeDeadline(server, deadline)),
      recent: documents.slice(0, 10).map((document) => describeSummary(server, document)),
      stats: {
        needsYou: open.length,
        needsReview: documents.filter(({ status }) => status === 'needs_review').length,
        filedSinceYesterday: documents.filter((one) => one.status === 'filed' && isNew(one)).length,
      },
      processing: documents.filter(({ status }) => status === 'processing').length,
      overview: {
        appointments: [],
        focus: [],
        zones: { level: 'ok', text: 'Alle Ablagezonen sind bereit.' },
      },
    })
  })
  return routes
}

function openTasks(server: Server, session: Session): Task[] {
  return tasksFor(server, session).filter(({ status }) => status === 'open')
}

/** Soonest first. */
function deadlinesIn({ records }: Server, { tenant }: Session): Deadline[] {
  return records
    .list('deadlines', ({ tenantId }) => tenantId === tenant.id)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
}

/**
 * Lets null through, meaning nobody in particular, and otherwise returns the id only if the person
 * is currently a member of the firm.
 */
function colleagueId(server: Server, { tenant }: Session, userId: string | null): string | null {
  if (userId && !currentMembership(server, tenant.id, userId)) {
    throw invalid('assigneeId', 'Diese Person gehört nicht zu Deiner Firma.')
  }
  return userId
}

/**
 * Callers must have checked the assignee with colleagueId, as no check follows here. The fixed
 * fields stand after the spread request, so it cannot override them.
 */
function requestApproval(
  server: Server,
  { account, tenant }: Session,
  request: Pick<Task, 'title' | 'detail' | 'documentId' | 'assigneeId'>,
): Task {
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
  // No notification goes out when the task is for nobody in particular or for the person asking.
  // It follows the put, so the task exists by the time the colleague hears of it.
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
