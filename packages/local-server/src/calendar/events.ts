import {
  addDays,
  addMonths,
  daysBetween,
  firstNameOf,
  formatIsoDate,
  inGermanLetters,
  initials,
  parseIsoDay,
  todayIso,
} from '@vandrel/shared'
import type { CalendarEvent, CalendarEventInput, EventRecurrence } from '@vandrel/shared/wire/calendar'
import { ownCaseId, visibleWithCase } from '../cases/cases'
import { firmTable, type Session } from '../core/session'
import { groups } from '../groups/groups'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { colleaguesOf } from '../people/colleagues'

/** Times are kept as the wall clock shows them, without a zone: a series stays at its hour when the clocks change. */
export interface StoredEvent extends Omit<CalendarEvent, 'outlookId'> {
  ownerId: string
}

const FORM_OF_ADDRESS =
  /^(?:(?:frau|fr\.|herrn?|hrn?\.|dr\.?|med\.?|prof\.?|ra(?:in)?|rechtsanw(?:alt|ältin))\s+)+/

/** Few keyboards have the letters of "Yıldız". */
const typed = (name: string) => inGermanLetters(name.trim().toLowerCase())

const plain = (name: string) => typed(name).replace(/^@/, '').replace(FORM_OF_ADDRESS, '')

/** Meant are commas, but "Jonas und Leyla" are two as well, and a mail program writes "Jonas Brand <jonas@firma.de>". */
const SEPARATOR = /[,;/&+<>]| u(?:nd|\.) /i

const lastNameOf = (name: string) => name.trim().split(/\s+/).at(-1)!

/** "Jonas", "RA Brand" or "JB". */
const shortNamesOf = (name: string) => [firstNameOf(name), lastNameOf(name), initials(plain(name))]

/** Whose calendar an event stands in: its maker's, and that of each colleague who is named, alone or as a group. */
export function takesPart(session: Session) {
  const { id, email, name } = session.account
  const shortNames = colleaguesOf(session).flatMap(({ account }) => [...new Set(shortNamesOf(account.name))])
  const isUnique = (one: string) => shortNames.filter((other) => other === one).length === 1
  const ownGroups = groups(session).list(({ userIds }) => userIds.includes(id))
  const names =
    session.role === 'guest'
      ? []
      : [email, name, ...shortNamesOf(name).filter(isUnique), ...ownGroups.map((group) => group.name)]
  const called = new Set(names.flatMap((one) => (one ? plain(one) : [])))
  const lastName = typed(lastNameOf(name))
  /** Without "Herr" or "RA" it is as often a customer's: "Brand & Söhne". */
  const isLastNameAlone = (one: string) => one === lastName && one !== typed(name)
  return ({ ownerId, attendees }: Pick<StoredEvent, 'ownerId' | 'attendees'>) =>
    ownerId === id ||
    attendees
      .join(',')
      .split(SEPARATOR)
      .some((attendee) => called.has(plain(attendee)) && !isLastNameAlone(typed(attendee)))
}

/** An event is theirs who take part, and of a project also theirs who see that one. */
export const events = firmTable<StoredEvent>('calendarEvents', {
  missing: 'Diesen Termin gibt es nicht mehr.',
  visibleTo(session) {
    const [isOfVisibleCase, isTheirs] = [visibleWithCase(session), takesPart(session)]
    return (event) => isTheirs(event) || (event.caseId !== null && isOfVisibleCase(event))
  },
})

export const describeEvent = ({ ownerId: _owner, ...event }: StoredEvent): CalendarEvent => event

const RECURRENCES: EventRecurrence[] = ['none', 'daily', 'weekly', 'monthly', 'yearly']
const WALL_TIME = /^(.{10})T([01]\d|2[0-3]):[0-5]\d$/

/** A real day, and far enough from the calendar's ends to reckon with. */
export const isUsableDay = (day: string) => parseIsoDay(day) !== null && day >= '1900' && day < '3000'

function readMoment(input: Input, name: string, label: string, allDay: boolean) {
  const value = input.text(name, { label })
  if (!isUsableDay(allDay ? value : (WALL_TIME.exec(value)?.[1] ?? '')))
    throw invalid(name, `${label} ist ungültig.`)
  return value
}

