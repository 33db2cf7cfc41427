/*
 * Formats moments, durations and sizes the German way. Moments are first reduced to days on the
 * local calendar, and the distance between those days picks the wording. A missing or unreadable
 * moment gives an empty string instead of an error.
 */
import { daysBetween, GERMAN_MONTHS, GERMAN_WEEKDAYS, todayIso } from '../calendar/dates'

const momentOf = (iso: string | null | undefined) => {
  // The empty string makes an invalid date, whereas `new Date(null)` would be the start of 1970.
  const moment = new Date(iso ?? '')
  return Number.isNaN(moment.getTime()) ? null : moment
}

/** The day on the device's calendar, as YYYY-MM-DD. */
export function dayKey(iso: string): string {
  const moment = momentOf(iso)
  return moment ? todayIso(moment) : ''
}

/** "Heute", "Gestern", "Dienstag", "5. März" or "5. März 2025" */
export function dayLabel(iso: string, now: Date = new Date()): string {
  const moment = momentOf(iso)
  if (!moment) return ''
  const days = daysBetween(todayIso(moment), todayIso(now))
  if (days === 0) return 'Heute'
  if (days === 1) return 'Gestern'
  // Stops at six, because seven days back has the same weekday as today. Future days give a
  // negative count and fall through to the date.
  if (days >= 2 && days <= 6) return GERMAN_WEEKDAYS[moment.getDay()]!
  const date = `${moment.getDate()}. ${GERMAN_MONTHS[moment.getMonth()]}`
  return moment.getFullYear() === now.getFullYear() ? date : `${date} ${moment.getFullYear()}`
}

/** For lists: "14:05", "Gestern", "Di" or "05.03." */
export function listTimeLabel(iso: string | null | undefined, now: Date = new Date()): string {
  const moment = momentOf(iso)
  if (!moment) return ''
  const days = daysBetween(todayIso(moment), todayIso(now))
  if (days === 0) return moment.toTimeString().slice(0, 5)
  if (days === 1) return 'Gestern'
  if (days >= 2 && days <= 6) return GERMAN_WEEKDAYS[moment.getDay()]!.slice(0, 2)
  const [, month, day] = todayIso(moment).split('-')
  return `${day}.${month}.`
}

/** "1:05" */
export function formatVoiceLength(ms: number | null | undefined): string {
  const seconds = Math.max(0, Math.round((ms ?? 0) / 1000))
  // Minutes are not carried into hours: 3,600,000 ms give "60:00".
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

const KIB = 1024
const MIB = KIB * KIB

/** "900 B", "12 KB" or "1,4 MB" */
export function formatFileSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes < 0) return ''
  if (bytes < KIB) return `${bytes} B`
  if (bytes < MIB) return `${Math.max(1, Math.round(bytes / KIB))} KB`
  return `${(bytes / MIB).toFixed(1).replace('.', ',')} MB`
}
