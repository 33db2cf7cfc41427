import { weatherText } from '@vandrel/shared'
import type {
  BauDiaryEntry,
  BauDiarySave,
  BauDiaryTexts,
  BauStaffRow,
  BauWeather,
} from '@vandrel/shared/wire/construction'
import { isApiError } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { mergedText } from '@/platform/mergedText'
import { DIARY_TEXTS } from './diaryDraft'

/** What a person writes of a day; photos and weather come by themselves. */
export type WrittenDay = BauDiaryTexts & Pick<BauDiarySave, 'staff'>

/** What the device knows of a day besides its newest text. */
export interface DayBefore {
  /** The day as the server had it when the first of this was written. */
  known?: BauDiaryEntry
  /** What was sent since without an answer. It may have arrived, and is no colleague's. */
  tried?: WrittenDay[]
}

/** So often colleagues may be faster before a save fails. */
const MOST_MERGES = 10

/**
 * Saves a day together with what others wrote there since it was `known`. The server takes a day as a whole, so a
 * colleague's text would be gone without a word.
 */
export async function saveDay(caseId: string, date: string, body: BauDiarySave, before: DayBefore) {
  for (let merges = 1; ; merges++) {
    const { entry: now } = await bauApi.diary(caseId, date)
    const merged = mergedDay(body, now, before)
    try {
      const answer = await bauApi.saveDiary(caseId, date, { ...merged, version: now.version })
      const isMixedWeather = merged.weather !== body.weather && merged.weather !== now.weather
      return { ...answer, isMerged: isMixedWeather || !isSameText(merged, body) }
    } catch (failure) {
      const wasOutrun = isApiError(failure) && failure.status === 409
      if (!wasOutrun || merges === MOST_MERGES) throw failure
    }
  }
}

const isSameCrew = (one: BauStaffRow, other: BauStaffRow) =>
  one.name === other.name && one.kind === other.kind && one.count === other.count && one.hours === other.hours

const hasCrew = (staff: readonly BauStaffRow[], crew: BauStaffRow) =>
  staff.some((other) => isSameCrew(crew, other))

export const writtenOf = ({ workDone, deliveries, hindrances, notes, staff }: WrittenDay): WrittenDay => ({
  ...{ workDone, deliveries, hindrances, notes, staff },
})

export const isSameText = (one: WrittenDay, other: WrittenDay) =>
  DIARY_TEXTS.every((name) => one[name] === other[name]) &&
  one.staff.length === other.staff.length &&
  one.staff.every((crew, at) => isSameCrew(crew, other.staff[at]!))

/** What one person wrote, and what others changed meanwhile. Where both wrote, both texts stay. */
export function mergedDay(
  mine: BauDiarySave,
  now: BauDiaryEntry,
  { known, tried = [] }: DayBefore,
): BauDiarySave {
  if (!known || now.version === known.version || tried.some((day) => isSameText(day, now))) return mine
  const arrived = arrivedOf(tried, now, known)
  const texts = DIARY_TEXTS.map((name) => {
    const before = arrived.find((day) => now[name].includes(day[name])) ?? known
    const triedTexts = tried.map((day) => day[name])
    return [name, mergedText(mine[name], now[name], before[name], triedTexts)]
  })
  const weather = mergedWeather(mine, now, known)
  return {
    ...mine,
    ...Object.fromEntries(texts),
    ...(weather && { weather }),
    staff: mergedStaff(mine.staff, now.staff, known.staff, tried, arrived),
    photoIds: [...new Set([...mine.photoIds, ...now.photoIds])],
  }
}

/** The days sent without an answer in whose text a colleague went on writing, so that they must have arrived. */
const arrivedOf = (tried: readonly WrittenDay[], now: BauDiaryEntry, known: BauDiaryEntry) =>
  tried.filter(
    (day) =>
      now.version > known.version + 1 &&
      DIARY_TEXTS.some((name) => {
        const text = day[name].trim()
        return text && now[name].includes(text) && !known[name].includes(text)
      }),
  )

function mergedWeather(mine: BauDiarySave, now: BauDiaryEntry, known: BauDiaryEntry): BauWeather | undefined {
  const [own, theirs, before] = [mine, now, known].map(({ weather }) => weatherText(weather))
  const isThere = `, ${theirs}, `.includes(`, ${own}, `) // "trocken" is no part of "nicht trocken"
  if (!own || own === before || isThere) return now.weather ?? undefined
  const isWritten = now.weather?.source === 'manual' && theirs !== before
  return isWritten ? { text: `${own}, ${theirs}`, source: 'manual' } : mine.weather
}

/**
 * A row that others changed or took out follows them, unless it was changed here as well. Then both stay, as with the
 * texts: two crews of one firm often have the same name, and the hours of one must not replace the other's. Of a day that
 * had `arrived` they have corrected the hours, and entered no second crew.
 */
function mergedStaff(
  mine: BauStaffRow[],
  now: BauStaffRow[],
  known: BauStaffRow[],
  tried: WrittenDay[],
  arrived: WrittenDay[],
): BauStaffRow[] {
  const nameOf = ({ name }: BauStaffRow) => name.trim().toLowerCase()
  const seen = [...known, ...arrived.flatMap(({ staff }) => staff)]
  const isChangedHere = (row: BauStaffRow) =>
    !hasCrew(seen, row) || tried.some(({ staff }) => !hasCrew(staff, row))
  const ours = [...known, ...mine, ...tried.flatMap(({ staff }) => staff)]
  const theirs = now.filter((row) => !hasCrew(ours, row))
  const followed = mine.flatMap((row) => {
    if (isChangedHere(row) || hasCrew(now, row)) return row
    const at = theirs.findIndex((other) => nameOf(other) === nameOf(row))
    if (at >= 0) return theirs.splice(at, 1)
    return hasCrew(known, row) ? [] : row
  })
  return [...followed, ...theirs]
}
