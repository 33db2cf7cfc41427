import { isRecord, toCents, toEuros } from '@vandrel/shared'
import type { CaseDetail, CaseRecord } from '@vandrel/shared/wire/cases'
import { together, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { deadlines, describeDeadline, soonestFirst } from '../deadlines/deadlines'
import { describeSummary } from '../documents/describeDocument'
import { counts, directionOf, documents, documentsOf } from '../documents/documents'
import { readInput } from '../http/input'
import { addProjectFolders, packsOf } from '../packs/projectFolders'
import { describeTask, tasksFor } from '../tasks/tasks'
import { cases, type StoredCase } from './cases'

const CASE_KINDS = ['project', 'case', 'object', 'person', 'tax_year', 'other'] as const
const CASE_STATUSES = ['active', 'done', 'archived'] as const
const NAME = { label: 'Der Name', max: 200 }
const NUMBER = { label: 'Die Nummer', max: 60 }

const DEMO_PROJECTS: [name: string, daysAgo: number, status: CaseRecord['status']][] = [
  ['Küche Hofer', 48, 'active'],
  ['Praxis Lindner', 130, 'active'],
  ['Treppe Aydin', 420, 'done'],
]

export default {
  routes(api) {
    api.get('/cases', (c) => {
      const { session } = c.var
      const status = c.req.query('status') ?? 'all'
      const all = cases(session).list((one) => status === 'all' || one.status === status)
      return c.json(all.slice(0, Number(c.req.query('limit') ?? 1000)).map((one) => describe(session, one)))
    })

    api.post('/cases', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const packs = await packsOf(session)
      const record = together(session, () => {
        const added = cases(session).add({
          kind: input.oneOf('kind', CASE_KINDS, 'project'),
          name: input.text('name', NAME),
          number: input.optionalText('number', NUMBER),
          status: 'active',
          meta: null,
          createdAt: new Date().toISOString(),
        })
        for (const pack of packs) addProjectFolders(session, pack, added)
        return added
      })
      return c.json(describe(session, record), 201)
    })

    api.get('/cases/:id', (c) => {
      const { session } = c.var
      const record = cases(session).require(c.req.param('id'))
      const inside = documentsOf(session).filter((one) => one.caseId === record.id && counts(one))
      const invoicedCents = inside
        .filter((one) => one.docType === 'rechnung' && directionOf(session, one) === 'in')
        .reduce((sum, { amountGross }) => sum + toCents(amountGross ?? 0), 0)
      return c.json({
        ...describe(session, record),
        documents: inside.map((document) => describeSummary(session, document)),
        deadlines: deadlines(session)
          .where('caseId', record.id)
          .toSorted(soonestFirst)
          .map((one) => describeDeadline(session, one)),
        totals: { documents: inside.length, invoicedGross: toEuros(invoicedCents) },
        tasks: tasksFor(session)
          .filter(({ documentId }) => documents(session).get(documentId)?.caseId === record.id)
          .map((task) => describeTask(session, task)),
      } satisfies CaseDetail)
    })

    api.patch('/cases/:id', async (c) => {
      const input = await readInput(c)
      const changes: Partial<StoredCase> = {}
      if (input.has('status')) changes.status = input.oneOf('status', CASE_STATUSES)
      if (input.has('name')) changes.name = input.text('name', NAME)
      if (input.has('number')) changes.number = input.optionalText('number', NUMBER)
      if (input.has('meta')) changes.meta = isRecord(input.values.meta) ? input.values.meta : null
      return c.json(describe(c.var.session, cases(c.var.session).patch(c.req.param('id'), changes)))
    })
  },

  addDemo({ owner }) {
    for (const [at, [name, daysAgo, status]] of DEMO_PROJECTS.entries()) {
      const began = new Date(Date.now() - daysAgo * 24 * 3_600_000)
      const number = `${began.getFullYear()}-0${14 - at * 2}`
      cases(owner).add({ kind: 'project', name, number, status, meta: null, createdAt: began.toISOString() })
    }
  },
} satisfies Subject

function describe(session: Session, { createdAt, ...record }: StoredCase): CaseRecord {
  const inside = documents(session).where('caseId', record.id).filter(counts)
  return {
    ...record,
    documentCount: inside.length,
    openDeadlines: deadlines(session)
      .where('caseId', record.id)
      .filter(({ status }) => status === 'open').length,
    lastActivity: inside.reduce(
      (latest, one) => (one.createdAt > latest ? one.createdAt : latest),
      createdAt,
    ),
  }
}
