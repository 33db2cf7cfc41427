/*
 * Turns a chosen keyword or a written period into its first and last day, both included, with a
 * German label. Keywords are reckoned from today's date on Berlin's clock, which is read once per
 * call; from there on the work is done on plain calendar days, so neither the device's time zone
 * nor a change to summer time shifts a result. Written periods don't need the clock. Text that
 * fits neither gives null instead of an error.
 */
import { periodDayIso, shiftPeriodDay, type PeriodDay } from './calendarDay'
import {
  monthPeriod,
  parsePeriodDay,
  periodDayDe,
  periodSpanLabel,
  quarterPeriod,
  yearPeriod,
  type PeriodRange,
} from './periods'

/** The periods that can be chosen by name, in the order in which they are offered. */
export const PERIOD_KEYWORDS = [
  { value: 'heute', label: 'Heute' },
  { value: 'gestern', label: 'Gestern' },
  { value: 'diese-woche', label: 'Diese Woche' },
  { value: 'letzte-woche', label: 'Letzte Woche' },
  { value: 'naechste-woche', label: 'Nächste Woche' },
  { value: 'naechste-30-tage', label: 'Nächste 30 Tage' },
  { value: 'dieser-monat', label: 'Dieser Monat' },
  { value: 'letzter-monat', label: 'Letzter Monat' },
  { value: 'naechster-monat', label: 'Nächster Monat' },
  { value: 'dieses-quartal', label: 'Dieses Quartal' },
  { value: 'letztes-quartal', label: 'Letztes Quartal' },
  { value: 'dieses-jahr', label: 'Dieses Jahr' },
  { value: 'letztes-jahr', label: 'Letztes Jahr' },
  { value: 'letzte-12-monate', label: 'Letzte 12 Monate' },
] as const

/**
 * A whole entry with value and label; functions that want the bare word take its value.
 */
export type PeriodKeyword = (typeof PERIOD_KEYWORDS)[number]

/**
 * Matches the short names of the en-US formatter below; the position is the number of the weekday.
 */
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']

/**
 * Built at the first call and then shared, as creating a formatter costs far more than using it.
 */
let berlinClock: Intl.DateTimeFormat | undefined

/** A moment on Germany's clock, wherever the device is. Weekday 0 is Sunday. */
export function berlinDateParts(moment: Date) {
  berlinClock ??= new Intl.DateTimeFormat('en-US', {
    timeZone: 'Europe/Berlin',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    weekday: 'short',
    hour: 'numeric',
    hourCycle: 'h23', // otherwise midnight is 24
  })
  // Separators come as parts too; they end up under one key that nobody reads.
  const parts = Object.fromEntries(berlinClock.formatToParts(moment).map(({ type, value }) => [type, value]))
  return {
    year: Number(parts.year),
    month: Number(parts.month),
    day: Number(parts.day),
    weekday: Math.max(0, WEEKDAYS.indexOf(parts.weekday ?? '')),
    hour: Number(parts.hour),
  }
}

/** The days meant by a keyword, or by "2026", "2026-03", "2026-q1", "2026-03-05" or two such days joined by "..". */
export function resolvePeriod(text: string, now = new Date()): PeriodRange | null {
  // Lets " Heute " and "2026-Q3" through; the comparisons further on expect lower case.
  const wanted = text.trim().toLowerCase()
  const keyword = PERIOD_KEYWORDS.find(({ value }) => value === wanted)
  return keyword ? keywordPeriod(keyword.value, now) : writtenPeriod(wanted)
}

/**
 * Doesn't check that the days are in order; that is up to the caller.
 */
const range = (from: PeriodDay, to: PeriodDay, label: string): PeriodRange => ({
  from: periodDayIso(from),
  to: periodDayIso(to),
  label,
})

