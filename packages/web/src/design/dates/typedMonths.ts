import { fullYear } from '@vandrel/shared'
import { MONTH_NAMES } from './dateLabels'
import { isoFromParts, monthOfIso, parseIsoDate, todayLocalIso, type DayParts } from './isoDates'

/** "Dezember", typed in January, is the one that has just ended, and "Januar", typed in December, the next. */
const MOST_MONTHS_AHEAD = 7
const MOST_MONTHS_BACK = 10

const MONTH_YEAR = /^(\d{1,2})(?:\s*[.,/-]\s*|\s+)(\d{4}|\d{2})$/

/** Reads what people type into a month field: okt, Oktober 26, 10.2026, 1026. */
export function parseMonthInput(typed: string, today = todayLocalIso()): string | null {
  const text = typed.trim().toLowerCase()
  const reference = parseIsoDate(today)
  if (!text || !reference) return null
  if (text === 'heute' || text === 'diesen monat') return monthOfIso(today)

  const [year, month] = readMonthAndYear(text, reference)
  return month >= 1 && month <= 12 && year >= 1 ? monthOfIso(isoFromParts({ y: year, m: month, d: 1 })) : null
}

function readMonthAndYear(text: string, reference: DayParts): [year: number, month: number] {
  const iso = /^(\d{4})-(\d{2})$/.exec(text)
  if (iso) return [Number(iso[1]), Number(iso[2])]
  const named = /^([a-zäöü.]+)\s*(\d{4}|\d{2})?$/.exec(text)
  const [, written = '', year] = named ?? /^(\d{2})(\d{4}|\d{2})$/.exec(text) ?? MONTH_YEAR.exec(text) ?? []
  const month = named ? monthByWord(written) : Number(written)
  if (year) return [fullYear(year, reference.y), month]
  const ahead = month - reference.m
  return [reference.y - Number(ahead > MOST_MONTHS_AHEAD) + Number(ahead < -MOST_MONTHS_BACK), month]
}

/** 1 to 12, or 0 for a word that names no month. */
function monthByWord(word: string): number {
  if (word.length < 3) return 0
  const start = word.replace('.', '')
  if (start.startsWith('mrz')) return 3
  return MONTH_NAMES.findIndex((name) => name.toLowerCase().startsWith(start)) + 1
}
