/*
 * Turns calendar items into the text of an iCalendar file. For each item the caller's `eventOf`
 * may supply the stored event, which adds place, status and alarm; the lines are then escaped,
 * folded and joined.
 */
import { addDays } from '@vandrel/shared'
import type { CalendarEvent, CalendarItem } from '@vandrel/shared/wire/calendar'

/* Writes iCalendar (RFC 5545). Times are "floating": they mean the wall clock wherever the calendar is read. */

const LONGEST_LINE_BYTES = 75

/**
 * Backslashes are escaped before line breaks, or the backslash of a new `\n` would be doubled.
 * Other control characters come last, because a line break is one too and would turn into a blank.
 */
const text = (value: string) =>
  value
    .replace(/[\\;,]/g, '\\$&')
    .replace(/\r\n?|\n/g, '\\n')
    .replace(/\p{Cc}/gu, ' ')

/**
 * "2026-12-30T09:00" becomes "20261230T0900"; `moment` adds the seconds.
 */
const compact = (moment: string) => moment.replace(/[-:]/g, '')
const moment = (name: string, value: string) =>
  value.includes('T') ? `${name}:${compact(value.slice(0, 16))}00` : `${name};VALUE=DATE:${compact(value)}`

/** A long line goes on in the next, after a blank; never inside a character. */
function fold(line: string): string {
  let folded = ''
  let bytes = 0
  for (const character of line) {
    const size = Buffer.byteLength(character)
    if (bytes + size > LONGEST_LINE_BYTES) {
      folded += '\r\n '
      // The blank that opens a continued line counts towards its 75 bytes.
      bytes = 1
    }
    folded += character
    bytes += size
  }
  return folded
}

function linesOf(item: CalendarItem, stamp: string, event?: CalendarEvent): string[] {
  // DTEND is exclusive, so an all-day item without an end closes on the next day. A timed one gets
  // no DTEND.
  const end = item.end ?? (item.allDay ? addDays(item.start, 1) : undefined)
  return [
    'BEGIN:VEVENT',
    `UID:${text(item.id)}@vandrel`,
    `DTSTAMP:${stamp}`,
    moment('DTSTART', item.start),
    ...(end ? [moment('DTEND', end)] : []),
    `SUMMARY:${text(item.title)}`,
    ...(event?.location ? [`LOCATION:${text(event.location)}`] : []),
    ...(!event && item.detail ? [`DESCRIPTION:${text(item.detail)}`] : []),
    ...(event?.status === 'proposed' ? ['STATUS:TENTATIVE'] : []),
    ...(event?.reminderMinutes == null
      ? []
      : [
          'BEGIN:VALARM',
          'ACTION:DISPLAY',
          `DESCRIPTION:${text(item.title)}`,
          `TRIGGER:-PT${event.reminderMinutes}M`,
          'END:VALARM',
        ]),
    'END:VEVENT',
  ]
}

export function writeIcs(
  name: string,
  items: readonly CalendarItem[],
  eventOf: (item: CalendarItem) => CalendarEvent | undefined,
): string {
  // Unlike the floating event times, this stamp is UTC and ends in "Z".
  const stamp = `${compact(new Date().toISOString().slice(0, 19))}Z`
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Vandrel//Kalender//DE',
    `X-WR-CALNAME:${text(name)}`,
    ...items.flatMap((item) => linesOf(item, stamp, eventOf(item))),
    'END:VCALENDAR',
  ]
  return lines.map((line) => `${fold(line)}\r\n`).join('')
}
