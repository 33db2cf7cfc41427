/*
 * Works out who is away on which days. teamRange joins the staff, their working days and holidays
 * with the absences of a stretch and counts the people away on each day. alsoAway and absentToday
 * both call it and pick from its result, one for a warning about planned leave, the other for
 * today's list, so a change to its overlaps, people or items reaches them too.
 */
import { ABSENCE_KINDS, eachDay, formatIsoDate, holidayOn, isWeekend, todayIso } from '@vandrel/shared'
import type { TeamAbsenceRange, TodayAbsentEntry } from '@vandrel/shared/wire/absences'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { absencesBetween, countedDays, HALF_DAY, holds, isHalfOn, lastDayOf, type Stretch } from './absences'
import { policyOf, profileOf, staffOf, stateOf, workdayTest } from './rules'

/** The caller comes first, then the others by name. Whoever plans to be away overlaps with nobody but the others. */
export function teamRange(session: Session, from: string, to: string, plannerId?: string): TeamAbsenceRange {
  const { overlapWarnAt, teamVisibility } = policyOf(session)
  const days = eachDay(from, to)
  const firmState = stateOf(session)
  const holidaysOf = (state: string) =>
    days.flatMap((date) => {
      const name = holidayOn(date, state)
      return name ? [{ date, name }] : []
    })
  // Somebody without a last day is taken to stay until the end of the stretch.
  const staff = staffOf(session, from)
    .map(({ id, name, lastDay = to }) => {
      const isWorkday = workdayTest(session, id)
      return {
        userId: id,
        name,
        isMe: id === session.account.id,
        lastDay,
        // From the day after their last one a person no longer works here, so they neither count
        // as away nor make a day crowded.
        works: (day: string) => day <= lastDay && isWorkday(day),
        state: stateOf(session, profileOf(session, id)),
      }
    })
    .sort((one, other) => Number(other.isMe) - Number(one.isMe) || one.name.localeCompare(other.name, 'de'))
  const items = absencesBetween(session, from, to)

  function overlapOn(date: string) {
    // A set, because two entries of one person on the same day must count once.
    const awayIds = new Set(
      items.filter(({ start, end }) => start <= date && date <= end).map(({ userId }) => userId),
    )
    const people = staff
      .filter(({ userId, works }) => userId !== plannerId && awayIds.has(userId) && works(date))
      .map(({ name }) => ({ name }))
    return { date, count: people.length, warn: people.length >= overlapWarnAt, people }
  }

  // The function works and the fields state and lastDay are for the calculation only and are taken
  // out of the answer. Days after somebody's last one come out as nonWorkdays, but weekends are
  // left out. A person gets holidays of their own only where their state differs from the firm's.
  return {
    from,
    to,
    people: staff.map(({ works, state, lastDay: _lastDay, ...person }) => ({
      ...person,
      nonWorkdays: days.filter((day) => !works(day) && !isWeekend(day)),
      ...(state !== firmState && { holidays: holidaysOf(state) }),
    })),
    items,
    holidays: holidaysOf(firmState),
    overlaps: days.map(overlapOn).filter(({ count }) => count > 0),
    canManage: isAdminRole(session.role),
    visibility: teamVisibility,
  }
}

/** Who else is away on the first working day of somebody's leave on which too few would be left. */
export function alsoAway(session: Session, leave: Stretch): string | undefined {
  const workdays = new Set(countedDays(session, leave).map(({ day }) => day))
  const { overlapWarnAt } = policyOf(session)
  const { overlaps, items } = teamRange(session, leave.start, lastDayOf(leave), leave.userId)
  // The one added is the person who asks, whom teamRange left out as planner. With overlapWarnAt
  // at 3, two colleagues away are enough. Days that the leave doesn't count, such as days off, are
  // passed over.
  const crowded = overlaps.find(({ date, count }) => count + 1 >= overlapWarnAt && workdays.has(date))
  if (!crowded) return undefined
  const { date, people } = crowded
  const onThatDay = items.filter(({ start, end }) => start <= date && date <= end)
  // True only if the person has an entry on that day and none of their entries there holds. One
  // that holds is enough to drop the mark.
  const isOnlyAsked = (name: string) => {
    const own = onThatDay.filter(({ person }) => person.name === name)
    return own.length > 0 && !own.some(holds)
  }
  const names = people.map(({ name }) => (isOnlyAsked(name) ? `${name} (beantragt)` : name)).join(', ')
  return `Am ${formatIsoDate(date)} auch weg: ${names}`
}

/** One line for each person who is away today. */
export function absentToday(session: Session): TodayAbsentEntry[] {
  const { people, items } = teamRange(session, todayIso(), todayIso())
  return people.flatMap(({ userId, name, isMe }) => {
    // Takes the first entry that holds and skips the others, which keeps it to one line a person.
    // Whoever has none falls out through the empty list.
    const absence = items.find((item) => item.userId === userId && holds(item))
    if (!absence) return []
    return [
      {
        userId,
        name,
        isMe,
        label: ABSENCE_KINDS[absence.kind].label + (isHalfOn(absence, todayIso()) ? HALF_DAY : ''),
        until: absence.openEnded ? null : absence.end,
      },
    ]
  })
}
