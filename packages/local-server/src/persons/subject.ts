/*
 * Wires up the routes for records of persons: search, single records, entries, pictures, lists,
 * import and downloads. A request under /akten passes the guards first; then its handler reads the
 * input, fetches what it needs through the session and leaves most of the work to the modules
 * beside it. Registration order counts, since Hono lets the first matching handler answer: fixed
 * paths such as /akten/suche must stand before /akten/:id. The parents' routes are handed over
 * apart, as openRoutes.
 */
import { isRecord, normalizeSearchText, SCHOOL_INTAKE_CHECKLIST, type RecordKind } from '@vandrel/shared'
import type { Guardian, NewPersonRecord, PersonRecordList } from '@vandrel/shared/wire/persons'
import type { MiddlewareHandler } from 'hono'
import { refuseGuests, requireAdmin, type Call, type SignedIn, type Subject } from '../core/subject'
import { Input, readInput } from '../http/input'
import { invalid, notFound, notHere } from '../http/refusal'
import { addDemoPersons } from './demoPersons'
import { addDemoRounds } from './demoRounds'
import { describeRecord, summarize } from './describeRecord'
import { absenceList, evidenceZip, historyText, portfolioPdf } from './downloads'
import { importPersons } from './importPersons'
import { addPerson } from './newPerson'
import { parentRoutes } from './parentPage'
import {
  dunningDraft,
  evidenceChecklist,
  expiringEntries,
  familyBalances,
  recordsToDelete,
} from './reckonLists'
import { byName, persons, recordKindsOf } from './records'
import { removePerson } from './removePerson'
import { roundRoutes } from './roundRoutes'
import { schoolYearRoutes } from './schoolYear'
import { addEntry, addPhoto, changeState, readEntry } from './writeEntries'

const MOST_GUARDIANS = 6

/**
 * recordKindsOf is empty when none of the firm's packs keeps a kind that this person may see, and
 * then the paths under /akten answer as not found.
 */
const requireRecords: MiddlewareHandler<SignedIn> = async (c, next) => {
  if (recordKindsOf(c.var.session).length === 0)
    throw notFound('Akten gibt es mit den Paketen Praxis, Pflege oder Schule & Kita.')
  await next()
}

