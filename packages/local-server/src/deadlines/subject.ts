/*
 * Answers the deadline routes and starts the work that recurs for them. Handlers act through the
 * caller's session, read or change rows in the `deadlines` store and answer with
 * `describeDeadline`, so listing, adding, closing and handing over give clients the same shape.
 * Closing or reopening also carries over to the debt and to whatever else follows the deadline,
 * while a handover first tells the people concerned and then writes the new owner. A job run every
 * minute ends passed days and sends reminders.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { caseNamed, ownCaseId } from '../cases/cases'
import { followDeadline } from '../construction/defects'
import { followCheck } from '../construction/devices'
import { everyMinute } from '../core/everyMinute'
import { sessionIn, together, type Session } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { documents } from '../documents/documents'
import { savePaid } from '../filing/paidMark'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { followItemCheck } from '../inventory/itemDeadlines'
import { isStruck, legalDeadlines } from '../law/deadlineBook'
import { colleagueId } from '../people/colleagues'
import {
  deadlines,
  describeDeadline,
  endPassedDays,
  settleDebt,
  soonestFirst,
  type StoredDeadline,
} from './deadlines'
import { addOwnDeadline, remindOfDeadlines, tellOfDeadline } from './reminders'

const KINDS = [
  'payment',
  'skonto',
  'objection',
  'cancellation',
  'reminder',
  'appointment',
  'retention',
  'custom',
] as const

export default {
  routes(api) {
    api.get('/deadlines', (c) => {
      const { session } = c.var
      const status = c.req.query('status') ?? 'open'
      // `all` lifts the status condition but still leaves out struck deadlines. An unknown status
      // is no error here: it matches no row and gives an empty list.
      const all = deadlines(session)
        .sorted(soonestFirst)
        .filter((one) => (status === 'all' || one.status === status) && !isStruck(session, one))
      return c.json(all.map((deadline) => describeDeadline(session, deadline)))
    })

    api.post('/deadlines', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const dueDate = input.date('dueDate')
      if (!dueDate) throw invalid('dueDate', 'Das Datum fehlt.')
      const deadline = addOwnDeadline(session, {
        caseId: ownCaseId(session, input.optionalText('caseId')),
        title: input.text('title', { label: 'Der Titel', max: 200 }),
        kind: input.oneOf('kind', KINDS, 'custom'),
        dueDate,
        note: input.optionalText('note', { label: 'Die Notiz', max: 2000 }),
      })
      return c.json(describeDeadline(session, deadline), 201)
    })

    api.patch('/deadlines/:id', async (c) => {
      const status = (await readInput(c)).oneOf('status', ['open', 'done'])
      // The legal book is asked before anything is written, so a deadline kept there is refused
      // with 409 and its status stays as it was.
      if (legalDeadlines(c.var.session).get(c.req.param('id'))) {
        const message = 'Diese Frist steht im Fristenbuch. Dort geht sie mit Vermerk und Nachweis.'
        throw new Refusal(409, 'legal_deadline', message)
      }
      const { session } = c.var
      return together(session, () => {
        const deadline = deadlines(session).patch(c.req.param('id'), { status })
        const { id, kind, documentId } = deadline
        const document = kind === 'payment' && documents(session).get(documentId)
        const isDone = status === 'done'
        // `savePaid` runs first, as an argument, and its result is what `settleDebt` works on.
        // Reopening takes the same path with `false`, so the paid mark and the debt move together.
        if (document) settleDebt(session, savePaid(session, document, isDone), isDone)
        followDeadline(session, deadline)
        followCheck(session, deadline)
        followItemCheck(session, deadline)
        // Read again by id, because the steps above may have changed the row since `patch`
        // returned it.
        return c.json(describeDeadline(session, deadlines(session).require(id)))
      })
    })

    api.put('/deadlines/:id/owner', async (c) => {
      const { session } = c.var
      const ownerId = colleagueId(session, (await readInput(c)).optionalText('ownerId'), 'ownerId')
      const before = deadlines(session).require(c.req.param('id'))
      const deadline = { ...before, ownerId }
      const owner = ownerId && sessionIn(session, ownerId)
      // Visibility is tested from the new owner's session and on the row as it would be after the
      // handover, before anything is stored.
      if (owner && !deadlines(owner).isVisible(deadline)) {
        const what = deadline.documentId ? 'Dokument' : 'Projekt'
        throw invalid('ownerId', `${owner.account.name} sieht dieses ${what} nicht. Gib es erst frei.`)
      }
      if (ownerId !== before.ownerId) {
        // The new owner is found in `deadline`, the former one in `before`, so both objects are
        // needed. If A moves a deadline from B to C, C and B are told; if it was A's own, C alone
        // is.
        tellOwner(session, deadline, 'gibt Dir eine Frist')
        tellOwner(session, before, 'hat Dir eine Frist abgenommen')
      }
      return change(c, { ownerId })
    })
  },

  resume: (server) =>
    everyMinute(server, (firm) => {
      endPassedDays(firm)
      remindOfDeadlines(firm)
    }),

  demoAfter: ['cases'],
  // The `!` below relies on the case being there already, which is why `demoAfter` names `cases`.
  addDemo({ owner }) {
    deadlines(owner).add({
      documentId: null,
      caseId: caseNamed(owner, 'Praxis Lindner')!.id,
      ownerId: owner.account.id,
      title: 'Abnahme Praxis Lindner',
      kind: 'appointment',
      dueDate: addDays(todayIso(), 5),
      status: 'open',
      amount: null,
      note: null,
    })
  },
} satisfies Subject

/**
 * Stays silent when there is no owner, when the owner is the person acting, or when the owner has
 * no session in this firm or cannot see the deadline.
 */
function tellOwner(session: Session, deadline: StoredDeadline, what: string) {
  const { id, name } = session.account
  const person = deadline.ownerId && deadline.ownerId !== id && sessionIn(session, deadline.ownerId)
  if (person && deadlines(person).isVisible(deadline))
    tellOfDeadline(session, deadline, `${name} ${what}`, [{ person }])
}

function change(c: Call, changes: Partial<StoredDeadline>) {
  const { session } = c.var
  return c.json(describeDeadline(session, deadlines(session).patch(c.req.param('id') ?? '', changes)))
}
