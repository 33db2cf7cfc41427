import { fullYear } from '@vandrel/shared'
import { MONTH_NAMES } from './dateLabels'
import { isoFromParts, monthOfIso, parseIsoDate, todayLocalIso } from './isoDates'

const MONTH_YEAR = /^(\d{1,2})(?:\s*[./-]\s*|\s+)(\d{4}|\d{2})$/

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
  const yearOf = (digits?: string) => (digits ? fullYear(digits, referenceYear) : referenceYear)
  const iso = /^(\d{4})-(\d{2})$/.exec(text)
  if (iso) return [Number(iso[1]), Number(iso[2])]
  const named = /^([a-zäöü.]+)\s*(\d{4}|\d{2})?$/.exec(text)
  if (named) return [yearOf(named[2]), monthByWord(named[1] ?? '')]
  const numbers = /^(\d{2})(\d{4}|\d{2})$/.exec(text) ?? MONTH_YEAR.exec(text)
  return numbers ? [yearOf(numbers[2]), Number(numbers[1])] : [0, 0]
}

/** 1 to 12, or 0 for a word that names no month. */
function monthByWord(word: string): number {
  if (word.length < 3) return 0
  const start = word.replace('.', '')
  if (start.startsWith('mrz')) return 3
  return MONTH_NAMES.findIndex((name) => name.toLowerCase().startsWith(start)) + 1
}
