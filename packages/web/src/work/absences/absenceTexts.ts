/*
 * Turns kinds, day counts and dates of absences into short German texts for labels and hints.
 * Kinds are resolved by absenceKindOf, so tones and bar labels share one fallback. Numbers go
 * through formatDays and short dates through dayAndMonth, and the longer labels are put together
 * from these. Nothing here keeps state; only the default year of absenceRangeLabel reads the
 * clock.
 */
import {
  ABSENCE_KINDS,
  daysBetween,
  formatComingDay,
  formatIsoDate,
  GERMAN_WEEKDAYS,
  weekdayOf,
  type AbsenceKind,
  type AbsenceKindDef,
} from '@vandrel/shared'
import type { Absence, CarryoverStatus } from '@vandrel/shared/wire/absences'

/** Why there are no absences to see. */
export const NO_ABSENCES = {
  guest: 'Mit einem Gastzugang siehst Du keine Abwesenheiten.',
  personal: 'In Deinem privaten Bereich gibt es keine Abwesenheiten.',
}

export const VISIBILITY_HINTS = {
  vacation_visible: 'Kollegen sehen: Urlaub · alles andere nur „abwesend“',
  absent_only: 'Kollegen sehen bei allen nur „abwesend“',
}

export const carryoverStatusLabels: Readonly<Record<CarryoverStatus, string>> = {
  none: '–',
  open: 'offen',
  used: 'genommen',
  forfeit_unclear: 'Verfall ungeklärt',
  forfeit_documented: 'verfallen (Hinweis dokumentiert)',
}

/** A kind that a newer server brings shows as "Abwesend". */
export const absenceKindOf = (kind: string): AbsenceKindDef =>
  ABSENCE_KINDS[Object.hasOwn(ABSENCE_KINDS, kind) ? (kind as AbsenceKind) : 'absent']

export const absenceTone = (kind: string) => absenceKindOf(kind).tone

/** 12, 2,5 or 1,33 */
export const formatDays = (days: number) => String(Math.round(days * 100) / 100).replace('.', ',')

/**
 * The singular is for exactly 1; 0.5 gives "0,5 Tage" and 0 gives "0 Tage".
 */
export const dayCount = (days: number) => `${formatDays(days)} ${days === 1 ? 'Tag' : 'Tage'}`

export const workdayCount = (days: number) =>
  `${formatDays(days)} ${days === 1 ? 'Arbeitstag' : 'Arbeitstage'}`

/** "31.03." */
export const dayAndMonth = (day: string) => formatIsoDate(day).slice(0, 6)

/**
 * An index without a weekday name gives an empty text instead of an error.
 */
export const shortWeekday = (day: string) => GERMAN_WEEKDAYS[weekdayOf(day)]?.slice(0, 2) ?? ''

/** "09.03.–13.03."; days of other years keep their year. */
export function absenceRangeLabel(from: string, to: string, year = new Date().getFullYear()): string {
  // Each end is judged by itself: with 2026 as the year, 2026-12-30 to 2027-01-02 reads
  // "30.12.–02.01.2027".
  const write = (day: string) => (day.startsWith(`${year}-`) ? dayAndMonth(day) : formatIsoDate(day))
  return from === to ? write(from) : `${write(from)}–${write(to)}`
}

/** "Jonas Brand: Urlaub, beantragt, 09.03.–13.03." */
export function absenceBarLabel({ kind, status, start, end, openEnded }: Absence, name?: string): string {
  const what = `${absenceKindOf(kind).label}${status === 'requested' ? ', beantragt' : ''}`
  // An open-ended absence shows its start only, since its end value is not a date to rely on as
  // the last day.
  const when = openEnded ? `ab ${absenceRangeLabel(start, start)}, Ende offen` : absenceRangeLabel(start, end)
  return `${name ? `${name}: ` : ''}${what}, ${when}`
}

/** " bis Mo" within a week, " bis 24.03." after that, and nothing for an absence that ends today. */
export function untilText(until: string | null, today: string): string {
  // ISO days sort like dates when compared as text, so no parsing is needed.
  if (!until || until <= today) return ''
  // Seven days ahead has the same weekday name as today, so a name alone is clear only up to six.
  return ` bis ${daysBetween(today, until) < 7 ? shortWeekday(until) : formatComingDay(until, today)}`
}
