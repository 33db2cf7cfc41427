/*
 * Turns validated form input into entries of a person's record and keeps the deadlines that follow
 * from them. readEntry checks the input and yields the details that addEntry stores; changeState
 * alters the status of a stored entry, and both end in remind, which closes the entry's former
 * deadline and opens the one its new state needs. addPhoto goes its own way and creates no
 * deadline. Deadlines are read and written across the whole firm, and each entry holds the id of
 * at most one of them in deadlineId.
 */
import { randomUUID } from 'node:crypto'
import {
  addDays,
  addMonths,
  APPLICATION_STATE_LABELS,
  APPLICATION_STATES,
  ENTRY_KIND_LABELS,
  GERMAN_MONTHS,
  holidayOn,
  isWeekend,
  STAFF_PROOF_KINDS,
  todayIso,
  type EntryKind,
} from '@vandrel/shared'
import { stateOf } from '../absences/rules'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { changeDocument, documents, findValidDocument, refuseWhileReading } from '../documents/documents'
import { accessOf, folders, foldersOf, isClosed } from '../folders/folders'
import { isToBook } from '../folders/outOfSight'
import type { Input } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { isRenewed } from './reckonLists'
import { entriesOf, persons, recordEntries, type StoredEntry, type StoredPerson } from './records'
import { writeWhole } from '../storage/fileStore'

/** § 18c SGB XI: so many working days has the care insurance to decide. */
const DAYS_TO_DECIDE = 25
/**
 * Measured on the decoded bytes: 6,291,456 of them arrive as 8,388,608 base64 characters.
 */
const PHOTO_BYTES_MAX = 6 * 2 ** 20

/**
 * A kind without a list here is stored with a null status, and changeState refuses to give it one.
 */
const STATUSES: Partial<Record<EntryKind, readonly string[]>> = {
  antrag: APPLICATION_STATES,
  zahlung: ['soll', 'bezahlt'],
  fehlzeit: ['entschuldigt'],
}

/**
 * The omitted fields are set by the code that stores the entry, so form input can't choose its
 * owner, author or deadline.
 */
type EntryDetails = Omit<
  StoredEntry,
  'id' | 'recordId' | 'deadlineId' | 'photoMime' | 'createdBy' | 'createdAt'
>

/**
 * Spread first wherever it is used, so that the fields named after it win.
 */
const plainEntry: Omit<EntryDetails, 'kind' | 'date' | 'title'> = {
  note: null,
  validUntil: null,
  amount: null,
  status: null,
  documentId: null,
  data: {},
}

/**
 * A document entry returns early with little more than the reference; title, note and amount from
 * the input are ignored for it. For the other kinds the title falls back from the given text to
 * the proof's label and then to nameOf.
 */
export function readEntry(session: Session, input: Input): EntryDetails {
  const kind = input.oneOf('kind', Object.keys(ENTRY_KIND_LABELS) as EntryKind[])
  const date = input.date('date') ?? todayIso()
  if (kind === 'dokument') {
    const document = findValidDocument(session, input.text('documentId', { label: 'Das Dokument' }))
    return { ...plainEntry, kind, date, title: 'Dokument', documentId: document.id }
  }
  const isProof = kind === 'nachweis'
  // For a kind other than nachweis this finds nothing, even if the input carries a matching art,
  // so no proof label or term slips into it.
  const proof = STAFF_PROOF_KINDS.find(({ key }) => isProof && key === input.part('data').values.art)
  if (isProof && !proof) throw invalid('data', 'Welcher Nachweis ist es?')
  // A given end wins over the proof's usual term. A proof with 12 months, dated 2025-03-10, runs
  // until 2026-03-10; one without months stays open-ended.
  const validUntil = input.date('validUntil') ?? (proof?.months ? addMonths(date, proof.months) : null)
  // ISO dates compare correctly as text. An end on the same day as the start is allowed.
  if (validUntil && validUntil < date) throw invalid('validUntil', 'Das Ende liegt vor dem Anfang.')
  return {
    ...plainEntry,
    kind,
    date,
    title:
      input.optionalText('title', { label: 'Der Titel', max: 200 }) ??
      proof?.label ??
      nameOf(kind, readData(input)),
    note: input.optionalText('note', { label: 'Die Notiz', max: 10_000 }),
    validUntil,
    amount: kind === 'zahlung' ? readAmount(input) : null,
    status: STATUSES[kind] ? input.oneOf('status', STATUSES[kind]) : null,
    data: readData(input),
  }
}

