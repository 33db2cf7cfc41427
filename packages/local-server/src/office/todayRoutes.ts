/*
 * Gathers the start page in one answer: open tasks, open deadlines, recent documents and counts.
 * Documents and open tasks are loaded once per request, and both the lists and the numbers are
 * drawn from them.
 */
import { Hono } from 'hono'
import type { SignedIn } from '../accounts/session'
import { describeSummary } from '../documents/describeDocument'
import { documentsOf } from '../documents/findDocuments'
import type { Server } from '../server'
import { deadlinesIn, describeDeadline } from './deadlines'
import { describeTask, openTasks } from './tasks'

export function todayRoutes(server: Server) {
  const routes = new Hono<SignedIn>()
  routes.get('/', (c) => {
    const { session } = c.var
    const documents = documentsOf(server, session.tenant.id)
    const open = openTasks(server, session)
    // The last 24 hours, not the calendar day before. The comparison is between texts, so it
    // relies on createdAt having the same ISO form in UTC.
    const yesterday = new Date(Date.now() - 24 * 3_600_000).toISOString()
    const isNew = ({ createdAt }: { createdAt: string }) => createdAt > yesterday
    // The lists are cut to 50 tasks and 10 documents, but the stats count everything: with 70 open
    // tasks, needsYou lists 50 and its count says 70.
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
