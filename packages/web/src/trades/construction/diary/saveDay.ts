import { weatherText } from '@vandrel/shared'
import type {
  BauDiaryEntry,
  BauDiarySave,
  BauDiaryTexts,
  BauStaffRow,
} from '@vandrel/shared/wire/construction'
import { bauApi } from '@/api/tables/bauApi'
import { appendText, DIARY_TEXTS } from './diaryDraft'

/** What the device knows of a day besides its newest text. */
export interface DayBefore {
  /** The day as the server had it when the first of this was written. */
  known?: BauDiaryEntry
  /** What was sent since without an answer. It may have arrived, and is no colleague's. */
  tried?: string[]
}

/**
 * Saves a day together with what others wrote there since it was `known`. The server takes a day as a whole, so a
 * colleague's text would be gone without a word.
 */
export async function saveDay(caseId: string, date: string, body: BauDiarySave, before: DayBefore) {
  const { entry: now } = await bauApi.diary(caseId, date)
  const merged = mergedDay(body, now, before)
  const answer = await bauApi.saveDiary(caseId, date, merged)
  return { ...answer, isMerged: writtenOf(merged) !== writtenOf(body) }
}

/** To be said after a save that was merged. */
export const mergedNote = (what = 'diesen Tag') =>
  `Jemand hat ${what} inzwischen auch geändert. Beides steht jetzt da – bitte kurz prüfen.`

const crewText = ({ name, kind, count, hours }: BauStaffRow) => JSON.stringify([name, kind, count, hours])
export const writtenOf = (day: BauDiaryTexts & Pick<BauDiarySave, 'staff'>) =>
  JSON.stringify([...DIARY_TEXTS.map((name) => day[name]), ...day.staff.map(crewText)])

/** What one person wrote, and what others changed meanwhile. Where both wrote, both texts stay. */
export function mergedDay(
  mine: BauDiarySave,
  now: BauDiaryEntry,
  { known, tried = [] }: DayBefore,
): BauDiarySave {
  if (!known || now.version === known.version || tried.includes(writtenOf(now))) return mine
  /** Texts and crews that came from here and may have been changed since. */
  const sent = tried.map((day) => JSON.parse(day) as string[])
  const texts = DIARY_TEXTS.map((name, at) => {
    const sentTexts = sent.map((day) => day[at] ?? '')
    return [name, mergedText(mine[name], now[name], known[name], sentTexts)]
  })
  const isOwnWeather = weatherText(mine.weather) !== weatherText(known.weather)
  const weather = isOwnWeather ? mine.weather : (now.weather ?? undefined)
  return {
    ...mine,
    ...Object.fromEntries(texts),
    ...(weather && { weather }),
    staff: mergedStaff(mine.staff, now.staff, known.staff, sent),
    photoIds: [...new Set([...mine.photoIds, ...now.photoIds])],
  }
}

function mergedText(mine: string, now: string, known: string, sent: string[]): string {
  if ([known, ...sent].every((text) => text === mine)) return now // else it was changed here, and changed back
  const seen = new Set([mine, known, ...sent].flatMap((text) => text.split('\n')).map((line) => line.trim()))
  const added = now.split('\n').filter((line) => !seen.has(line.trim()))
  return appendText(mine, added.join('\n'))
}

/**
 * A row that others changed or took out follows them, unless it was changed here as well. Then both stay, as with the
 * texts: two crews of one firm often have the same name, and the hours of one must not replace the other's.
 */
function mergedStaff(
  mine: BauStaffRow[],
  now: BauStaffRow[],
  known: BauStaffRow[],
  sent: string[][],
): BauStaffRow[] {
  const isIn = (rows: BauStaffRow[], row: BauStaffRow) =>
    rows.some((other) => crewText(other) === crewText(row))
  const nameOf = ({ name }: BauStaffRow) => name.trim().toLowerCase()
  const isChangedHere = (row: BauStaffRow) =>
    !isIn(known, row) || sent.some((day) => !day.includes(crewText(row)))
  const theirs = now.filter((row) => !isIn([...known, ...mine], row) && !sent.flat().includes(crewText(row)))
  const followed = mine.flatMap((row) => {
    if (isChangedHere(row) || isIn(now, row)) return row
    const at = theirs.findIndex((other) => nameOf(other) === nameOf(row))
    return at < 0 ? [] : theirs.splice(at, 1)
  })
  return [...followed, ...theirs]
}
