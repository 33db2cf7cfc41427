/*
 * Binds the law firm's functions to their routes and starts its recurring work. The handlers read
 * and check the input, then leave the work to the modules for deadlines, conflicts, files and
 * settings, and mostly answer with a fresh description of what is stored. New files and new
 * parties go through a cleared conflict check, which wraps the writing itself. When the server
 * resumes, each firm's deadlines are marked first, and then the two reminders are set to run every
 * minute.
 */
import { DEADLINE_BOOK_FILTERS, todayIso, type LegalDeadlineAction } from '@vandrel/shared'
import type { LawCaseFile } from '@vandrel/shared/wire/law'
import { cases, ownCaseId, type StoredCase } from '../cases/cases'
import { addCase } from '../cases/newCase'
import { everyMinute } from '../core/everyMinute'
import { firmOf, type Session } from '../core/session'
import { refuseGuests, requireAdmin, type Subject } from '../core/subject'
import { tenants } from '../core/tenants'
import { deadlines } from '../deadlines/deadlines'
import { Input, readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { requirePack } from '../packs/packs'
import { packsOf } from '../packs/projectFolders'
import { stillHere } from '../people/colleagues'
import { logged } from '../protection/auditChain'
import {
  checkConflicts,
  conflictChecks,
  decideConflict,
  describeCheck,
  readParties,
  readParty,
  withClearedCheck,
} from './conflicts'
import { describeEntry, legalDeadlines, listDeadlines, markLegalDeadlines } from './deadlineBook'
import { enterDeadline, takeStep } from './deadlineSteps'
import { changeLawCase, lawCaseOf, newParty, retentionUntil } from './lawCases'
import { addLawOffice } from './lawOffice'
import { outgoingCheckOf, recordOutgoingCheck, remindOfOutgoingCheck } from './outgoingCheck'
import { readCalcRequest, readDay, readOptionalDay } from './readDeadline'
import { reckonDeadline } from './reckon'
import { remindOfLegalDeadlines } from './reminders'
import { describeLawSettings, reckoningRules, requireLawyer, saveLawSettings } from './settings'

const MOST_DETAILS = 60

/**
 * From the word in the path to the action. They differ only for `eintragen`, which carries out
 * `bestaetigen`. The keys also form the route's pattern, so a new entry opens a new path.
 */
const STEPS: Record<string, LegalDeadlineAction> = {
  eintragen: 'bestaetigen',
  pruefen: 'pruefen',
  erledigen: 'erledigen',
  verlaengern: 'verlaengern',
  streichen: 'streichen',
  wiederoeffnen: 'wiederoeffnen',
}

export default {
  routes(api) {
    // Stands before the routes it guards. `/audit` lies outside this prefix and isn't covered by
    // it.
    api.use('/kanzlei/*', requirePack('kanzlei'))

    api.get('/kanzlei/settings', (c) => c.json(describeLawSettings(c.var.session)))

    api.put('/kanzlei/settings', requireAdmin, async (c) => {
      const { session } = c.var
      const settings = readSettings(session, await readInput(c))
      logged(session, 'Kanzlei-Einstellungen geändert', () => saveLawSettings(session, settings))
      // Described anew, since a change to `lawyerIds` can also change the `isLawyer` of whoever
      // saved it.
      return c.json(describeLawSettings(session))
    })

    api.get('/kanzlei/fristen', (c) => {
      // An unknown or missing view shows the open deadlines instead of failing.
      const view = DEADLINE_BOOK_FILTERS.find((one) => one === c.req.query('view')) ?? 'offen'
      return c.json(listDeadlines(c.var.session, view, c.req.query('caseId')))
    })

    api.post('/kanzlei/fristen/berechnen', async (c) =>
      c.json(reckonDeadline(readCalcRequest(await readInput(c)), reckoningRules(c.var.session))),
    )

    api.post('/kanzlei/fristen', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const caseId = ownCaseId(session, input.text('caseId', { label: 'Die Akte' }))!
      // Read by the same function as for `berechnen`, so a deadline tried out there is understood
      // the same way when it is entered.
      const entry = {
        ...readCalcRequest(input),
        caseId,
        title: input.optionalText('title', { label: 'Der Titel', max: 200 }),
        dueDateOverride: readOptionalDay(input, 'dueDateOverride'),
        overrideReason: input.optionalText('overrideReason', { label: 'Der Grund', max: 1000 }),
      }
      return c.json(enterDeadline(session, entry), 201)
    })

    api.get('/kanzlei/fristen/:id', (c) => {
      // Looked up in the book first, so that an ordinary deadline, which has no legal record,
      // isn't described as a legal one.
      const { id } = legalDeadlines(c.var.session).require(c.req.param('id'))
      return c.json(describeEntry(c.var.session, deadlines(c.var.session).require(id)))
    })

    // The pattern lets only the keys of `STEPS` through, which is why the lookup below can do
    // without a check.
    api.post(`/kanzlei/fristen/:id/:step{${Object.keys(STEPS).join('|')}}`, async (c) => {
      const input = await readInput(c)
      return c.json(takeStep(c.var.session, c.req.param('id'), STEPS[c.req.param('step')]!, input))
    })

    api.get('/kanzlei/ausgangskontrolle', refuseGuests('Ausgangskontrolle'), (c) => {
      // The query is wrapped as an `Input`, so the day passes the same checks as one from a body.
      const day = readDay(new Input({ day: c.req.query('day') }), 'day')
      return c.json(outgoingCheckOf(c.var.session, day))
    })

    api.post('/kanzlei/ausgangskontrolle', async (c) =>
      c.json(recordOutgoingCheck(c.var.session, await readInput(c))),
    )

    api.post('/kanzlei/kollision', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // The file may be left out here, as it doesn't exist yet when the check is made for a new
      // one.
      const caseId = ownCaseId(session, input.optionalText('caseId'))
      return c.json(describeCheck(session, checkConflicts(session, readParties(input, 'names'), caseId)), 201)
    })

    api.get('/kanzlei/kollision/:id', (c) =>
      c.json(describeCheck(c.var.session, conflictChecks(c.var.session).require(c.req.param('id')))),
    )

    api.post('/kanzlei/kollision/:id/entscheiden', async (c) =>
      c.json(decideConflict(c.var.session, c.req.param('id'), await readInput(c))),
    )

    api.post('/kanzlei/akten', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // Awaited up here because the callback that creates the file runs without any waiting.
      const packs = await packsOf(session)
      const name = input.text('name', { label: 'Die Bezeichnung der Akte', max: 200 })
      const details = readDetails(input)
      // Taken from the details, yet required, unlike the other details. `readDetails` doesn't
      // leave it out, so it is kept there as well as in the file's own number.
      const number = input
        .part('details')
        .text('aktenzeichen_intern', { label: 'Das interne Aktenzeichen', max: 100 })
      const names = readParties(input, 'parties')
      // One party with the role `mandant` is enough; others may be added later.
      if (!names.some(({ role }) => role === 'mandant')) throw invalid('parties', 'Der Mandant fehlt.')
      const id = input.text('conflictCheckId', { label: 'Die Kollisionsprüfung' })
      // `caseId` is null because the file is only created inside. The names handed over are the
      // same ones that are stored as parties, so the check and the file speak of the same people.
      const project = withClearedCheck(session, { id, names, caseId: null }, () =>
        logged(session, `Akte „${name}“ angelegt`, () => {
          const added = addCase(session, packs, { kind: 'case', name, number, details })
          // Needs the file that was just added, hence the order. The check's id is kept with it,
          // so the file can show its check later.
          changeLawCase(session, added, { parties: names.map(newParty), conflictCheckId: id })
          return added
        }),
      )
      return c.json({ caseId: project.id }, 201)
    })

    api.get('/kanzlei/akten/:caseId', (c) =>
      c.json(describeLawCase(c.var.session, cases(c.var.session).require(c.req.param('caseId')))),
    )

    api.post('/kanzlei/akten/:caseId/beteiligte', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const project = cases(session).require(c.req.param('caseId'))
      const party = readParty(input.values.party)
      const id = input.text('conflictCheckId', { label: 'Die Kollisionsprüfung' })
      withClearedCheck(session, { id, names: [party], caseId: project.id }, () => {
        // The whole list is written back, so the parties already there have to be carried along.
        // The id of the new check takes the place of the earlier one in the file.
        const parties = [...lawCaseOf(session, project).parties, newParty(party)]
        changeLawCase(session, project, { parties, conflictCheckId: id })
      })
      return c.json(describeLawCase(session, project))
    })

    api.post('/kanzlei/akten/:caseId/mandatsende', async (c) => {
      const { session } = c.var
      const mandateEndedOn = readDay(await readInput(c), 'endedOn')
      const project = cases(session).require(c.req.param('caseId'))
      // Asked only after the day and the file were read, so a wrong date is reported before a
      // missing right.
      requireLawyer(session)
      // Today is allowed, as it is for confirming a day.
      if (mandateEndedOn > todayIso()) throw invalid('endedOn', 'Dieser Tag ist noch nicht gewesen.')
      // The end is recorded once; a second request gets a 409 and leaves the first day as it was.
      if (lawCaseOf(session, project).mandateEndedOn)
        throw new Refusal(409, 'mandate_ended', 'Das Ende dieses Mandats ist schon vermerkt. Lade neu.')
      logged(session, `Mandat „${project.name}“ beendet`, () =>
        changeLawCase(session, project, { mandateEndedOn }),
      )
      return c.json(describeLawCase(session, project))
    })

    /** What was done to a deadline; of nothing else this server keeps a history by itself. */
    api.get('/audit', (c) => {
      const { entity, entityId } = c.req.query()
      // Any other entity gets an empty list, not an error, and so does a deadline that isn't
      // found.
      const deadline = entity === 'deadline' ? legalDeadlines(c.var.session).get(entityId) : undefined
      // `toReversed` makes a copy; the stored history keeps its order.
      return c.json(deadline?.history.toReversed() ?? [])
    })
  },

  demoAfter: ['cases', 'company'],
  addDemoTo: { lawOffice: addLawOffice },
  resume(server) {
    for (const { id } of tenants(server).list()) markLegalDeadlines(firmOf(server, id))
    // Both jobs may run this often because they mark what they have reminded of and skip it for
    // the rest of the day.
    everyMinute(server, remindOfOutgoingCheck)
    everyMinute(server, remindOfLegalDeadlines)
  },
} satisfies Subject