/** Without its month, nobody could tell two payments apart. */
function nameOf(kind: EntryKind, { monat = '' }: Record<string, string>) {
  // For "2025-03" the pattern yields "03", hence index 2 and "Zahlung für März 2025". A missing
  // month gives NaN and "2025-13" gives index 12; neither finds a name, so the label of the kind
  // is used.
  const month = kind === 'zahlung' && GERMAN_MONTHS[Number(/^\d{4}-(\d\d)$/.exec(monat)?.[1]) - 1]
  return month ? `Zahlung für ${month} ${monat.slice(0, 4)}` : ENTRY_KIND_LABELS[kind]
}

function readAmount({ values: { amount } }: Input) {
  if (typeof amount !== 'number' || amount < 0 || amount > 1_000_000)
    throw invalid('amount', 'Der Betrag ist ungültig.')
  // Rounds to whole cents: 12.346 becomes 1234.6, then 1235, then 12.35.
  return Math.round(amount * 100) / 100
}

function readData(input: Input): Record<string, string> {
  // Only the four keys below are kept. Blank ones are left out rather than stored empty, so that
  // the merge in changeState doesn't wipe a value stored earlier.
  const given = input.part('data')
  return Object.fromEntries(
    ['art', 'monat', 'zweck', 'bescheid_datum'].flatMap((key) => {
      const text = given.optionalText(key, { max: 100 })
      return text ? [[key, text]] : []
    }),
  )
}

export function addEntry(session: Session, person: StoredPerson, details: EntryDetails): StoredEntry {
  // Entries without a document never collide, because null is ruled out before the comparison.
  const isFiled = entriesOf(session, person).some(
    ({ documentId }) => documentId !== null && documentId === details.documentId,
  )
  if (isFiled) throw new Refusal(409, 'filed', 'Dieses Dokument liegt schon in der Akte.')
  return together(session, () => {
    const entry = recordEntries(session).add({
      ...details,
      recordId: person.id,
      deadlineId: null,
      photoMime: null,
      createdBy: session.account.id,
      createdAt: new Date().toISOString(),
    })
    // The document moves only for staff records.
    if (person.kind === 'personal' && entry.documentId) closeToStaff(session, entry.documentId)
    if (entry.kind === 'nachweis') {
      // A newer proof makes the expiry reminder of the one it replaces pointless, so that deadline
      // is closed here.
      const renewed = entriesOf(session, person).filter((former) => isRenewed(former, [entry]))
      renewed.forEach((former) => settle(session, former))
    }
    return remind(session, person, entry)
  })
}

/** Who may not see a colleague's record must not read in the archive what lies there. A bill stays with the others. */
function closeToStaff(session: Session, documentId: string) {
  const document = documents(session).require(documentId)
  refuseWhileReading(document) // it has no place yet
  const place = folders(session).get(document.folderId)
  const closed = foldersOf(session).find(
    (folder) => folder.docTypes.includes('lohnabrechnung') && isClosed(session, folder),
  )
  // Moves the document only out of a place open to the whole company. Without a closed payroll
  // folder, without a present place, or while the document is still to be booked, it stays where
  // it is.
  if (!closed || !place || isToBook(document) || accessOf(session, place).rule.mode !== 'company') return
  const event: [string, string] = ['document.moved', `In „${closed.name}“ abgelegt`]
  changeDocument(session, documentId, { folderId: closed.id }, event)
}

function settle(session: Session, { deadlineId }: StoredEntry) {
  const rows = deadlines(wholeFirm(session))
  // The deadline may be gone by now, so it is looked up before the patch.
  if (deadlineId && rows.get(deadlineId)) rows.patch(deadlineId, { status: 'done' })
}

