import { ABSENCE_KINDS, addDays } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import type { Session } from '../core/session'
import { absencesBetween, holds } from './absences'

export const teamCalendarPath = (day: string) => `/kalender?ansicht=team&ab=${day}`

/** Who is away on the days from..to, as entries of the caller's calendar. */
export function absenceItems(session: Session, from: string, to: string): CalendarItem[] {
  return absencesBetween(session, from, to)
    .filter(holds)
    .map(({ id, person, kind, start, end }) => ({
      id: `absence:${id}`,
      refId: id,
      kind: 'absence',
      source: 'zandro',
      title: `${person.name} · ${ABSENCE_KINDS[kind].label}`,
      start,
      end: addDays(end, 1),
      allDay: true,
      href: teamCalendarPath(start),
      overdue: false,
      tone: 'info',
    }))
}