function keywordPeriod(keyword: PeriodKeyword['value'], now: Date): PeriodRange {
  const { year, month, day, weekday } = berlinDateParts(now)
  const today = { y: year, m: month, d: day }
  const inDays = (days: number) => shiftPeriodDay(today, days)
  // Months 1 to 3 give 1; April gives 4 / 3, rounded up to 2.
  const quarter = Math.ceil(month / 3)

  function week(weeksAhead: number, words: string) {
    // The bracket counts the days since Monday: 0 on a Monday, 3 on a Thursday, 6 on a Sunday.
    // Next week seen from Thursday, 15 January 2026 is 7 - 3 = 4 days on, the 19th.
    const monday = inDays(weeksAhead * 7 - ((weekday + 6) % 7))
    const sunday = shiftPeriodDay(monday, 6)
    return range(monday, sunday, `${words} (${periodSpanLabel(monday, sunday)})`)
  }

  // Without a default, so a keyword added to PERIOD_KEYWORDS needs its own case here.
  switch (keyword) {
    case 'heute':
      return range(today, today, `heute (${periodDayDe(today)})`)
    case 'gestern':
      return range(inDays(-1), inDays(-1), `gestern (${periodDayDe(inDays(-1))})`)
    case 'diese-woche':
      return week(0, 'in dieser Woche')
    case 'letzte-woche':
      return week(-1, 'in der letzten Woche')
    case 'naechste-woche':
      return week(1, 'in der nächsten Woche')
    case 'naechste-30-tage':
      // Today counts as well, so the range holds 31 days.
      return range(today, inDays(30), `in den nächsten 30 Tagen (bis ${periodDayDe(inDays(30))})`)
    case 'dieser-monat':
      return monthPeriod(year, month)
    case 'letzter-monat':
      // The year has to be turned by hand, here and below: monthPeriod takes months from 1 to 12
      // and doesn't carry over.
      return month === 1 ? monthPeriod(year - 1, 12) : monthPeriod(year, month - 1)
    case 'naechster-monat':
      return month === 12 ? monthPeriod(year + 1, 1) : monthPeriod(year, month + 1)
    case 'dieses-quartal':
      return quarterPeriod(year, quarter)
    case 'letztes-quartal':
      return quarter === 1 ? quarterPeriod(year - 1, 4) : quarterPeriod(year, quarter - 1)
    case 'dieses-jahr':
      return yearPeriod(year)
    case 'letztes-jahr':
      return yearPeriod(year - 1)
    case 'letzte-12-monate': {
      // 364 days back plus today make 365 days, so 31 December 2026 leads to 1 January. With a
      // leap day in between the range starts one day later.
      const first = inDays(-364)
      return range(first, today, `in den letzten 12 Monaten (${periodDayDe(first)}–${periodDayDe(today)})`)
    }
  }
}

function writtenPeriod(text: string): PeriodRange | null {
  // Month and quarter exclude each other. Without a match the three stay undefined and the text is
  // tried as one or two days.
  const [, year, month, quarter] = /^(\d{4})(?:-(\d{2})|-q([1-4]))?$/.exec(text) ?? []
  if (year) {
    // Reading the first day also tests the rest: "2026-13" and "1899" fail here. A year or quarter
    // borrows January for it.
    const first = parsePeriodDay(`${year}-${month ?? '01'}-01`)
    if (!first) return null
    if (quarter) return quarterPeriod(first.y, Number(quarter))
    return month ? monthPeriod(first.y, first.m) : yearPeriod(first.y)
  }

  // A single day has no second part and serves as its own end. "2026-01-10.." does have one, the
  // empty text, which is no day and gives null.
  const [start = '', end = start, ...more] = text.split('..')
  const [from, to] = [parsePeriodDay(start), parsePeriodDay(end)]
  // Both texts are full ISO dates once the first two tests have passed, so comparing them as text
  // compares the days.
  if (!from || !to || start > end || more.length > 0) return null
  return range(
    from,
    to,
    start === end ? `am ${periodDayDe(from)}` : `vom ${periodDayDe(from)} bis ${periodDayDe(to)}`,
  )
}
