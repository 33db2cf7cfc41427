/* What a filled-in form is about: its project, its day, and when somebody has to come back to it. */

import {
  asRows,
  daysBetween,
  normalizeSearchText,
  todayIso,
  type FormField,
  type FormTemplate,
  type FormValues,
} from '@vandrel/shared'
import { cases, type StoredCase } from '../cases/cases'
import { wholeFirm, type Session } from '../core/session'
import { deadlines, leadsToDeadline, soonestFirst, type StoredDeadline } from '../deadlines/deadlines'
import { addOwnDeadline } from '../deadlines/reminders'
import { documents, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'
import { projectNamed } from '../filing/saveField'
import type { Input } from '../http/input'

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

const wordsIn = (text: unknown) => normalizeSearchText(String(text ?? '')).split(' ')

/** On site, „Wohnung Petersen“ is "Petersen", or "Wohnung Petersen, Malerarbeiten"; none where several may be meant. */
function projectMeant(session: Session, { subject, projekt, project: site = projekt }: FormValues) {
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

/** The day that a form is about, unless it is still to come: hours and acceptances are often handed in later. */
export const ownDay = ({ fields }: FormTemplate, values: FormValues) =>
  fields
    .filter(({ key, type, required }) => type === 'date' && (required || key === 'datum'))
    .filter(({ key }) => !OTHER_DAYS.test(key))
    .map(({ key }) => String(values[key] ?? ''))
    .find((day) => day && day <= todayIso())

/** Days on which somebody has to come back to what the form says; a row may name one, too. */
const COMES_BACK =
  /^(?:erinner|garantie|dienstausweis|nachbesser|beseitig|nächste (?:prüfung|wartung|aktualisierung|begehung))/i

export function noteReminders(
  session: Session,
  paper: StoredDocument,
  fields: readonly FormField[],
  values: FormValues,
) {
  const thing = values.anlage ?? values.geraet ?? values.mitarbeiter
  const first = fields.find(({ key, type }) => type === 'text' && values[key])
  const named = new Set([first ? values[first.key] : paper.title, thing ?? values.anlage_art])
  const about = [...named].filter(Boolean).join(', ')
  for (const { key, label, type, columns = [] } of fields) {
    if (type === 'rows') for (const row of asRows(values[key])) noteReminders(session, paper, columns, row)
    const dueDate = String(values[key] ?? '')
    if (type !== 'date' || !COMES_BACK.test(label) || leadsToDeadline({ key })) continue
    const title = `${label}: ${about}`.slice(0, 200)
    if (thing || /^nächste/i.test(label)) settleLast(session, paper, title)
    if (dueDate < todayIso()) continue
    addOwnDeadline(session, { kind: 'reminder', title, dueDate, documentId: paper.id, caseId: paper.caseId })
  }
}

/** Two devices may share a name, and each kind of check has its own turn. */
const TELL_APART = ['seriennummer', 'pruefart', 'art']

/**
 * What the last paper about the same thing asked for has been done by this one, once half of the time is over: ten boilers
 * of one name, each seen on another day, have ten turns.
 */
function settleLast(session: Session, paper: StoredDocument, title: string) {
  const firm = wholeFirm(session)
  const day = paper.documentDate!
  const wordingOf = ({ facts }: StoredDocument, key: string) => activeFact(facts, [key])?.valueText
  const isDone = ({ status, documentId, dueDate }: StoredDeadline) => {
    const last = documents(firm).get(documentId)
    if (status !== 'open' || !last?.documentDate) return false
    const isOther = (key: string) =>
      new Set([last, paper].flatMap((one) => wordingOf(one, key) ?? [])).size > 1 // one may leave it out
    return daysBetween(last.documentDate, day) > daysBetween(day, dueDate) && !TELL_APART.some(isOther)
  }
  const done = deadlines(firm).where('title', title).toSorted(soonestFirst).find(isDone)
  if (done) deadlines(firm).patch(done.id, { status: 'done' })
}
