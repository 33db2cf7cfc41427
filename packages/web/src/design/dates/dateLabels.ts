/*
 * Writes ISO days and months as German text, with an empty string for what names no day or month.
 */
import { GERMAN_MONTHS, GERMAN_WEEKDAYS } from '@vandrel/shared'
import { parseIsoDate, weekdayIndex } from './isoDates'

export const MONTH_NAMES: readonly string[] = GERMAN_MONTHS

/** Monday first, as the calendar stands in Germany. */
export const WEEKDAY_LONG: readonly string[] = [...GERMAN_WEEKDAYS.slice(1), GERMAN_WEEKDAYS[0]]
/**
 * Two letters are the German short form: Montag gives Mo.
 */
export const WEEKDAY_SHORT: readonly string[] = WEEKDAY_LONG.map((name) => name.slice(0, 2))

/** 17.10.2026 */
export function formatIsoShort(day: string | null | undefined): string {
  return parseIsoDate(day) ? day!.split('-').reverse().join('.') : ''
}

/** Samstag, 17. Oktober 2026 */
export function formatIsoLong(day: string | null | undefined): string {
  const parts = parseIsoDate(day)
  return parts
    ? `${WEEKDAY_LONG[weekdayIndex(day!)]}, ${parts.d}. ${MONTH_NAMES[parts.m - 1]} ${parts.y}`
    : ''
}

/** Oktober 2026 */
export function formatMonthLabel(month: string | null | undefined): string {
  // Without a match the number is undefined and the index NaN; month 00 gives index -1. Neither
  // finds a name, so both end as an empty string.
  const [, year, number] = /^(\d{4})-(\d{2})$/.exec(month ?? '') ?? []
  const name = MONTH_NAMES[Number(number) - 1]
  return name ? `${name} ${year}` : ''
}
