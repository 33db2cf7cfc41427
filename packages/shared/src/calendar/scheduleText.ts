/*
 * Words a schedule as a short German phrase, with one branch for each kind of cadence.
 */
import type { ScheduleCadence } from '../wire/schedules'
import { GERMAN_WEEKDAYS } from './dates'

/** Monday first: it is day 1 of a schedule. */
export const WEEKDAYS: readonly string[] = [...GERMAN_WEEKDAYS.slice(1), GERMAN_WEEKDAYS[0]]

/** "Jeden Mittwoch um 07:30" */
export function scheduleText({ kind, time, weekday, day }: ScheduleCadence): string {
  const at = `um ${time}`
  switch (kind) {
    case 'daily':
      return `Täglich ${at}`
    case 'weekdays':
      return `Werktags ${at}`
    case 'weekly':
      // Clamped to 1–7, then shifted to index 0–6: 9 gives the last day, while 0 or a missing
      // weekday gives Monday.
      return `Jeden ${WEEKDAYS[Math.min(7, Math.max(1, weekday ?? 1)) - 1]} ${at}`
    case 'monthly':
      return `Monatlich am ${day ?? 1}. ${at}`
  }
}
