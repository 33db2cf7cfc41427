import { formatIsoDate, GERMAN_WEEKDAYS } from '@vandrel/shared'
import { shallowRef } from 'vue'

/** An ISO date, an ISO date-time or whatever else the platform's date parser reads. */
export type TimeValue = string | number | Date | null | undefined

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const ticks = shallowRef(0)
const tick = () => (ticks.value += 1)
setInterval(tick, MINUTE)
globalThis.document?.addEventListener('visibilitychange', tick) // timers sleep with the device

/** The time now. What a screen tells by it is told anew each minute: a tab left open would call last week today. */
export function passingTime(): number {
  void ticks.value
  return Date.now()
}

const isIsoDate = (value: TimeValue) => typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value)

/** The moment a value names; null for no value and for an unreadable one. */
function momentOf(value: TimeValue): Date | null {
  if (value == null || value === '') return null
  // A date without time means the day here; read as it stands it would begin at midnight in Greenwich.
  const moment = new Date(isIsoDate(value) ? `${value}T00:00` : value)
  return Number.isNaN(moment.getTime()) ? null : moment
}

const two = (part: number) => String(part).padStart(2, '0')
const dayAndMonth = (moment: Date) => `${two(moment.getDate())}.${two(moment.getMonth() + 1)}.`
const wholeDate = (moment: Date) => `${dayAndMonth(moment)}${moment.getFullYear()}`
const clock = (moment: Date) => `${two(moment.getHours())}:${two(moment.getMinutes())}`

/** "05.03.2026"; a dash for no value. */
export function formatDate(value: TimeValue): string {
  const moment = isIsoDate(value) ? null : momentOf(value)
  return moment ? wholeDate(moment) : formatIsoDate(value == null ? '' : String(value))
}

/** "5.3.2026", for a line of small print; `missing` for no value. */
export function formatShortDate(value: TimeValue, missing = '–'): string {
  const moment = momentOf(value)
  return moment ? `${moment.getDate()}.${moment.getMonth() + 1}.${moment.getFullYear()}` : missing
}

/** "05.03.2026, 14:05" */
export function formatDateTime(value: TimeValue): string {
  const moment = momentOf(value)
  return moment ? `${wholeDate(moment)}, ${clock(moment)}` : ''
}

/** "Do., 05.03., 14:05" */
export function formatShortDateTime(value: TimeValue): string {
  const moment = momentOf(value)
  return moment
    ? `${GERMAN_WEEKDAYS[moment.getDay()]?.slice(0, 2)}., ${dayAndMonth(moment)}, ${clock(moment)}`
    : ''
}

/** "14:05" */
export function formatClock(value: TimeValue): string {
  const moment = momentOf(value)
  return moment ? clock(moment) : ''
}

/** "05.03." */
export function formatDayMonth(value: TimeValue): string {
  const moment = momentOf(value)
  return moment ? dayAndMonth(moment) : ''
}

/** "05.03., 14:05" */
export function formatDayMonthTime(value: TimeValue): string {
  const moment = momentOf(value)
  return moment ? `${dayAndMonth(moment)}, ${clock(moment)}` : ''
}

/** "heute, 14:05", "gestern, 23:50" or "05.03., 14:05", by the days of the calendar. */
export function formatDayTime(value: TimeValue, now: Date | number = passingTime()): string {
  const moment = momentOf(value)
  if (!moment) return ''
  const today = new Date(now)
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1)
  const isOn = (day: Date) => wholeDate(moment) === wholeDate(day)
  return `${isOn(today) ? 'heute' : isOn(yesterday) ? 'gestern' : dayAndMonth(moment)}, ${clock(moment)}`
}

/** "gerade eben" to "vor 6 Tagen", by the time that has passed; older and future moments as a date. */
export function relativeTime(value: TimeValue, now: Date | number = passingTime()): string {
  const moment = momentOf(value)
  if (!moment) return ''
  const age = new Date(now).getTime() - moment.getTime()
  const days = Math.floor(age / DAY)

  if (age < -MINUTE || days >= 7) return formatDate(value)
  if (age < MINUTE) return 'gerade eben'
  if (age < HOUR) return `vor ${Math.floor(age / MINUTE)} Min.`
  if (age < DAY) return `vor ${Math.floor(age / HOUR)} Std.`
  return days === 1 ? 'gestern' : `vor ${days} Tagen`
}
