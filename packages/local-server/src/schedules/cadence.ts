import { addDays, todayIso, weekdayOf } from '@vandrel/shared'
import type { ScheduleCadence } from '@vandrel/shared/wire/schedules'

const MINUTE_MS = 60_000

const berlinClock = new Intl.DateTimeFormat('sv-SE', {
  timeZone: 'Europe/Berlin',
  dateStyle: 'short',
  timeStyle: 'medium',
})

/** What a clock in Berlin shows, read as if it were UTC. */
const berlinWallTime = (moment: number) => Date.parse(`${berlinClock.format(moment).replace(' ', 'T')}Z`)

/** A timestamp in the office's own time, for screens that show its hours as they stand: "2026-03-02T09:14:05+01:00". */
export function berlinTimestamp(moment = Date.now()): string {
  const wall = berlinWallTime(moment)
  const hoursAhead = Math.round((wall - moment) / (60 * MINUTE_MS))
  return `${new Date(wall).toISOString().slice(0, 19)}+0${hoursAhead}:00`
}

/** The moment at which a clock in Berlin shows this day and time. */
function berlinMoment(day: string, time: string): number {
  const wanted = Date.parse(`${day}T${time}:00Z`)
  const guess = wanted - (berlinWallTime(wanted) - wanted)
  return guess - (berlinWallTime(guess) - wanted) // the clocks may change between the two
}

const lastDayOfMonth = (day: string) =>
  new Date(Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)), 0)).getUTCDate()

function isDueOn({ kind, weekday = 1, day: dayOfMonth = 1 }: ScheduleCadence, day: string): boolean {
  const ofWeek = weekdayOf(day) || 7
  switch (kind) {
    case 'daily':
      return true
    case 'weekdays':
      return ofWeek <= 5
    case 'weekly':
      return ofWeek === weekday
    case 'monthly':
      return Number(day.slice(8)) === Math.min(dayOfMonth, lastDayOfMonth(day))
  }
}

/** The first run after `now`. */
export function nextRun(cadence: ScheduleCadence, now = Date.now()): string {
  let day = todayIso(new Date(now - 24 * 60 * MINUTE_MS)) // the server's own day may be ahead of Berlin's
  for (;;) {
    const moment = isDueOn(cadence, day) ? berlinMoment(day, cadence.time) : 0
    if (moment > now) return new Date(moment).toISOString()
    day = addDays(day, 1)
  }
}