function readSettings(session: Session, input: Input) {
  const vorfristDays = Number(input.values.vorfristDays)
  const outgoingCheckTime = input.text('outgoingCheckTime')
  // `Number` turns an empty text into 0 and a missing value into NaN; the first fails the lower
  // bound, the second the test for an integer. "7" passes as 7.
  if (!Number.isInteger(vorfristDays) || vorfristDays < 1 || vorfristDays > 30)
    throw invalid('vorfristDays', 'Die Vorfrist liegt 1 bis 30 Tage vor dem Fristende.')
  // Two digits are needed on both sides: "09:05" passes, "9:05" and "24:00" don't.
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(outgoingCheckTime))
    throw invalid('outgoingCheckTime', 'Die Uhrzeit ist ungültig.')
  // People who are no longer there are dropped silently, so an outdated list doesn't block the
  // saving.
  const lawyerIds = input.texts('lawyerIds').filter((id) => stillHere(session, id))
  return { fourEyes: input.flag('fourEyes'), vorfristDays, outgoingCheckTime, lawyerIds }
}

function readDetails(input: Input): Record<string, string> {
  const given = input.part('details')
  // Cut off before empty texts are removed, so blank fields count toward the 60: of 61 keys the
  // last is ignored even if others are empty.
  const details = Object.keys(given.values)
    .slice(0, MOST_DETAILS)
    .map((key) => [key, given.optionalText(key)])
  return Object.fromEntries(details.filter(([, text]) => text))
}

function describeLawCase(session: Session, project: StoredCase): LawCaseFile {
  const { parties, conflictCheckId, mandateEndedOn } = lawCaseOf(session, project)
  // For guests the check isn't even looked up. They get null, the same answer as for a file whose
  // check isn't found, but still see the parties.
  const check = session.role === 'guest' ? undefined : conflictChecks(session).get(conflictCheckId)
  return {
    parties,
    conflictCheck: check ? describeCheck(session, check) : null,
    mandateEndedOn,
    retentionUntil: retentionUntil(mandateEndedOn),
  }
}
