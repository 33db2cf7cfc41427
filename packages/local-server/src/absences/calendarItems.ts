import { ABSENCE_KINDS, addDays, isSickKind } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { absencesBetween, HALF_DAY, holds, isHalfOn } from './absences'

export const teamCalendarPath = (day: string) => `/kalender?ansicht=team&ab=${day}`

/** A paper alone changes neither the team calendar nor a leave account, however often it is approved. */
export const COUNTS_LATER = 'Zählt erst mit dem Eintrag im Team-Kalender'

/**
 * Who is away on the days from..to, as entries of the caller's calendar. Devices keep that after the logout, so it
 * names no sickness, and tells a manager no more than any colleague: the team view has the rest.
 */
export function absenceItems(session: Session, from: string, to: string): CalendarItem[] {
  const asColleague: Session = isAdminRole(session.role) ? { ...session, role: 'member' } : session
  return absencesBetween(asColleague, from, to)
    .filter(holds)
    .map(({ id, person, kind, start, end, ...halves }) => ({
      id: `absence:${id}`,
      refId: id,
      kind: 'absence',
      source: 'zandro',
      title: [
        `${person.name} · ${ABSENCE_KINDS[isSickKind(kind) ? 'absent' : kind].label}`,
        start === end && isHalfOn({ start, end, ...halves }, start) ? HALF_DAY : '',
      ].join(''),
      start,
      end: addDays(end, 1),
      allDay: true,
      href: teamCalendarPath(start),
      overdue: false,
      tone: 'info',
    }))
}
