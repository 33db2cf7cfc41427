/*
 * Serves the projects over HTTP: listing, adding, reading and changing them, and the caller's
 * conversations about one. It also adds the demo projects. An id from a path goes through
 * `findCase`, which reads with the session, so a project hidden from the person is refused like
 * one that doesn't exist. A change runs inside `together`, whose callback doesn't wait, so request
 * bodies and packs are awaited before it.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { CaseConversation } from '@vandrel/shared/wire/cases'
import { followContract } from '../construction/notices'
import { conversations } from '../conversations/conversations'
import { together } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { checkEnteredParties } from '../law/conflicts'
import { isLawFile } from '../law/lawCases'
import { packsOf } from '../packs/projectFolders'
import { textFields } from '../uploads/uploadForm'
import { cases, type StoredCase } from './cases'
import { describeCase, describeCaseDetail } from './describeCase'
import { addCase } from './newCase'

const CASE_KINDS = ['project', 'case', 'object', 'person', 'tax_year', 'other'] as const
const CASE_STATUSES = ['active', 'done', 'archived'] as const
const NAME = { label: 'Der Name', max: 200 }
const NUMBER = { label: 'Die Nummer', max: 60 }
const DETAIL_MAX = 500
const MOST_DETAILS = 60

interface DemoProject extends Pick<StoredCase, 'name' | 'status'> {
  daysAgo: number
  details: StoredCase['details']
}

const dayFromNow = (days: number) => addDays(todayIso(), days)

/**
 * A function, so the dates are reckoned when the demo is added and not when the module loads. The
 * end of "Küche Hofer" is thus nine days ahead on whatever day that happens.
 */
const demoProjects = (): DemoProject[] => [
  {
    name: 'Küche Hofer',
    daysAgo: 48,
    status: 'active',
    details: {
      bauherr: 'Anna Hofer',
      baustelle: 'Rebenweg 18, Lauffen am Neckar',
      ende: dayFromNow(9),
      vertragsart: 'BGB',
    },
  },
  {
    name: 'Praxis Lindner',
    daysAgo: 130,
    status: 'active',
    details: {
      bauherr: 'Dr. Eva Lindner',
      baustelle: 'Marktstraße 3, Heilbronn',
      beginn: dayFromNow(-18),
      ende: dayFromNow(35),
      bauleiter: 'Tobias Renz',
      vertragsart: 'VOB/B',
    },
  },
  { name: 'Treppe Aydin', daysAgo: 420, status: 'done', details: {} },
]

const findCase = (c: Call) => cases(c.var.session).require(c.req.param('id'))

/**
 * Gives the complete new set of details. The route stores it in place of the old one, so a key
 * that the request leaves out is gone afterwards.
 */
function readDetails(input: Input) {
  const texts = Object.entries(textFields(input.part('meta').values.details))
  // The length is taken before trimming: 500 characters pass and 501 don't, even if some of them
  // are spaces around the text.
  if (texts.length > MOST_DETAILS || texts.some(([, text]) => text.length > DETAIL_MAX))
    throw invalid('meta', 'Eine der Angaben ist zu lang.')
  // Blank texts are dropped, so sending one clears its field. `detailFieldsOf` then shows null for
  // it.
  return Object.fromEntries(texts.map(([key, text]) => [key, text.trim()]).filter(([, text]) => text))
}

export default {
  routes(api) {
    api.get('/cases', (c) => {
      const { session } = c.var
      const status = c.req.query('status') ?? 'all'
      // A status that no project has gives an empty list, not an error.
      const all = cases(session).list((one) => status === 'all' || one.status === status)
      // The limit is applied before `describeCase`, which reads documents and deadlines for each
      // project it is given.
      return c.json(
        all.slice(0, Number(c.req.query('limit') ?? 1000)).map((one) => describeCase(session, one)),
      )
    })

    api.post('/cases', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const kind = input.oneOf('kind', CASE_KINDS, 'project')
      // Comes before anything is stored: a law file is refused here with 409, because the check
      // for conflicts has to run first and this route doesn't run it.
      if (isLawFile(session, { kind })) {
        const message = 'Eine Akte legst Du im Fristenbuch an: Vorher läuft die Kollisionsprüfung.'
        throw new Refusal(409, 'conflict_check_needed', message)
      }
      const record = addCase(session, await packsOf(session), {
        kind,
        name: input.text('name', NAME),
        number: input.optionalText('number', NUMBER),
      })
      return c.json(describeCase(session, record), 201)
    })

    api.get('/cases/:id', async (c) => {
      const packs = await packsOf(c.var.session)
      return c.json(describeCaseDetail(c.var.session, packs, findCase(c)))
    })

    api.patch('/cases/:id', async (c) => {
      const input = await readInput(c)
      // Holds only the fields that were sent, so the patch leaves the others as they are. An empty
      // `changes` is possible and alters nothing.
      const changes: Partial<StoredCase> = {}
      if (input.has('status')) changes.status = input.oneOf('status', CASE_STATUSES)
      if (input.has('name')) changes.name = input.text('name', NAME)
      if (input.has('number')) changes.number = input.optionalText('number', NUMBER)
      if (input.part('meta').has('details')) changes.details = readDetails(input)
      const { session } = c.var
      const project = findCase(c)
      const { id, details: before } = project
      const changed = together(session, () => {
        // The check gets the project as it would look after the change, and runs before the patch:
        // if it throws, nothing has been written.
        checkEnteredParties(session, project, { ...project, ...changes })
        const record = cases(session).patch(id, changes)
        // `before` was read ahead of the patch, so this compares old with new. Going from "BGB" to
        // "VOB/B" counts as a change, and so does removing the value, while a new name alone
        // doesn't call `followContract`.
        if (record.details?.vertragsart !== before?.vertragsart) followContract(session, id)
        return record
      })
      return c.json(describeCase(session, changed))
    })

    /** The caller's own: a conversation is nobody else's business. */
    api.get('/cases/:id/conversations', (c) => {
      const own = conversations(c.var.session).where('caseId', findCase(c).id)
      // `toSorted` leaves the list from the table untouched; comparing `b` with `a` puts the
      // latest change first.
      const newestFirst = own.toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))
      return c.json(
        newestFirst.map(({ id, title, updatedAt }): CaseConversation => ({
          id,
          title: title ?? 'Gespräch',
          updatedAt,
        })),
      )
    })
  },

  addDemo({ owner }) {
    // `daysAgo` is split off here, so it isn't stored; it only sets `createdAt`. The projects go
    // straight into the table, without `addCase` and its `setUpProject`.
    for (const [at, { daysAgo, ...project }] of demoProjects().entries()) {
      const createdAt = new Date(Date.now() - daysAgo * 24 * 3_600_000).toISOString()
      // The year is that of `createdAt`, and the three positions 0, 1 and 2 end in 014, 012 and
      // 010. The later a project stands in the list, the older it is, so lower numbers go with
      // older projects.
      const number = `${createdAt.slice(0, 4)}-0${14 - at * 2}`
      cases(owner).add({ kind: 'project', number, createdAt, ...project })
    }
  },
} satisfies Subject