export function addPhoto(session: Session, person: StoredPerson, input: Input): StoredEntry {
  const { image } = input.values
  // Anything but a JPEG or PNG data URL fails to match, leaving mime and content undefined; the
  // buffer is then empty and the check below refuses it.
  const [, mime, content] =
    /^data:(image\/(?:jpeg|png));base64,([\w+/=]+)$/.exec(typeof image === 'string' ? image : '') ?? []
  const bytes = Buffer.from(content ?? '', 'base64')
  if (!mime || bytes.length === 0) throw invalid('image', 'Bitte ein Foto (JPG oder PNG) wählen.')
  if (bytes.length > PHOTO_BYTES_MAX) throw invalid('image', 'Das Foto ist zu groß (höchstens 6 MB).')
  const id = randomUUID()
  // The id names the file too, so it is made beforehand. Writing the file first means that a
  // failed write leaves no entry pointing to a missing photo.
  writeWhole(session.server.files.original(id), bytes)
  return recordEntries(session).put({
    ...plainEntry,
    id,
    kind: 'beobachtung',
    date: input.date('date') ?? todayIso(),
    title: input.optionalText('title', { label: 'Der Titel', max: 200 }) ?? 'Beobachtung mit Foto',
    note: input.optionalText('note', { label: 'Die Beobachtung', max: 10_000 }),
    recordId: person.id,
    deadlineId: null,
    photoMime: mime,
    createdBy: session.account.id,
    createdAt: new Date().toISOString(),
  })
}

export function changeState(session: Session, id: string, input: Input) {
  const entry = recordEntries(session).require(id)
  const statuses = STATUSES[entry.kind]
  if (!statuses) throw invalid('status', 'Zu diesem Eintrag gibt es keinen Stand.')
  const status = input.oneOf('status', statuses)
  const person = persons(session).require(entry.recordId)
  together(session, () => {
    // New data is laid over the old, so a decision date can be added without sending the other
    // values again.
    const changed = recordEntries(session).patch(id, { status, data: { ...entry.data, ...readData(input) } })
    remind(session, person, changed)
  })
}

interface Reminder {
  what: string
  dueDate: string
  kind: 'reminder' | 'objection'
}

function reminderOf(
  firm: Firm,
  { kind, title, date, validUntil, status, data }: StoredEntry,
): Reminder | null {
  const isWorkday = (day: string) => !isWeekend(day) && !holidayOn(day, stateOf(firm))
  if (kind === 'verordnung' || kind === 'nachweis')
    return validUntil ? { what: `${title} läuft ab`, dueDate: validUntil, kind: 'reminder' } : null
  if (kind !== 'antrag') return null
  if (status === 'bescheid') {
    // The period starts at the decision date if there is one, otherwise at the entry's date. A
    // decision of 2025-01-15 leads to 2025-02-15, a Saturday, and so to Monday, 2025-02-17.
    let dueDate = addMonths(data.bescheid_datum ?? date, 1)
    while (!isWorkday(dueDate)) dueDate = addDays(dueDate, 1)
    return { what: `${title}: Widerspruch (§ 84 SGG)`, dueDate, kind: 'objection' }
  }
  if (status !== 'gestellt' && status !== 'begutachtung') return null
  let dueDate = date
  // Steps one day ahead, then counts it only if it is a workday, so the starting day itself
  // doesn't count. From Monday, 2025-03-03, 25 workdays lead to Monday, 2025-04-07, if no holiday
  // falls on a weekday between.
  for (let left = DAYS_TO_DECIDE; left > 0; left -= isWorkday(dueDate) ? 1 : 0) dueDate = addDays(dueDate, 1)
  return { what: `${title}: ${APPLICATION_STATE_LABELS.bescheid}?`, dueDate, kind: 'reminder' }
}

/** Gives the entry the deadline that its present state calls for. It names the person by the pseudonym. */
function remind(session: Session, { pseudonym }: StoredPerson, entry: StoredEntry): StoredEntry {
  // Must come before the patch below, which overwrites the id of the former deadline; otherwise
  // that one would stay open with nothing pointing to it.
  settle(session, entry)
  const reminder = reminderOf(session, entry)
  const deadline =
    reminder &&
    deadlines(wholeFirm(session)).add({
      title: `${pseudonym}: ${reminder.what}`,
      dueDate: reminder.dueDate,
      kind: reminder.kind,
      amount: null,
      documentId: null,
      caseId: null,
      ownerId: null,
      status: 'open',
      note: null,
    })
  // A state that needs no deadline clears the reference to the closed one.
  return recordEntries(session).patch(entry.id, { deadlineId: deadline?.id ?? null })
}
