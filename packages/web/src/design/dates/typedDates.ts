import { MONTH_NAMES } from './dateLabels'
import {
  addDaysIso,
  addMonthsIso,
  inDateBounds,
  isIsoDate,
  isoFromParts,
  monthOfIso,
  parseIsoDate,
  todayLocalIso,
} from './isoDates'

/** Words that name a day as seen from today. */
export const RELATIVE_DAY_WORDS: ReadonlyMap<string, number> = new Map([
  ['heute', 0],
  ['h', 0],
  ['morgen', 1],
  ['übermorgen', 2],
  ['uebermorgen', 2],
  ['gestern', -1],
  ['vorgestern', -2],
])

const BETWEEN = String.raw`(?:\s*[./-]\s*|\s+)`
const DAY_MONTH_YEAR = new RegExp(String.raw`^(\d{1,2})${BETWEEN}(\d{1,2})(?:${BETWEEN}(\d{4}|\d{2})?)?\.?$`)
const MONTH_YEAR = new RegExp(String.raw`^(\d{1,2})${BETWEEN}(\d{4}|\d{2})$`)

/**
 * Reads what people type into a date field: 17.10., 1710, 17/10/26, morgen, +14.
 * It takes the field as a whole; dates inside a longer text are found by the kernel's reader.
 */
export function parseDateInput(typed: string, today = todayLocalIso()): string | null {
  const text = typed.trim().toLowerCase()
  const reference = parseIsoDate(today)
  if (!text || !reference) return null

  const offset = RELATIVE_DAY_WORDS.get(text) ?? /^\+\s*(\d{1,3})$/.exec(text)?.[1]
  if (offset !== undefined) return addDaysIso(today, Number(offset))
  if (isIsoDate(text)) return text

  const [, day, month, year] =
    /^(\d{2})(\d{2})(\d{4}|\d{2})?$/.exec(text) ??
    (/^\d+$/.test(text) ? [] : (DAY_MONTH_YEAR.exec(text) ?? []))
  if (!day || !month) return null
  const written = isoFromParts({ y: expandYear(year, reference.y), m: Number(month), d: Number(day) })
  return isIsoDate(written) ? written : null
}

/** How long a day without a year may be past and still be the one that was meant. */
const RECENT_DAYS = 60

/** The same where a day to come is meant, such as a due date: in late December, 3.1. is next year's. */
export function parseComingDate(typed: string, today = todayLocalIso()): string | null {
  const day = parseDateInput(typed, today)
  // A year that was typed is read in the same way from any day.
  return day && day < addDaysIso(today, -RECENT_DAYS) ? parseDateInput(typed, addMonthsIso(today, 12)) : day
}

/** The same where a day about now is meant, such as that of a letter: in early January, 28.12. is last year's. */
export function parseNearbyDate(typed: string, today = todayLocalIso()): string | null {
  const day = parseDateInput(typed, today)
  if (!day || typed.trim().startsWith('+')) return day
  const [earliest, latest] = [-RECENT_DAYS, RECENT_DAYS].map((days) => addDaysIso(today, days))
  const neighbours = [-12, 12].map((months) => parseDateInput(typed, addMonthsIso(today, months)))
  return neighbours.find((one) => one && inDateBounds(one, earliest, latest)) ?? day
}

/** The same where a day that has been is meant, such as that of a purchase: until 28.12. has come, it is last year's. */
export function parsePastDate(typed: string, today = todayLocalIso()): string | null {
  const day = parseDateInput(typed, today)
  if (!day || day <= today || !/^\d/.test(typed.trim())) return day
  return parseDateInput(typed, addMonthsIso(today, -12)) ?? day
}

/** Reads what people type into a month field: okt, Oktober 26, 10.2026, 1026. */
export function parseMonthInput(typed: string, today = todayLocalIso()): string | null {
  const text = typed.trim().toLowerCase()
  const reference = parseIsoDate(today)
  if (!text || !reference) return null
  if (text === 'heute' || text === 'diesen monat') return monthOfIso(today)

  const [year, month] = readMonthAndYear(text, reference.y)
  return month >= 1 && month <= 12 && year >= 1 ? monthOfIso(isoFromParts({ y: year, m: month, d: 1 })) : null
}

function readMonthAndYear(text: string, referenceYear: number): [year: number, month: number] {
  const iso = /^(\d{4})-(\d{2})$/.exec(text)
  if (iso) return [Number(iso[1]), Number(iso[2])]
  const named = /^([a-zäöü.]+)\s*(\d{4}|\d{2})?$/.exec(text)
  if (named) return [expandYear(named[2], referenceYear), monthByWord(named[1] ?? '')]
  const numbers = /^(\d{2})(\d{4}|\d{2})$/.exec(text) ?? MONTH_YEAR.exec(text)
  return numbers ? [expandYear(numbers[2], referenceYear), Number(numbers[1])] : [0, 0]
}

/** 1 to 12, or 0 for a word that names no month. */
function monthByWord(word: string): number {
  if (word.length < 3) return 0
  const start = word.replace('.', '')
  if (start.startsWith('mrz')) return 3
  return MONTH_NAMES.findIndex((name) => name.toLowerCase().startsWith(start)) + 1
}

/** Two digits mean a year up to 20 years ahead, else one of the last century; none means this year. */
function expandYear(digits: string | undefined, referenceYear: number): number {
  if (!digits) return referenceYear
  const year = Number(digits)
  if (digits.length === 4) return year
  return 2000 + year > referenceYear + 20 ? 1900 + year : 2000 + year
}
