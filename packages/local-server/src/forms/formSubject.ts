/* What a filled-in form is about: its project, its day, and when somebody has to come back to it. */

import {
  addMonths,
  asRows,
  daysBetween,
  isDateRange,
  normalizeSearchText,
  placeKey,
  todayIso,
  type FormField,
  type FormTemplate,
  type FormValues,
} from '@vandrel/shared'
import { takesPart } from '../calendar/events'
import { cases, type StoredCase } from '../cases/cases'
import { wholeFirm, type Session } from '../core/session'
import { deadlines, leadsToDeadline, soonestFirst, type StoredDeadline } from '../deadlines/deadlines'
import { addOwnDeadline, tellOfDeadline } from '../deadlines/reminders'
import { documents, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'
import { projectNamed } from '../filing/projectOfPaper'
import type { Input } from '../http/input'
import { sessionsIn } from '../people/colleagues'

/** A garage keeps a project for each car, a haulier for each order, a broker for each client, a school for each group. */
const PROJECT_KEYS = ['project', 'projekt', 'objekt', 'subject', 'kennzeichen', 'auftrag', 'kunde', 'gruppe']

/** The project that the form was opened for, else the one that is named in it: its measurements are billed there. */
export const projectOf = (session: Session, input: Input, values: FormValues) =>
  cases(session).get(input.optionalText('caseId')) ??
  carOf(session, values) ??
  PROJECT_KEYS.map((key) => projectNamed(session, String(values[key] ?? ''))).find((named) => named) ??
  projectMeant(session, values)

const plate = (text: unknown) => normalizeSearchText(String(text ?? '')).replace(/[^a-z0-9]/g, '')

/** A garage that calls a car by its owner has the plate among the project's details. */
function carOf(session: Session, { kennzeichen }: FormValues) {
  const wanted = plate(kennzeichen)
  const isMeant = ({ status, details }: StoredCase) =>
    status === 'active' && plate(details?.kennzeichen) === wanted
  const [car, ...others] = wanted ? cases(session).list(isMeant) : []
  return others.length === 0 ? car : undefined
}

/** “Hofstr. 12, 3. OG” isn't „Hofstraße 3“: a house's number belongs to its street. */
const wordsIn = (text: unknown) =>
  placeKey(String(text ?? ''))
    .replace(/(?<=strasse|weg|gasse|platz|hof|allee|ring) (?=\d)/g, '')
    .split(' ')

/** On site, „Wohnung Petersen“ is "Petersen", or "Wohnung Petersen, Malerarbeiten"; none where several may be meant. */
function projectMeant(
  session: Session,
  { subject, objekt, projekt = objekt, project: site = projekt }: FormValues,
) {
  const said = wordsIn(site ?? subject)
  const [project, ...others] = cases(session).list(({ name, status }) => {
    const words = wordsIn(name)
    // "Werkstatt" is no „Werkstatt Huber“, and a subject may be a room.
    const isShortened =
      site !== undefined && said.includes(words.at(-1)!) && said.every((word) => words.includes(word))
    return status === 'active' && (isShortened || words.every((word) => said.includes(word)))
  })
  return others.length === 0 ? project : undefined
}

/** Since when somebody lives or works says nothing of the paper's day; an accident counts from its report on. */
const OTHER_DAYS = /geburt|beginn|unfall/

/** The day that a form is about, or its week begins, unless it is still to come: hours are often handed in later. */
export const ownDay = ({ fields }: FormTemplate, values: FormValues) =>
  fields
    .filter(
      ({ key, type, required }) => key === 'woche' || (type === 'date' && (required || key === 'datum')),
    )
    .filter(({ key }) => !OTHER_DAYS.test(key))
    .map(({ key }) => (isDateRange(values[key]) ? values[key].from : String(values[key] ?? '')))
    .find((day) => day && day <= todayIso())

/** These tell what is, and leave nothing to do. */
const NO_TASK = ['datum', 'tag', 'zum', 'gueltig_bis']

/** On the day itself, “Erste-Hilfe-Kurs am” has been, and this is still to come. */
const STILL_TODAY = /^(?:erinner|nächste|gewünscht)|\bbis\b|geplant/i

/** Nobody has to tick off that a car was picked up. */
const IS_APPOINTMENT = /gewünscht|geplant|besprechung/i

/** A guard's proofs tell when they were given, not until when they hold: what is to be said, after how many months. */
const PROOFS: Record<string, [string, number]> = {
  zuverlaessigkeit_am: ['Prüfung der Zuverlässigkeit fällig', 57],
  erste_hilfe_am: ['Erste-Hilfe-Fortbildung fällig', 23],
}

/** Reminds of each day to come that a form asks for besides its own; a row may name one, too. */
export function noteReminders(
  session: Session,
  paper: StoredDocument,
  fields: readonly FormField[],
  values: FormValues,
) {
  const thing = values.anlage ?? values.geraet ?? values.mitarbeiter
  const first = fields.find(({ key, type }) => type === 'text' && values[key])
  const named = new Set([first ? values[first.key] : paper.title, thing ?? values.anlage_art ?? values.wer])
  const about = [...named].filter(Boolean).join(', ')
  for (const { key, columns = [] } of fields)
    for (const row of asRows(values[key])) noteReminders(session, paper, columns, row)

  const days = fields.filter(({ type }) => type === 'date')
  const others = days.filter(({ required }, at) => !required || at > 0)
  for (const { key, label } of others) {
    if (NO_TASK.includes(key) || leadsToDeadline({ key })) continue
    const isOfMeeting = label === 'Bis'
    const [what = label, months = 0] = PROOFS[key] ?? []
    const title = `${isOfMeeting ? paper.title : what}: ${about}`.slice(0, 200)
    // What is put into service is never the former one. A paper without the next day may only tell of a repair.
    const isNext = values[key] && (thing || (/^nächste/i.test(label) && !values.anlage_art))
    if (isOfMeeting || isNext) settleLast(session, paper, title, isOfMeeting)
    const dueDate = values[key] ? addMonths(String(values[key]), months) : ''
    if (dueDate < todayIso() || (dueDate === todayIso() && !STILL_TODAY.test(label))) continue
    const kind = IS_APPOINTMENT.test(label) ? 'appointment' : 'reminder'
    const colleague = colleagueNamed(session, paper, values.wer)
    const details = { kind, title, dueDate, documentId: paper.id, caseId: paper.caseId } as const
    const deadline = addOwnDeadline(colleague ?? session, details)
    if (colleague)
      tellOfDeadline(session, deadline, `${session.account.name} gibt Dir eine Frist`, [
        { person: colleague },
      ])
  }
}

/** Who has to see to a point of a meeting, if that is a colleague who can read its protocol. */
const colleagueNamed = (session: Session, { id }: StoredDocument, name: unknown = '') =>
  sessionsIn(session)
    .filter(({ account }) => account.id !== session.account.id)
    .filter((colleague) => takesPart(colleague)({ ownerId: '', attendees: [String(name)] }))
    .find((colleague) => documents(colleague).get(id))

/** Two devices may share a name, and each kind of check has its own turn. */
const TELL_APART = ['seriennummer', 'pruefart', 'art']

/**
 * What the last paper about the same thing asked for has been done by this one, once half of the time is over: ten boilers
 * of one name, each seen on another day, have ten turns. A meeting goes through the open points of the last one.
 */
function settleLast(session: Session, paper: StoredDocument, title: string, isOfMeeting: boolean) {
  const firm = wholeFirm(session)
  const day = paper.documentDate!
  const wordingOf = ({ facts }: StoredDocument, key: string) => activeFact(facts, [key])?.valueText
  const isDone = ({ status, documentId, dueDate, caseId }: StoredDeadline) => {
    const last = documents(firm).get(documentId)
    if (status !== 'open' || !last?.documentDate) return false
    if (isOfMeeting) return last.id !== paper.id && !!caseId && caseId === paper.caseId
    const isOther = (key: string) =>
      new Set([last, paper].flatMap((one) => wordingOf(one, key) ?? [])).size > 1 // one may leave it out
    return daysBetween(last.documentDate, day) > daysBetween(day, dueDate) && !TELL_APART.some(isOther)
  }
  const done = deadlines(firm).where('title', title).toSorted(soonestFirst).find(isDone)
  if (done) deadlines(firm).patch(done.id, { status: 'done' })
}