function readReminder({ values: { reminderMinutes = null } }: Input) {
  if (reminderMinutes === null) return null
  if (typeof reminderMinutes === 'number' && Number.isSafeInteger(reminderMinutes) && reminderMinutes >= 0)
    return reminderMinutes
  throw invalid('reminderMinutes', 'Die Erinnerung ist ungültig.')
}

/** Who takes part may change an event `before` of a project that is closed to them: it stays there. */
export function readEvent(session: Session, input: Input, before?: StoredEvent): CalendarEventInput {
  const allDay = input.has('allDay') && input.flag('allDay')
  const start = readMoment(input, 'start', 'Der Beginn', allDay)
  const end = readMoment(input, 'end', 'Das Ende', allDay)
  if (allDay ? end < start : end <= start) throw invalid('end', 'Das Ende muss nach dem Beginn liegen.')

  const recurrence = input.oneOf('recurrence', RECURRENCES, 'none')
  const recurrenceUntil = recurrence === 'none' ? null : input.date('recurrenceUntil')
  if (recurrenceUntil && recurrenceUntil < start.slice(0, 10))
    throw invalid('recurrenceUntil', 'Das liegt vor dem ersten Termin.')

  const caseId = input.optionalText('caseId')
  return {
    title: input.text('title', { label: 'Der Titel', max: 250 }),
    allDay,
    start,
    end,
    location: input.optionalText('location', { label: 'Der Ort', max: 250 }),
    caseId: caseId === before?.caseId ? caseId : ownCaseId(session, caseId),
    attendees: input.has('attendees') ? input.texts('attendees') : [],
    reminderMinutes: readReminder(input),
    recurrence,
    recurrenceUntil,
  }
}

/** "30.12.2026, 09:00 Uhr", or the day alone. */
export function spokenMoment(moment: string) {
  const [day = '', time] = moment.split('T')
  return `${formatIsoDate(day)}${time ? `, ${time} Uhr` : ''}`
}

/** Days from the event's first day to its last. */
export const extraDaysOf = ({ start, end }: StoredEvent) => daysBetween(start.slice(0, 10), end.slice(0, 10))

/** The first days of all times that the event takes place and touches the days `from` to `to`. */
export function occurrences(event: StoredEvent, from: string, to: string): string[] {
  const first = event.start.slice(0, 10)
  const last = event.recurrenceUntil && event.recurrenceUntil < to ? event.recurrenceUntil : to
  const lead = daysBetween(first, from) - extraDaysOf(event)
  const days: string[] = []
  // Begins just before the range, not at the start of a series that may have run for years.
  for (let turn = Math.max(0, Math.floor(lead / LONGEST_TURN[event.recurrence])); ; turn++) {
    const day = dayOfTurn(first, event.recurrence, turn)
    if (!day || day > last) return days
    if (daysBetween(first, day) >= lead) days.push(day)
  }
}

/** When it takes place next, or did when it is over: a series began long ago. */
export const nextDayOf = (event: StoredEvent) =>
  occurrences(event, todayIso(), addDays(todayIso(), 366))[0] ?? event.start.slice(0, 10)

/** The next time in words, with the screen that shows it. */
export const describeNext = (event: StoredEvent) => {
  const day = nextDayOf(event)
  return { when: spokenMoment(day + event.start.slice(10)), href: `/kalender?ansicht=tag&ab=${day}` }
}

export const isOver = (event: StoredEvent) => addDays(nextDayOf(event), extraDaysOf(event)) < todayIso()

const LONGEST_TURN = { none: Infinity, daily: 1, weekly: 7, monthly: 31, yearly: 366 }

/** A month that is too short takes the event on its last day. */
export function dayOfTurn(first: string, recurrence: EventRecurrence, turn: number): string | null {
  if (recurrence === 'none') return turn === 0 ? first : null
  if (recurrence === 'daily' || recurrence === 'weekly')
    return addDays(first, turn * LONGEST_TURN[recurrence])
  return addMonths(first, turn * (recurrence === 'yearly' ? 12 : 1))
}
