import { timeUnitProblem, weatherText } from '@vandrel/shared'
import type {
  BauDiaryEntry,
  BauDiarySave,
  BauDiaryTexts,
  BauDictationFields,
  BauStaffRow,
  BauWeather,
} from '@vandrel/shared/wire/construction'
import { appendText } from '@/platform/mergedText'
import { figureProblem, readFigure } from '@/platform/typedFigures'

/** A row while it is being edited: numbers may be half typed. */
export interface StaffDraft {
  /** Keeps the row's fields together while others come and go. */
  key: number
  name: string
  kind: BauStaffRow['kind']
  count: number | string
  hours: string
}

/** What stands in the diary's form. */
export interface DiaryDraft extends BauDiaryTexts {
  weatherText: string
  /** What the text came from: left as it is, the service's figures travel on with it. */
  weather: BauWeather | null
  staff: StaffDraft[]
  /** The last dictation since the day was loaded, word for word. */
  dictation: string | null
}

export const DIARY_TEXTS = ['workDone', 'deliveries', 'hindrances', 'notes'] as const

/** What a row of own people is called until somebody names it: two crews on one site mostly both are. */
export const OWN_CREW = 'Eigenes Personal'

let lastKey = Date.now() // rows come back from a closed page with theirs

export const newStaffDraft = ({ name, kind, count, hours }: BauStaffRow): StaffDraft => ({
  key: ++lastKey,
  name,
  kind,
  count,
  hours: hours === null ? '' : String(hours).replace('.', ','),
})

export const blankDay = (caseId: string, date: string): BauDiaryEntry => ({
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
  photos: [],
  version: 0,
  updatedAt: null,
  draft: true,
})

export const draftOf = (entry: BauDiaryEntry): DiaryDraft => ({
  ...textsOf(entry),
  weatherText: weatherText(entry.weather),
  weather: entry.weather,
  staff: entry.staff.map(newStaffDraft),
  dictation: null,
})

const textsOf = ({ workDone, deliveries, hindrances, notes }: BauDiaryTexts): BauDiaryTexts => ({
  ...{ workDone, deliveries, hindrances, notes },
})

export function saveBodyOf(draft: DiaryDraft, photoIds: string[]): BauDiarySave {
  const weather = weatherOf(draft)
  return {
    ...(weather && { weather }),
    ...textsOf(draft),
    staff: draft.staff.filter(({ name }) => name.trim()).map(staffRowOf),
    dictation: draft.dictation,
    photoIds,
  }
}

/** Rows that are not saved although somebody filled them in. */
export const namelessCrews = ({ staff }: DiaryDraft) =>
  staff.filter(({ name, count, hours }) => !name.trim() && (hours.trim() !== '' || Number(count) !== 1))

/** Why people or their hours would be missing from the saved day, or taken off those of the others. */
export const staffProblem = ({ staff }: DiaryDraft) =>
  staff
    .map(
      ({ count, hours }) =>
        // A number field gives nothing for "2+1".
        (!(Number(count) >= 1) &&
          'Wie viele Leute waren da? Schreib eine Zahl ab 1, oder nimm die Zeile heraus.') ||
        figureProblem(hours) ||
        timeUnitProblem('Stunden', hours) ||
        ((readFigure(hours) ?? 0) < 0 && 'Stunden sind nie unter null.'),
    )
    .find(Boolean)

/**
 * The hours of all people, once several share a row: 24 that three have worked together, taken for those of each, would be
 * billed as 72. Null where there is nothing to mistake.
 */
export const hoursTogether = (staff: readonly StaffDraft[]) =>
  staff.some(({ count, hours }) => Number(count) > 1 && hours.trim())
    ? staff.reduce((sum, { count, hours }) => sum + Number(count) * (readFigure(hours) ?? 0), 0) || null
    : null

function weatherOf({ weatherText: typed, weather }: DiaryDraft): BauWeather | null {
  const text = typed.trim()
  if (!text) return null
  return weather && text === weatherText(weather) ? weather : { text, source: 'manual' }
}

function staffRowOf({ name, kind, count, hours }: StaffDraft): BauStaffRow {
  const people = Math.trunc(Number(count))
  const each = readFigure(hours)
  return {
    name: name.trim(),
    kind,
    count: Number.isFinite(people) ? Math.max(1, people) : 1,
    hours: Number.isNaN(each) ? null : each,
  }
}

/** Lays what was saved without network over what is known of the day. */
export function withSaved(entry: BauDiaryEntry, body: BauDiarySave | undefined): BauDiaryEntry {
  if (!body) return entry
  const { weather = entry.weather, staff = entry.staff, photoIds = entry.photoIds } = body
  return { ...entry, ...textsOf({ ...entry, ...body }), weather, staff, photoIds }
}

/** Adds a dictated day to what is there: a crew that is named again gets the new figures. */
export function addDictated(draft: DiaryDraft, fields: BauDictationFields) {
  const nameOf = (row: { name: string }) => row.name.trim().toLowerCase()
  for (const row of fields.staff) {
    const at = draft.staff.findIndex((present) => nameOf(present) === nameOf(row))
    if (at < 0) draft.staff.push(newStaffDraft(row))
    else {
      const [present, named] = [draft.staff[at]!, newStaffDraft(row)]
      draft.staff[at] = { ...named, key: present.key, hours: named.hours || present.hours }
    }
  }
  for (const name of DIARY_TEXTS) draft[name] = appendText(draft[name], fields[name])
  if (fields.weatherText && !draft.weatherText.trim()) {
    draft.weatherText = fields.weatherText
    draft.weather = { text: fields.weatherText, source: 'manual' }
  }
}
