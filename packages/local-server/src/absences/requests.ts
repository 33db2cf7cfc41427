/*
 * Turns raw request values into checked days, numbers, years and people for the absence routes.
 * The readers return a usable value or throw a refusal, so a route can go on without checking
 * again. Those for days build on one another, from an optional day to a whole stretch.
 */
import { ABSENCE_POLICY_DEFAULTS, countCalendarDays, parseIsoDay } from '@vandrel/shared'
import type { Session } from '../core/session'
import { isAdminRole, type Account } from '../core/tenants'
import type { Input } from '../http/input'
import { forbidden, invalid, notFound } from '../http/refusal'
import { staffOf } from './rules'

/* What the routes of absences read from a request. */

const LONGEST_DAYS = 400

/** What is asked for in advance; sickness is reported. */
export const PLANNED_KINDS = ABSENCE_POLICY_DEFAULTS.approvalKinds

/** A flag travels only when it is set, in a query as a word. */
export const isSet = (input: Input, name: string) => String(input.values[name]) === 'true'

export function optionalDay(input: Input, name: string): string | null {
  const day = input.date(name)
  // Days compare as text: `1900-01-01` sorts after `1900` and passes, `2200-01-01` sorts after
  // `2200` and is refused.
  if (day && (!parseIsoDay(day) || day < '1900' || day > '2200'))
    throw invalid(name, 'Das Datum ist ungültig.')
  return day
}

export function requiredDay(input: Input, name: string): string {
  const day = optionalDay(input, name)
  if (!day) throw invalid(name, 'Das Datum fehlt.')
  return day
}

/**
 * A stretch of one day passes, since only an earlier end is refused. `path` is the field that gets
 * the blame.
 */
export function checkStretch(start: string, end: string, path: string) {
  if (end < start) throw invalid(path, 'Das Ende liegt vor dem Beginn.')
  if (countCalendarDays(start, end) > LONGEST_DAYS) throw invalid(path, 'Der Zeitraum ist zu lang.')
}

export function readStretch(input: Input, first: string, last: string) {
  const [start, end] = [requiredDay(input, first), requiredDay(input, last)]
  checkStretch(start, end, last)
  return { start, end }
}

export function readNumber(input: Input, name: string, min: number, max: number): number {
  const value = input.values[name]
  // Both bounds are allowed, and so are fractions such as half days. A number sent as text is
  // refused.
  if (typeof value !== 'number' || value < min || value > max) {
    throw invalid(name, `Bitte eine Zahl zwischen ${min} und ${max}.`)
  }
  return value
}

/**
 * The current year stands in only for a missing value; an empty text fails the pattern.
 */
export function readYear(text = String(new Date().getFullYear())): number {
  if (!/^\d{4}$/.test(text)) throw invalid('year', 'Das Jahr ist ungültig.')
  return Number(text)
}

/** The caller, or the colleague whom a manager names. */
export function personMeant(session: Session, userId: string | null | undefined): Account {
  if (!userId || userId === session.account.id) return session.account
  if (!isAdminRole(session.role)) throw forbidden()
  // Guests aren't among the staff, so naming one ends as not found.
  const person = staffOf(session).find(({ id }) => id === userId)
  if (!person) throw notFound('Diese Person gehört nicht zu Deiner Firma.')
  return person
}
