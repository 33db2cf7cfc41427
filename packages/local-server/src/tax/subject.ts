/*
 * Serves the routes for tax clients, their filing deadlines and the DATEV numbers and preview.
 * Handlers read and check their input here, then leave the work to the modules beside this one.
 * What the server can't do is answered with a refusal that gives the reason. The deadlines are
 * worked out anew on each request and stand in a client's file only once they have been adopted.
 */
import type { TaxDocumentRef } from '@vandrel/shared/wire/taxClients'
import { stateOf } from '../absences/rules'
import type { Session } from '../core/session'
import { together } from '../core/session'
import { requireAdmin, type Call, type Subject } from '../core/subject'
import { deadlines } from '../deadlines/deadlines'
import { counts, documentsOf } from '../documents/documents'
import { Input, readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { packsOf } from '../packs/projectFolders'
import { addLink } from '../shareLinks/shareLinks'
import { questionnaireLink } from './questionnaire'
import { addClient, changeClient, readClient, receiptFolder, taxClients } from './clients'
import { datevSettings, previewMonth, saveDatevNumbers } from './datev'
import { addDemoTax } from './demoTax'
import { filingDeadlines } from './filingDeadlines'

const NO_DATEV = 'Das Dateiformat von DATEV schreibt dieser Server nicht.'
const NO_COMPARISON = 'Bescheide vergleicht dieser Server nicht: Dafür braucht er eine KI.'

/**
 * Returns a handler, so that a route can name its reason when it is registered; the refusal is
 * thrown only when a request comes in.
 */
const refuse = (reason: string) => () => {
  throw notHere(reason)
}

export default {
  routes(api) {
    api.get('/stb/mandanten', (c) => c.json({ items: taxClients(c.var.session).list() }))

    api.post('/stb/mandanten', requireAdmin, async (c) => {
      const { session } = c.var
      const details = readClient(await readInput(c))
      return c.json(addClient(session, await packsOf(session), details), 201)
    })

    api.put('/stb/mandanten/:id', requireAdmin, async (c) =>
      c.json(changeClient(c.var.session, c.req.param('id'), readClient(await readInput(c)))),
    )

    api.post('/stb/mandanten/:id/upload-link', requireAdmin, async (c) => {
      const { session } = c.var
      // The client is looked up before the days are checked and before any link exists.
      const client = taxClients(session).require(c.req.param('id'))
      // Only a missing value becomes 30. A null or a text such as "30" fails the integer check
      // below and is refused.
      const { days = 30 } = (await readInput(c)).values
      if (!Number.isInteger(days) || Number(days) < 1 || Number(days) > 90)
        throw invalid('days', 'Ein Link gilt 1 bis 90 Tage.')
      // The link opens the client's receipt folder for uploads, which is how papers sent through
      // it reach that client. The client's name serves as the label of the recipient.
      const { token } = addLink(
        session,
        {
          resourceType: 'folder',
          resourceId: receiptFolder(session, client).id,
          mode: 'upload',
          recipientLabel: client.name,
          passwordHash: null,
          watermark: false,
        },
        Number(days),
      )
      return c.json({ path: `/s/${token}` })
    })

    api.post('/stb/mandanten/:id/fragebogen', requireAdmin, async (c) => {
      const { session } = c.var
      const client = taxClients(session).require(c.req.param('id'))
      const questions = (await readInput(c)).optionalText('fragen', { label: 'Die Fragen', max: 2000 })
      // Refused before questionnaireLink runs, so no form and no link is created for questions
      // that would be ignored.
      if (questions) throw notHere('Eigene Fragen ordnet eine KI. Auf diesem Rechner ist keine eingerichtet.')
      return c.json(questionnaireLink(session, client))
    })

    api.get('/stb/mandanten/:id/datev', requireAdmin, (c) => {
      // Looked up only for its check: an unknown client is reported as such, and not as a missing
      // DATEV format.
      taxClients(c.var.session).require(c.req.param('id'))
      throw notHere(NO_DATEV)
    })

    api.get('/stb/fristen', (c) =>
      c.json({ items: deadlinesIn(c.var.session, readPeriod(new Input(c.req.query()))) }),
    )

    api.post('/stb/fristen/uebernehmen', requireAdmin, async (c) =>
      c.json(adoptDeadlines(c.var.session, readPeriod(await readInput(c)))),
    )

    api.get('/stb/bescheide', (c) => {
      // The type 'formular' is also the one that the questionnaire names in its fileTo.
      const ofType = (...types: string[]): TaxDocumentRef[] =>
        documentsOf(c.var.session)
          .filter((document) => types.includes(document.docType) && counts(document))
          .map(({ id, title, createdAt }) => ({ id, title, createdAt }))
      return c.json({ bescheide: ofType('bescheid'), erklaerungen: ofType('formular') })
    })
    api.post('/stb/bescheide/abgleich', refuse(NO_COMPARISON))

    api.get('/datev/settings', requireAdmin, (c) => c.json(datevSettings(c.var.session)))

    api.put('/datev/settings', requireAdmin, async (c) => {
      const input = await readInput(c)
      // All values are read before saveDatevNumbers is called, so one bad number means that
      // nothing is saved. Numbers left out become null, except the start of the fiscal year, which
      // falls back to January.
      saveDatevNumbers(c.var.session, {
        advisorNumber: readNumber(input, 'advisorNumber', 1001, 9_999_999),
        clientNumber: readNumber(input, 'clientNumber', 1, 99_999),
        chart: input.oneOf('chart', ['SKR03', 'SKR04']),
        fiscalYearStart: readNumber(input, 'fiscalYearStart', 1, 12) ?? 1,
        advisorEmail: input.optionalText('advisorEmail', { label: 'Die E-Mail', max: 200 }),
      })
      return c.json(datevSettings(c.var.session))
    })

    api.get('/datev/preview', requireAdmin, (c) => c.json(previewMonth(c.var.session, readMonth(c))))
    // The list stays empty because creating an export is refused below.
    api.get('/datev/exports', requireAdmin, (c) => c.json({ items: [] }))
    api.post('/datev/exports', requireAdmin, refuse(NO_DATEV))
    api.get('/datev/exports/:id/:format', requireAdmin, refuse(NO_DATEV))
    api.get('/privat/steuerordner', requireAdmin, refuse('Den Steuerordner packt dieser Server nicht.'))
  },

  addDemoTo: { foundation: addDemoTax },
  demoAfter: ['folders', 'cases'],
} satisfies Subject

type Period = Record<'from' | 'to', string>

function readPeriod(input: Input): Period {
  const [from, to] = [input.date('from'), input.date('to')]
  // One day is a valid period, since from may equal to. ISO days compare correctly as text. The
  // refusal names 'from', whichever of the two is at fault.
  if (!from || !to || from > to) throw invalid('from', 'Der Zeitraum ist ungültig.')
  return { from, to }
}

function readMonth(c: Call): string {
  const month = c.req.query('month') ?? ''
  // A missing month has become an empty text and fails here too, as do '2026-13' and '2026-3'.
  if (!/^\d{4}-(0[1-9]|1[0-2])$/.test(month)) throw invalid('month', 'Der Monat ist ungültig.')
  return month
}

/**
 * Gives null when the value is missing or null. Anything else must be a whole number within both
 * bounds, which count as valid; a number sent as text is refused.
 */
function readNumber(input: Input, name: string, least: number, most: number): number | null {
  const value = input.values[name] ?? null
  const isValid = typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most
  if (value !== null && !isValid) throw invalid(name, 'Die Nummer ist ungültig.')
  return value
}

/**
 * Each client's deadlines arrive sorted, but only among themselves, so the joined list is sorted
 * again. The client's id and name are added because the list mixes all clients.
 */
const deadlinesIn = (session: Session, { from, to }: Period) =>
  taxClients(session)
    .list()
    .flatMap((client) =>
      filingDeadlines(client, from, to, stateOf(session)).map((due) => ({
        ...due,
        mandantId: client.id,
        mandantName: client.name,
      })),
    )
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))

