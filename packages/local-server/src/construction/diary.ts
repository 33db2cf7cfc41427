/*
 * Keeps the site diary as one stored entry per project and date, and reads, describes and saves
 * such days. A save looks up the present entry, compares versions, checks the input, writes
 * through the audit log and answers with the same description that a plain read gives. Photos are
 * not stored with the entry: it holds only chosen ids, and the list is put together from the
 * project's documents on each description.
 */
import { isRecord, localDayOf } from '@vandrel/shared'
import type { BauDiaryEntry, BauDiarySaved, BauStaffRow, BauWeather } from '@vandrel/shared/wire/construction'
import { visibleWithCase } from '../cases/cases'
import { firmTable, type Firm, type Session } from '../core/session'
import { counts, documents } from '../documents/documents'
import type { Input } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { logged } from '../protection/auditChain'

/**
 * What the table holds of a day. The photos are left out because photosOf works them out, and the
 * dictation is added, which describeDay takes off again before a day leaves.
 */
type StoredDay = Omit<BauDiaryEntry, 'photos' | 'draft' | 'id'> & { id: string; dictation: string | null }

const days = firmTable<StoredDay>('siteDiary', { visibleTo: visibleWithCase })

const MOST_ROWS = 100
const TEXT = { label: 'Der Text', max: 8000 }
/**
 * saveDay reads and stores just these fields as plain texts, so a further text field needs its
 * name here.
 */
const TEXTS = ['workDone', 'deliveries', 'hindrances', 'notes'] as const

/**
 * Undefined when the day has no entry yet. saveDay relies on this to choose between adding and
 * patching, which keeps a date from getting a second entry.
 */
const dayOf = (firm: Firm, caseId: string, date: string) =>
  days(firm)
    .where('caseId', caseId)
    .find((day) => day.date === date)

/** The diary of a site, newest day first; also of one month (YYYY-MM) alone. */
export const diaryOf = (firm: Firm, caseId: string, month = '') =>
  days(firm)
    .where('caseId', caseId)
    .filter(({ date }) => date.startsWith(month))
    .toSorted((a, b) => b.date.localeCompare(a.date))

/** The photos of the project that were taken or came in on that day, and those that were added to it. */
function photosOf(session: Session, caseId: string, date: string, photoIds: readonly string[]) {
  // The project filter comes first, so even a chosen id shows up only if its document belongs to
  // this project. Without a capture time the day of arrival decides.
  return documents(session)
    .where('caseId', caseId)
    .filter((one) => counts(one) && one.mime.startsWith('image/'))
    .filter((one) => photoIds.includes(one.id) || localDayOf(one.capturedAt ?? one.createdAt) === date)
    .map(({ id, title }) => ({ id, title }))
}

/** A day without an entry is blank. */
export function describeDay(session: Session, caseId: string, date: string): BauDiaryEntry {
  // The blank has version 0, the same number saveDay assumes for a day without an entry, so a
  // client can send it back with its first save.
  const { dictation: _dictation, ...day } = dayOf(session, caseId, date) ?? {
    id: null,
    caseId,
    date,
    weather: null,
    staff: [],
    workDone: '',
    deliveries: '',
    hindrances: '',
    notes: '',
    photoIds: [],
    version: 0,
    updatedAt: null,
    dictation: null,
  }
  return { ...day, photos: photosOf(session, caseId, date, day.photoIds) }
}

const isMissingOr = (type: 'number' | 'string', value: unknown) => value == null || typeof value === type

function readWeather(input: Input): BauWeather | null {
  const { values } = input.part('weather')
  const numbers = [values.tempMin, values.tempMax, values.precipitation, values.wind]
  if (!numbers.every((value) => isMissingOr('number', value)))
    throw invalid('weather', 'Das Wetter ist ungültig.')
  // The text decides whether there is any weather: with numbers but no text the result is null.
  const text = input.part('weather').optionalText('text')
  return text ? { ...values, text, source: String(values.source ?? 'manual') } : null
}

function readStaff(input: Input): BauStaffRow[] {
  // A missing list means nobody was there. A null is not replaced by the default and is refused
  // below.
  const { staff = [] } = input.values
  const isRow = (row: unknown) =>
    isRecord(row) &&
    typeof row.name === 'string' &&
    ['own', 'sub'].includes(String(row.kind)) &&
    Number.isInteger(row.count) &&
    isMissingOr('number', row.hours)
  // One bad row refuses the whole save, so no part of a staff list gets lost silently.
  if (!Array.isArray(staff) || staff.length > MOST_ROWS || !staff.every(isRow))
    throw invalid('staff', 'Das Personal ist ungültig.')
  // Copies the four known fields, so other keys a client sends along are not stored.
  return (staff as BauStaffRow[]).map(({ name, kind, count, hours }) => ({ name, kind, count, hours }))
}

/** Each save counts, also one that is sent again: a device may send newer text under the same client id. */
export function saveDay(session: Session, caseId: string, date: string, input: Input): BauDiarySaved {
  const present = dayOf(session, caseId, date)
  const version = present?.version ?? 0
  // With version 3 stored, a save that sends 2 is refused, and one that sends 3 is stored as 4. A
  // save without a version skips this check and overwrites.
  if (input.has('version') && input.values.version !== version)
    throw new Refusal(
      409,
      'version_conflict',
      'Diesen Tag hat inzwischen jemand geändert. Speichere noch einmal.',
    )
  // A save replaces the day: texts and photo ids that are not sent become empty. Only the
  // dictation falls back to the stored one. Photo ids for which this session finds no document are
  // dropped.
  const written = {
    caseId,
    date,
    weather: readWeather(input),
    staff: readStaff(input),
    ...(Object.fromEntries(TEXTS.map((name) => [name, input.optionalText(name, TEXT) ?? ''])) as Record<
      (typeof TEXTS)[number],
      string
    >),
    dictation: input.optionalText('dictation', { ...TEXT, max: 40_000 }) ?? present?.dictation ?? null,
    photoIds: input.has('photoIds') ? input.texts('photoIds').filter((id) => documents(session).get(id)) : [],
    version: version + 1,
    updatedAt: new Date().toISOString(),
  }
  logged(session, `Bautagebuch ${date} gespeichert`, () =>
    present ? days(session).patch(present.id, written) : days(session).add(written),
  )
  // Read again after the write, so the answer carries the new version and the photos. Whether it
  // was created depends on the lookup made before the write.
  return { entry: describeDay(session, caseId, date), created: !present }
}
