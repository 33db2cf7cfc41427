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
import { isSameValue } from '@/platform/changedFields'
import { mergedText } from '@/platform/mergedText'
import { DIARY_TEXTS, OWN_CREW } from './diaryDraft'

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
  DIARY_TEXTS.every((name) => isSameValue(one[name], other[name])) &&
  one.staff.length === other.staff.length &&
  one.staff.every((crew, at) => isSameCrew(crew, other.staff[at]!))

/** What one person wrote, and what others changed meanwhile. Where both wrote, both texts stay. */
export function mergedDay(
  mine: BauDiarySave,
  now: BauDiaryEntry,
  { known, tried = [] }: DayBefore,
): BauDiarySave {
  if (!known || now.version === known.version || tried.some((day) => isSameText(day, now))) return mine
  const arrived = tried.findLastIndex((day) => hasGoneOnWith(day, now, known))
  const [before, triedSince] = [tried[arrived] ?? known, tried.slice(arrived + 1)]
  const texts = DIARY_TEXTS.map((name) => {
    const triedTexts = triedSince.map((day) => day[name])
    return [name, mergedText(mine[name], now[name], before[name], triedTexts)]
  })
  const weather = mergedWeather(mine, now, known)
  return {
    ...mine,
    ...Object.fromEntries(texts),
    ...(weather && { weather }),
    staff: mergedStaff(mine.staff, now.staff, before.staff, triedSince),
    photoIds: [...new Set([...mine.photoIds, ...now.photoIds])],
  }
}

const isNamed = ({ name }: BauStaffRow) => name.trim() !== OWN_CREW

/**
 * Whether a colleague went on with a day that was sent without an answer, so that it must have arrived: all of it stands
 * there, but for corrected hours of a named crew. Less is no proof: two foremen may both write "Malerarbeiten".
 */
const hasGoneOnWith = (day: WrittenDay, now: BauDiaryEntry, known: BauDiaryEntry) =>
  now.version > known.version + 1 &&
  !known.workDone.includes(day.workDone.trim()) &&
  DIARY_TEXTS.every((name) => now[name].includes(day[name].trim())) &&
  day.staff.every((crew) =>
    now.staff.some((other) => isSameCrew(isNamed(crew) ? { ...crew, hours: other.hours } : crew, other)),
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
 * texts: two crews of one firm often have the same name, and the hours of one must not replace the other's. Without a
 * name of their own, they are two even with the same figures.
 */
function mergedStaff(
  mine: BauStaffRow[],
  now: BauStaffRow[],
  known: BauStaffRow[],
  tried: WrittenDay[],
): BauStaffRow[] {
  const nameOf = ({ name }: BauStaffRow) => name.trim().toLowerCase()
  const isChangedHere = (row: BauStaffRow) =>
    !hasCrew(known, row) || tried.some(({ staff }) => !hasCrew(staff, row))
  const ours = [...known, ...mine, ...tried.flatMap(({ staff }) => staff)]
  const theirs = now.filter((row, at) => {
    if (!hasCrew(ours, row)) return true
    if (isNamed(row)) return false
    const [before, here, there, above] = [known, mine, now, now.slice(0, at)].map(
      (staff) => staff.filter((other) => isSameCrew(other, row)).length,
    ) as [number, number, number, number]
    // Twice on one side, they are joined already. Nothing tried: it is this device's own text, from another window.
    const haveBothEntered = tried.length > 0 && before === 0 && here === 1 && there === 1
    return haveBothEntered || above >= Math.max(before, here, 1)
  })
  const followed = mine.flatMap((row) => {
    if (isChangedHere(row) || hasCrew(now, row)) return row
    const at = theirs.findIndex((other) => nameOf(other) === nameOf(row))
    return at < 0 ? [] : theirs.splice(at, 1)
  })
  return [...followed, ...theirs]
}