/**
 * One that stands in the client's file already, done or not, isn't added again. It moves when another rule holds for
 * the client by now, unless somebody has written it down themselves.
 */
function adoptDeadlines(session: Session, period: Period) {
  return together(session, () => {
    const counted = { created: 0, skipped: 0 }
    for (const { mandantId, label, dueDate, rule, law } of deadlinesIn(session, period)) {
      const { caseId } = taxClients(session).require(mandantId)
      // The note doubles as a record of the rule by which the day was set; the check below
      // compares it with the rule of today.
      const note = `${rule} (${law})`
      // The label includes the period, as in 'Umsatzsteuer-Voranmeldung 11/2026', so within one
      // case it tells the returns apart.
      const present = deadlines(session)
        .where('caseId', caseId)
        .find((one) => one.title === label)
      // A note with '(§ ' in it is taken for one written here; any other note, or none, marks an
      // entry made by hand. If the client loses the extension, '10. des übernächsten Monats …' no
      // longer equals '10. des Folgemonats (§ 18 Abs. 1 UStG)', and the entry moves.
      const isSettled =
        present && (present.status === 'done' || present.note === note || !present.note?.includes('(§ '))
      // A deadline that is moved counts as created, not as skipped.
      counted[isSettled ? 'skipped' : 'created']++
      if (isSettled) continue
      // Only the day and the note change, so the owner and the status of the entry stay as they
      // are.
      if (present) deadlines(session).patch(present.id, { dueDate, note })
      else
        deadlines(session).add({
          caseId,
          dueDate,
          title: label,
          kind: 'custom',
          amount: null,
          documentId: null,
          ownerId: null,
          status: 'open',
          note,
        })
    }
    return counted
  })
}
