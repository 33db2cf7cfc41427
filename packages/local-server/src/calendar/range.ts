/*
 * Gathers what a calendar shows between two days: events, open deadlines, tasks and to-dos,
 * planned jobs and absences. Each source is turned into the same item shape, then `calendarRange`
 * merges and sorts them. With a `caseId` the sources narrow to that project, and those that belong
 * to a person alone drop out. `eventItems` also stands on its own, as the reminders work from it.
 */
import { addDays, formatEur, todayIso } from '@vandrel/shared'
import type { CalendarItem, CalendarRange } from '@vandrel/shared/wire/calendar'
import { absenceItems } from '../absences/calendarItems'
import { automationSettings } from '../automations/settings'
import type { Session } from '../core/session'
import { caseNameOf, deadlinePath, deadlines } from '../deadlines/deadlines'
import { documents } from '../documents/documents'
import { doerOf, todos } from '../notes/todos'
import { schedules } from '../schedules/schedules'
import { openTasks } from '../tasks/tasks'
import { events, extraDaysOf, occurrences, takesPart, type StoredEvent } from './events'

/**
 * Both days are inclusive ISO dates and are compared as strings.
 */
export interface Selection {
  from: string
  to: string
  /** The calendar of this project, in place of the person's own. */
  caseId?: string | null
}

/**
 * Spread first into an item, so that fields named after it, such as `overdue` and `tone`, can
 * override it.
 */
const OWN = { source: 'zandro', overdue: false, tone: 'info' } as const

/**
 * An all-day start such as "2026-03-09" is a prefix of "2026-03-09T08:00" and so sorts before the
 * timed items of its day.
 */
const byStart = (a: CalendarItem, b: CalendarItem) => a.start.localeCompare(b.start)

/**
 * Makes the item for one occurrence; `day` is the first day of that occurrence, not of the series.
 */
function eventOn(day: string, event: StoredEvent): CalendarItem {
  const { id, title, allDay, recurrence } = event
  // Stored all-day events end on their last day, items on the day after. One from 9 to 11 March
  // gives an `end` of 12 March. A timed event keeps its last day and takes its clock time from the
  // stored end.
  const lastDay = addDays(day, extraDaysOf(event))
  const detail = [event.status === 'proposed' && 'Vorschlag', event.location].filter(Boolean).join(' · ')
  return {
    ...OWN,
    id: recurrence === 'none' ? `event:${id}` : `event:${id}:${day}`,
    refId: id,
    kind: 'event',
    title,
    allDay,
    start: day + event.start.slice(10),
    end: allDay ? addDays(lastDay, 1) : lastDay + event.end.slice(10),
    detail: detail || undefined,
    href: `/kalender?ansicht=tag&ab=${day}`,
  }
}

/**
 * A project's calendar takes its events whoever takes part. The person's own leaves out those they
 * merely see through a project.
 */
export function eventItems(session: Session, { from, to, caseId }: Selection): CalendarItem[] {
  const isTheirs = takesPart(session)
  return events(session)
    .list((event) => (caseId ? event.caseId === caseId : isTheirs(event)))
    .flatMap((event) => occurrences(event, from, to).map((day) => eventOn(day, event)))
    .sort(byStart)
}

interface Due {
  id: string
  title: string
  documentId: string | null
}

/** Leads to where it can be finished. */
function dueOn(
  day: string,
  kind: 'deadline' | 'task',
  { id, title, documentId }: Due,
  detail: string,
  href = documentId ? `/dokument/${documentId}` : '/heute',
): CalendarItem {
  // Something due today is not overdue yet.
  const overdue = day < todayIso()
  return {
    ...OWN,
    id: `${kind}:${id}`,
    refId: id,
    kind,
    title,
    start: day,
    allDay: true,
    detail: detail || undefined,
    overdue,
    tone: overdue ? 'error' : kind === 'deadline' ? 'warning' : 'info',
    href,
    link: documentId ? { route: 'dokument', params: { id: documentId } } : undefined,
  }
}

function dueItems(session: Session, { from, to, caseId }: Selection): CalendarItem[] {
  const isInRange = (day: string) => from <= day && day <= to
  const ofDeadlines = deadlines(session)
    .where('status', 'open')
    .filter((one) => isInRange(one.dueDate) && (!caseId || one.caseId === caseId))
    .map((one) => {
      // The check against null keeps an amount of 0 in the text. The project's name is left out in
      // the project's own calendar.
      const facts = [one.amount != null && formatEur(one.amount), !caseId && caseNameOf(session, one)]
      return dueOn(one.dueDate, 'deadline', one, facts.filter(Boolean).join(' · '), deadlinePath(one))
    })
  // A task belongs to the project if either it or its document does.
  const ofTasks = openTasks(session)
    .filter(
      (task) => !caseId || [task.caseId, documents(session).get(task.documentId)?.caseId].includes(caseId),
    )
    .flatMap((task) =>
      task.dueDate && isInRange(task.dueDate) ? dueOn(task.dueDate, 'task', task, task.detail) : [],
    )
  // A to-do has no project.
  const ofTodos = todos(session)
    .where('status', 'open')
    .filter((todo) => !caseId && doerOf(todo) === session.account.id)
    .flatMap(({ id, title, dueDate }) =>
      dueDate && isInRange(dueDate)
        ? dueOn(dueDate, 'task', { id, title, documentId: null }, 'To-do', '/aufgaben')
        : [],
    )
  return [...ofDeadlines, ...ofTasks, ...ofTodos]
}

/** The next run of each job that the person has planned, unless nothing starts. */
function scheduleItems(session: Session, { from, to, caseId }: Selection): CalendarItem[] {
  if (caseId || automationSettings(session).paused) return []
  const own = schedules(session).where('ownerId', session.account.id)
  return own.flatMap(({ id, name, cadence, nextRunAt }) => {
    // The day comes from the stored next run, the hour from the cadence. A job without a next run
    // is left out.
    const day = nextRunAt && todayIso(new Date(nextRunAt))
    if (!day || day < from || day > to) return []
    const start = `${day}T${cadence.time}`
    return {
      ...OWN,
      id: `schedule:${id}`,
      refId: id,
      kind: 'schedule',
      title: name,
      start,
      allDay: false,
      href: '/zeitplan',
    }
  })
}

/**
 * The parts arrive sorted at most within themselves, hence the second sort over all of them.
 * Absences belong to no project and are asked for only in a person's own calendar.
 */
export function calendarRange(session: Session, selection: Selection): CalendarRange {
  const { from, to, caseId } = selection
  const away = caseId ? [] : absenceItems(session, from, to)
  const items = [
    ...eventItems(session, selection),
    ...dueItems(session, selection),
    ...scheduleItems(session, selection),
    ...away,
  ].sort(byStart)
  return {
    from,
    to,
    items,
    sources: [
      { id: OWN.source, label: 'Vandrel', connected: true, count: items.length },
      { id: 'outlook', label: 'Outlook', connected: false, count: 0 },
    ],
  }
}
