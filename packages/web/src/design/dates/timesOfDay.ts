import { isIsoDate } from './isoDates'

/* Times of day travel as HH:MM, a day with its time as YYYY-MM-DDTHH:MM. */

const DAY_MINUTES = 24 * 60

export const isTimeValue = (text: string | null | undefined): boolean =>
  /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(text ?? '')

/** Minutes since midnight; NaN for what is no time. */
export function timeToMinutes(time: string | null | undefined): number {
  return isTimeValue(time) ? Number(time!.slice(0, 2)) * 60 + Number(time!.slice(3)) : NaN
}

export function minutesToTime(minutes: number): string {
  const ofDay = ((Math.round(minutes) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${twoDigits(Math.floor(ofDay / 60))}:${twoDigits(ofDay % 60)}`
}

/** Reads what people type into a time field: 9, 930, 9.30 Uhr, jetzt. */
export function parseTimeInput(typed: string, now = new Date()): string | null {
  const text = typed
    .trim()
    .toLowerCase()
    .replace(/(?:uhr|h)$/, '')
    .trimEnd()
  if (text === 'jetzt') return minutesToTime(now.getHours() * 60 + now.getMinutes())

  const [, hours, minutes = '00'] =
    /^(\d{1,2})\s*[:.,]\s*(\d{2})$/.exec(text) ?? /^(\d{1,2}?)(\d{2})?$/.exec(text) ?? []
  const time = `${hours?.padStart(2, '0')}:${minutes}`
  return isTimeValue(time) ? time : null
}

/** The times on the grid of a step, counted from midnight, within the bounds. */
export function timeSlots(step = 15, min?: string | null, max?: string | null): string[] {
  const distance = Math.min(720, Math.max(1, Math.round(step)))
  const start = isTimeValue(min) ? timeToMinutes(min) : 0
  const end = isTimeValue(max) ? timeToMinutes(max) : DAY_MINUTES - 1
  const slots: string[] = []
  for (let at = Math.ceil(start / distance) * distance; at <= end; at += distance)
    slots.push(minutesToTime(at))
  return slots
}

/** The slot closest to a time, the earlier one of two equals; -1 only for an empty list. */
export function nearestSlotIndex(slots: readonly string[], time: string | null | undefined): number {
  if (slots.length === 0) return -1
  const wanted = timeToMinutes(time)
  const distance = (index: number) => Math.abs(timeToMinutes(slots[index]) - wanted)
  return slots.reduce((nearest, _slot, index) => (distance(index) < distance(nearest) ? index : nearest), 0)
}

export function splitDateTime(value: string | null | undefined): { date: string; time: string } {
  const [date = '', time = ''] = (value ?? '').split('T')
  const minutes = time.slice(0, 5)
  return { date: isIsoDate(date) ? date : '', time: isTimeValue(minutes) ? minutes : '' }
}

export const joinDateTime = (date: string, time: string): string =>
  isIsoDate(date) && isTimeValue(time) ? `${date}T${time}` : ''
