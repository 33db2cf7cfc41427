import { daysBetween, eachDay, formatIsoDate, GERMAN_WEEKDAYS, isWeekend, weekdayOf } from '@vandrel/shared'
import type { Absence, AbsenceOverlap, TeamAbsenceRange } from '@vandrel/shared/wire/absences'
import { shortWeekday } from '../absenceTexts'

const MOST_DAYS = 366

export type DayShade = 'holiday' | 'weekend' | 'off' | null

export interface BarGeometry {
  startCol: number
  span: number
  halfStart: boolean
  halfEnd: boolean
  clippedLeft: boolean
  clippedRight: boolean
}

export interface AbsenceBar extends BarGeometry {
  absence: Absence
  lane: number
}

export const absenceRange = (from: string, to: string) => eachDay(from, to, MOST_DAYS)

/** Where an absence lies among the days from..to; null when it lies outside. */
export function absenceBarGeometry(absence: Absence, from: string, to: string): BarGeometry | null {
  const { start, end } = absence
  if (end < from || start > to || end < start) return null
  const clippedLeft = start < from
  const clippedRight = end > to
  const first = clippedLeft ? from : start
  return {
    startCol: daysBetween(from, first),
    span: daysBetween(first, clippedRight ? to : end) + 1,
    halfStart: absence.startHalf && !clippedLeft,
    halfEnd: absence.endHalf && !clippedRight,
    clippedLeft,
    clippedRight,
  }
}

/** One person's bars, each in the lowest lane that is free. Bars that share a day never share a lane. */
export function layoutAbsenceBars(absences: readonly Absence[], from: string, to: string) {
  const lastCols: number[] = []
  const bars = absences
    .flatMap((absence) => {
      const geometry = absenceBarGeometry(absence, from, to)
      return geometry ? [{ absence, ...geometry }] : []
    })
    .sort((one, other) => one.startCol - other.startCol || other.span - one.span)
    .map((bar): AbsenceBar => {
      const free = lastCols.findIndex((lastCol) => lastCol < bar.startCol)
      const lane = free < 0 ? lastCols.length : free
      lastCols[lane] = bar.startCol + bar.span - 1
      return { ...bar, lane }
    })
  return { bars, lanes: Math.max(1, lastCols.length) }
}

export const holidayNames = (holidays: TeamAbsenceRange['holidays']) =>
  new Map(holidays.map(({ date, name }) => [date, name]))

export function absenceDayShade(
  day: string,
  holidays: { has(day: string): boolean },
  daysOff: readonly string[] = [],
): DayShade {
  if (holidays.has(day)) return 'holiday'
  if (isWeekend(day)) return 'weekend'
  return daysOff.includes(day) ? 'off' : null
}

/** "Anna, Ben und Cem" */
export function joinNames(names: readonly string[]): string {
  return names.length < 2 ? (names[0] ?? '') : `${names.slice(0, -1).join(', ')} und ${names.at(-1)}`
}

/** The days on which two or more are away. */
export function absenceOverlaps(overlaps: readonly AbsenceOverlap[]) {
  return new Map(
    overlaps
      .filter(({ count }) => count >= 2)
      .map(({ date, count, warn, people }) => [
        date,
        { count, warn, names: joinNames(people.map(({ name }) => name)) },
      ]),
  )
}

export const dayHead = (day: string) => ({ wd: shortWeekday(day), d: Number(day.slice(8)) })

const SHADE_WORDS = { holiday: ', Feiertag', weekend: ', Wochenende', off: ', arbeitsfrei' }

/** "Jonas Brand, Freitag, 03.04.2026, Feiertag Karfreitag" */
export function absenceDayLabel(prefix: string, day: string, shade: DayShade, holidayName?: string): string {
  const name = shade === 'holiday' && holidayName ? ` ${holidayName}` : ''
  return `${prefix}, ${GERMAN_WEEKDAYS[weekdayOf(day)]}, ${formatIsoDate(day)}${shade ? SHADE_WORDS[shade] : ''}${name}`
}

export interface GridPlace {
  row: number
  col: number
}

/** Where a key takes the focus, up to the grid's `last` cell; null for a key that doesn't move it. */
export function placeAfterKey(key: string, { row, col }: GridPlace, last: GridPlace): GridPlace | null {
  const places: Record<string, GridPlace> = {
    ArrowLeft: { row, col: Math.max(col - 1, 0) },
    ArrowRight: { row, col: Math.min(col + 1, last.col) },
    ArrowUp: { row: Math.max(row - 1, 0), col },
    ArrowDown: { row: Math.min(row + 1, last.row), col },
    Home: { row, col: 0 },
    End: { row, col: last.col },
  }
  return places[key] ?? null
}

/** One column of the timeline, as the head and every row draw it. */
export interface TimelineDay {
  day: string
  holiday: string | undefined
  marks: { 'is-today': boolean; 'is-monday': boolean }
}
