import { isCalendarDay, parseIsoDay, periodDayIso } from './calendarDay'
import { addDays, daysBetween, fullYear, parseDateText, todayIso } from './dates'

/**
 * What a day means that is typed without a year: one to come, such as a due date; the nearest one, such as the day of a
 * letter; or one that has been, such as that of a purchase. Of a birth, two digits for the year are never one to come.
 * A past period may end with the month that still runs: on 30 December, "bis 31.12." is this year's.
 */
export type MeantYear = 'coming' | 'nearby' | 'past' | 'pastEnd' | 'birth'

/** The same for the last day of a period, by what its first one means. */
export const yearOfEnd = (year: MeantYear): MeantYear => (year === 'past' ? 'pastEnd' : year)

export interface TypedDayContext {
  today?: string
  /** A day without a year is looked for between these; one with a year may lie outside. */
  min?: string | null
  max?: string | null
  /** The first day of the period that this one ends: "1.1.2024" to "31.12." is one year. */
  since?: string | null
}

/** Words that name a day as seen from today. */
const RELATIVE_DAY_WORDS: ReadonlyMap<string, number> = new Map([
  ['heute', 0],
  ['h', 0],
  ['morgen', 1],
  ['übermorgen', 2],
  ['uebermorgen', 2],
  ['gestern', -1],
  ['vorgestern', -2],
])

/** The number pad of a German keyboard has a comma in place of the dot. */
const BETWEEN = String.raw`(?:\s*[.,/-]\s*|\s+)`
const DAY_MONTH_YEAR = new RegExp(
  String.raw`^(\d{1,2})${BETWEEN}(\d{1,2})(?:${BETWEEN}(\d{4}|\d{2})?)?[.,]?$`,
)

/**
 * Reads what people type into a date field: 17.10., 1710, 17/10/26, morgen, +14.
 * It takes the field as a whole; `parseDateText` finds dates inside a longer text.
 */
export function parseDateInput(typed: string, year: MeantYear, context: TypedDayContext = {}): string | null {
  const { today = todayIso() } = context
  const text = typed.trim().toLowerCase()
  if (!text || !parseIsoDay(today)) return null

  const offset = RELATIVE_DAY_WORDS.get(text) ?? /^\+\s*(\d{1,3})$/.exec(text)?.[1]
  if (offset !== undefined) return addDays(today, Number(offset))
  if (parseIsoDay(text)) return text

  const [, day, month, digits] =
    /^(\d{2})(\d{2})(\d{4}|\d{2})?$/.exec(text) ??
    (/^\d+$/.test(text) ? [] : (DAY_MONTH_YEAR.exec(text) ?? []))
  if (!day || !month) return null
  const dayIn = (y: number) => {
    const written = { y, m: Number(month), d: Number(day) }
    return isCalendarDay(written) ? periodDayIso(written) : null
  }
  if (!digits) return dayOfMeantYear(dayIn, year, context)
  const full = fullYear(digits, yearOf(today))
  const isOfLastCentury = year === 'birth' && digits.length === 2 && full > yearOf(today)
  return dayIn(isOfLastCentury ? full - 100 : full)
}

/** The same for a plain text field, which also takes "5. Januar" and "Freitag, 5.3.2026". */
export function parseWrittenDay(
  typed: string,
  year: MeantYear,
  context: TypedDayContext = {},
): string | null {
  const text = typed.trim()
  return (
    parseDateInput(text, year, context) ??
    parseDateText(text) ??
    dayOfMeantYear((y) => parseDateText(`${text} ${y}`), year, context)
  )
}

/** How long a day may be past and still be the one to come that was meant: an invoice that is overdue. */
const RECENT_DAYS = 60

/** Whether a field holds the day on which a paper is to be paid, by its key. */
export const isPaymentDay = (key: string) => /due_date|payment_due|skonto_date/.test(key)

/** The `since` of a filter: who looks for what is due until "31.12." in January means what is overdue. */
export const filteredSince = (key: string, today = todayIso()) =>
  isPaymentDay(key) ? addDays(today, -RECENT_DAYS) : null

function dayOfMeantYear(
  dayIn: (year: number) => string | null,
  year: MeantYear,
  { today = todayIso(), min, max, since }: TypedDayContext,
): string | null {
  const middle = yearOf(since || today)
  const days = [middle - 1, middle, middle + 1].map(dayIn).filter((day) => day !== null)
  const allowed = days.filter((day) => (!min || day >= min) && (!max || day <= max))
  const choice = allowed.length > 0 ? allowed : days
  const first = choice[0] ?? null
  if (since) return choice.find((day) => day >= since) ?? first
  if (year === 'past' || year === 'birth') return choice.findLast((day) => day <= today) ?? first
  if (year === 'pastEnd') return choice.findLast((day) => day <= `${today.slice(0, 7)}-31`) ?? first
  if (year === 'coming') {
    // In January, 31.12. is the end of the year that has just begun.
    const start = [addDays(today, -RECENT_DAYS), `${today.slice(0, 4)}-01-01`].sort()[1]!
    return choice.find((day) => day >= start) ?? choice.at(-1) ?? null
  }
  const distance = (day: string) => Math.abs(daysBetween(today, day))
  return choice.toSorted((one, other) => distance(one) - distance(other))[0] ?? null
}

const yearOf = (isoDay: string) => Number(isoDay.slice(0, 4))

const COMING =
  /(?<!\p{L})(?:bis|zum|fällig|frist|urlaub|nächste|geplant|gewünscht|wunsch|benötigt|gebraucht|erwartet|termin|fertigstell|wiedervorlage|erinner|kündigen|zu \p{L}+en am)|(?:frist|fälligkeit|ende|ablauf(?:datum)?)(?!\p{L})/u
const PAST_DAYS =
  /(?<!\p{L})(?:seit|letzte|zuletzt|stand|passiert)(?!\p{L})|(?:kauf|anschaffungs|ausstellungs|schadens?|unfall|beleg|rechnungs|bestell|angebots|eingangs)(?:datum|tag)|unfall|anschaffung(?!\p{L})|bescheid/u
/** "Geprüft am", "Ausgeliehen am", "Bezahlt von"; but "Abholen am" has yet to be done. */
const DONE =
  /(?<!\p{L})(?:(?:ab|an|auf|aus|ein|mit|vor|zu|zurück)?ge\p{L}*(?:t|en)|(?:be(?!ginn)|er|ver)\p{L}*t|erhalten|vergeben|beschlossen) (?:am|von)(?!\p{L})/u
/** "Krank von – bis" and "Abrechnungszeitraum bis" name a period, which may be over. */
const PERIOD = /von\s*[–-]?\s*bis|zeitraum.*/

/** The same for a field that the office has named itself: "Garantie bis" comes, "Geprüft am" has been. */
export function meantYearOf(label: string): MeantYear {
  const words = label.toLowerCase().replace(PERIOD, '')
  if (/geburts(?:datum|tag)|(?<!\p{L})geb(?:oren|\.)/u.test(words)) return 'birth'
  if (PAST_DAYS.test(words)) return 'past'
  if (COMING.test(words)) return 'coming'
  return DONE.test(words) ? 'past' : 'nearby'
}