export default {
  routes(api) {
    // The pattern also covers /akten itself, and it stands before roundRoutes so that the rounds
    // pass these guards, too.
    api.use('/akten/*', requireRecords, refuseGuests('Akten'))
    roundRoutes(api)
    schoolYearRoutes(api)

    api.get('/akten', (c) => {
      const { session } = c.var
      const { kind, q = '' } = c.req.query()
      const words = normalizeSearchText(q).split(' ') // also "Hartung, Mila", as lists have it
      const found = persons(session)
        .sorted(byName)
        .filter((person) => !kind || person.kind === kind)
        .filter(({ name, pseudonym }) => {
          // Name and pseudonym are searched as one text, and a word may stand anywhere in it, even
          // inside a longer one.
          const text = normalizeSearchText(`${name} ${pseudonym}`)
          return words.every((word) => text.includes(word))
        })
      return c.json({
        items: found.map((person) => summarize(session, person)),
        kinds: recordKindsOf(session),
      } satisfies PersonRecordList)
    })

    api.post('/akten', async (c) => {
      const { session } = c.var
      const { id, pseudonym } = addPerson(session, readPerson(await readInput(c), recordKindsOf(session)))
      return c.json({ id, pseudonym }, 201)
    })

    api.get('/akten/suche', (c) => {
      const { name = '', geb } = c.req.query()
      const wanted = normalizeSearchText(name)
      // Here the whole name has to match after normalizing, unlike in the search by words. A birth
      // date narrows it only when given, and of several matches the first is taken.
      const found = persons(c.var.session).find(
        (person) => normalizeSearchText(person.name) === wanted && (!geb || person.birthDate === geb),
      )
      return c.json({ item: found ? summarize(c.var.session, found) : null })
    })

    api.get('/akten/ablauf', (c) => {
      // Without tage it is 60 days. Negative whole numbers down to -3660 pass, while 1.5 and text
      // that is no number are refused.
      const days = Number(c.req.query('tage') ?? 60)
      if (!Number.isInteger(days) || Math.abs(days) > 3660)
        throw invalid('tage', 'Der Zeitraum ist ungültig.')
      return c.json({ items: expiringEntries(c.var.session, days) })
    })

    api.get('/akten/loeschfristen', requireAdmin, (c) => c.json({ items: recordsToDelete(c.var.session) }))

    api.get('/akten/familien', (c) => c.json({ items: familyBalances(c.var.session) }))

    api.post('/akten/familien/mahnung', async (c) => {
      const family = (await readInput(c)).text('family', { label: 'Die Familie' })
      return c.json({ draft: dunningDraft(c.var.session, family) })
    })

    api.post('/akten/import', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const format = input.oneOf('format', ['csv', 'gdt', 'fhir'])
      const kind = input.oneOf('kind', recordKindsOf(session))
      const content = input.text('content', { label: 'Die Liste', max: 5_000_000 })
      // All three formats pass the check of the field, so gdt and fhir get this answer instead of
      // one about a wrong value.
      if (format !== 'csv') throw notHere('GDT und FHIR liest dieser Server nicht. Nimm eine CSV-Liste.')
      return c.json(importPersons(session, kind, content, input.flag('confirm')))
    })

    api.get('/akten/nachweisordner', (c) => c.json(evidenceChecklist(c.var.session)))

    api.post('/akten/buendel', async (c) => {
      const title = (await readInput(c)).text('title', { label: 'Der Titel', max: 200 })
      return sendFile(c, 'application/zip', await evidenceZip(c.var.session, title))
    })

    api.get('/akten/statistik.csv', (c) => {
      const input = new Input(c.req.query())
      const [from, to] = [input.date('von'), input.date('bis')]
      if (!from || !to || from > to) throw invalid('von', 'Wähl einen Zeitraum.')
      return sendFile(c, 'text/csv; charset=utf-8', absenceList(c.var.session, from, to))
    })

    api.patch('/akten/eintraege/:entryId', async (c) => {
      changeState(c.var.session, c.req.param('entryId'), await readInput(c))
      return c.body(null, 204)
    })

    api.get('/akten/:id', (c) => c.json(describeRecord(c.var.session, recordOf(c))))

    api.patch('/akten/:id', async (c) => {
      const input = await readInput(c)
      const given = input.part('checklist')
      const { id, checklist: former } = recordOf(c)
      // Goes through the fixed list of keys, so others that were sent fall away. A sent key is
      // ticked only if its value is exactly true, and one not sent keeps its state: with a and b
      // ticked, sending a as false leaves b ticked.
      const checklist = Object.fromEntries(
        SCHOOL_INTAKE_CHECKLIST.map(({ key }) => [
          key,
          given.has(key) ? given.values[key] === true : former[key] === true,
        ]),
      )
      // Without guardians this is false, and spreading false adds nothing to the patch. A sent
      // list replaces the stored one as a whole, and an empty one clears it.
      const guardians = input.has('guardians') && { guardians: readGuardians(input.values.guardians) }
      persons(c.var.session).patch(id, { checklist, ...guardians })
      return c.body(null, 204)
    })

    api.post('/akten/:id/eintraege', async (c) => {
      const { session } = c.var
      const { id } = addEntry(session, recordOf(c), readEntry(session, await readInput(c)))
      return c.json({ id }, 201)
    })

    api.post('/akten/:id/foto', async (c) => {
      const { id } = addPhoto(c.var.session, recordOf(c), await readInput(c))
      return c.json({ id }, 201)
    })

    api.post('/akten/:id/loeschen', requireAdmin, async (c) => {
      // The confirmation comes before the lookup; even with it, removePerson refuses while the
      // record must still be kept.
      if (!(await readInput(c)).flag('confirm')) throw invalid('confirm', 'Bitte bestätige das Löschen.')
      removePerson(c.var.session, recordOf(c))
      return c.body(null, 204)
    })

    api.get('/akten/:id/verlauf.txt', (c) =>
      sendFile(c, 'text/plain; charset=utf-8', Buffer.from(historyText(c.var.session, recordOf(c)))),
    )

    api.get('/akten/:id/portfolio.pdf', async (c) =>
      sendFile(c, 'application/pdf', await portfolioPdf(c.var.session, recordOf(c))),
    )
  },

  openRoutes: parentRoutes,

  addDemoTo: {
    foundation({ owner }) {
      addDemoPersons(owner)
      addDemoRounds(owner)
    },
  },
} satisfies Subject

/**
 * The lookup goes through persons with the session, so its visibility rule applies to reading,
 * changing and deleting alike.
 */
const recordOf = (c: Call) => persons(c.var.session).require(c.req.param('id'))

/**
 * Copies the bytes into a plain Uint8Array, as a caller may hand over a Buffer. no-store tells
 * browsers and proxies to keep no copy of personal data.
 */
const sendFile = (c: Call, type: string, bytes: Uint8Array) =>
  c.body(Uint8Array.from(bytes), 200, { 'Content-Type': type, 'Cache-Control': 'no-store' })

/**
 * The allowed kinds are handed in from recordKindsOf, so nobody can add a record of a kind they
 * may not see.
 */
function readPerson(input: Input, kinds: readonly RecordKind[]): NewPersonRecord {
  return {
    kind: input.oneOf('kind', kinds),
    name: input.text('name', { label: 'Der Name', max: 200 }),
    birthDate: input.date('birthDate'),
    group: input.optionalText('group', { label: 'Die Gruppe', max: 120 }),
    family: input.optionalText('family', { label: 'Die Familie', max: 120 }),
    guardians: readGuardians(input.values.guardians),
  }
}

/**
 * Anything but a list gives no guardians. Non-records are dropped before the cut to six: eight
 * values with one text among them leave seven records, of which the first six are kept. A bad
 * address among those refuses the whole request; later ones aren't looked at.
 */
function readGuardians(values: unknown): Guardian[] {
  if (!Array.isArray(values)) return []
  return values
    .filter(isRecord)
    .slice(0, MOST_GUARDIANS)
    .map((value) => {
      const guardian = new Input(value)
      const email = guardian.text('email', { label: 'Die Mail der Eltern', max: 200 })
      // Needs one @ with something on both sides and no blanks; a dot isn't required, so a@b
      // passes.
      if (!/^[^\s@]+@[^\s@]+$/.test(email)) throw invalid('email', 'Die Mail der Eltern ist ungültig.')
      return {
        name: guardian.optionalText('name') ?? '',
        email,
        lang: guardian.optionalText('lang', { max: 20 }),
      }
    })
}
