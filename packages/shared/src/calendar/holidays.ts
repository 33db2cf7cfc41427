import { parseIsoDay, periodDayIso } from './calendarDay'
import { addDays, daysBetween, weekdayOf } from './dates'

/** Whose holidays count where nobody has named a federal state. */
export const DEFAULT_FEDERAL_STATE = 'NW'

interface Holiday {
  name: string
  /** Month and day, or how the day is found in a year. */
  on: string | ((year: number) => string)
  /** Without them it holds in every state. */
  states?: readonly string[]
  holdsIn?: (year: number) => boolean
}

/** The anonymous Gregorian algorithm; the letters are those of the textbooks. */
function easterSunday(year: number): string {
  const a = year % 19
  const b = Math.floor(year / 100)
  const c = year % 100
  const g = Math.floor((b - Math.floor((b + 8) / 25) + 1) / 3)
  const h = (19 * a + b - Math.floor(b / 4) - g + 15) % 30
  const l = (32 + 2 * (b % 4) + 2 * Math.floor(c / 4) - h - (c % 4)) % 7
  const n = h + l - 7 * Math.floor((a + 11 * h + 22 * l) / 451) + 114
  return periodDayIso({ y: year, m: Math.floor(n / 31), d: (n % 31) + 1 })
}

const afterEaster = (days: number) => (year: number) => addDays(easterSunday(year), days)

/** The last Wednesday before 23 November. */
function dayOfRepentance(year: number): string {
  const limit = periodDayIso({ y: year, m: 11, d: 23 })
  return addDays(limit, -((weekdayOf(limit) + 4) % 7 || 7))
}

const HOLIDAYS: readonly Holiday[] = [
  { name: 'Neujahr', on: '01-01' },
  { name: 'Karfreitag', on: afterEaster(-2) },
  { name: 'Ostermontag', on: afterEaster(1) },
  { name: 'Tag der Arbeit', on: '05-01' },
  { name: 'Christi Himmelfahrt', on: afterEaster(39) },
  { name: 'Pfingstmontag', on: afterEaster(50) },
  { name: 'Tag der Deutschen Einheit', on: '10-03' },
  { name: '1. Weihnachtstag', on: '12-25' },
  { name: '2. Weihnachtstag', on: '12-26' },

  { name: 'Heilige Drei Könige', on: '01-06', states: ['BW', 'BY', 'ST'] },
  { name: 'Frauentag', on: '03-08', states: ['BE'] },
  { name: 'Frauentag', on: '03-08', states: ['MV'], holdsIn: (year) => year >= 2023 },
  { name: 'Fronleichnam', on: afterEaster(60), states: ['BW', 'BY', 'HE', 'NW', 'RP', 'SL'] },
  { name: 'Mariä Himmelfahrt', on: '08-15', states: ['SL'] },
  { name: 'Weltkindertag', on: '09-20', states: ['TH'] },
  { name: 'Reformationstag', on: '10-31', states: ['BB', 'MV', 'SN', 'ST', 'TH', 'HB', 'HH', 'NI', 'SH'] },
  { name: 'Allerheiligen', on: '11-01', states: ['BW', 'BY', 'NW', 'RP', 'SL'] },
  { name: 'Buß- und Bettag', on: dayOfRepentance, states: ['SN'] },

  { name: 'Tag der Befreiung', on: '05-08', states: ['BE'], holdsIn: (year) => [2020, 2025].includes(year) },
  { name: 'Jahrestag des Volksaufstands', on: '06-17', states: ['BE'], holdsIn: (year) => year === 2028 },
]

// Working days are counted day by day, so each year and state is worked out once.
const reckoned = new Map<string, { names: ReadonlyMap<string, string>; days: ReadonlySet<string> }>()

function holidaysOf(year: number, state: string) {
  const key = `${year}|${state}`
  const known = reckoned.get(key)
  if (known) return known

  const holds = ({ states, holdsIn }: Holiday) =>
    (states?.includes(state.toUpperCase()) ?? true) && (holdsIn?.(year) ?? true)
  const dayOf = ({ on }: Holiday) =>
    typeof on === 'string' ? `${String(year).padStart(4, '0')}-${on}` : on(year)
  const names = new Map(HOLIDAYS.filter(holds).map((holiday) => [dayOf(holiday), holiday.name]))
  const holidays = { names, days: new Set(names.keys()) }
  reckoned.set(key, holidays)
  return holidays
}

/** The ISO dates of a year's public holidays. An unknown state has the nationwide ones. */
export function publicHolidays(year: number, state: string = DEFAULT_FEDERAL_STATE): ReadonlySet<string> {
  return holidaysOf(year, state).days
}

/** The name of the public holiday on an ISO date, if it is one. */
export function holidayOn(day: string, state: string = DEFAULT_FEDERAL_STATE): string | undefined {
  const parts = parseIsoDay(day)
  return parts ? holidaysOf(parts.y, state).names.get(day) : undefined
}

export const isWeekend = (day: string) => weekdayOf(day) % 6 === 0

/** How many days there are from one ISO date to another, both included; 0 when that is no stretch of days. */
export function countCalendarDays(from: string, to: string): number {
  const distance = daysBetween(from, to)
  return distance >= 0 ? distance + 1 : 0
}

/** The days from one ISO date to another, both included, and at most `limit` of them. */
export function eachDay(from: string, to: string, limit = Infinity): string[] {
  return Array.from({ length: Math.min(countCalendarDays(from, to), limit) }, (_, step) =>
    addDays(from, step),
  )
}

/** Monday to Friday without public holidays, both ends included. */
export function countWorkdays(from: string, to: string, state: string = DEFAULT_FEDERAL_STATE): number {
  return eachDay(from, to).filter((day) => !isWeekend(day) && !holidayOn(day, state)).length
}
