/*
 * Fills a demo firm with absences placed around the current day, so that the calendar has
 * something to show whenever the demo is set up. Planned entries count from this week's Monday,
 * the sickness from today. People are found by their demo logins, so their accounts must exist
 * before this runs.
 */
import { addDays, todayIso, weekdayOf, type AbsenceKind } from '@vandrel/shared'
import { demoPeople } from '../accounts/demoPeople'
import { findByLogin } from '../accounts/tokens'
import type { Demo } from '../core/subject'
import { addAbsence, type StoredAbsence } from './absences'
import { changeLeaveAccount } from './balances'
import { FULL_TIME, profiles } from './rules'

/** On any day somebody is on leave and somebody sick, and one request waits. */
export function addDemoAbsences({ owner }: Demo) {
  const today = todayIso()
  // Sunday is 0, so adding 6 modulo 7 gives the days since Monday: Monday 1 gives 0, Wednesday 3
  // gives 2, Sunday 0 gives 6.
  const monday = addDays(today, -((weekdayOf(today) + 6) % 7))
  const idOf = (person: keyof typeof demoPeople) => findByLogin(owner.server, demoPeople[person].login)!.id
  const [miriam, leyla, jonas, henrik, emma] = [
    idOf('owner'),
    idOf('admin'),
    idOf('member'),
    idOf('secondFactor'),
    idOf('newcomer'),
  ]

  /** `first` and `last` count from this week's Monday. */
  function plan(
    userId: string,
    kind: AbsenceKind,
    first: number,
    last: number,
    details: Partial<StoredAbsence> = {},
  ) {
    // Past leave was decided 18 days before its start, future leave 18 days before this Monday,
    // which keeps the decision in the past.
    const decision = {
      decidedBy: owner.account.name,
      decidedAt: `${addDays(monday, Math.min(first, 0) - 18)}T09:30:00.000Z`,
    }
    const [start, end] = [addDays(monday, first), addDays(monday, last)]
    // A status in `details` replaces `approved` and drops the decision, so the waiting request
    // names nobody who decided it.
    addAbsence(owner, {
      userId,
      kind,
      status: 'approved',
      start,
      end,
      ...(!details.status && decision),
      ...details,
    })
  }

  // Day 8 is next week's Tuesday, so this leave covers today on whichever weekday the demo starts.
  plan(henrik, 'vacation', 0, 8, { substituteId: leyla })
  plan(jonas, 'vacation', -56, -45)
  plan(jonas, 'comp_time', 11, 11, { note: 'Ausgleich für die Montage am Samstag' })
  plan(jonas, 'vacation', 21, 25, { status: 'requested', note: 'Umzug', substituteId: henrik })
  plan(leyla, 'vacation', -84, -74)
  plan(leyla, 'vacation', 14, 17)
  plan(miriam, 'vacation', -119, -108)
  plan(miriam, 'training', 10, 10, { note: 'Innung: E-Rechnung im Handwerk' })
  plan(miriam, 'vacation', 22, 24, { endHalf: true })
  plan(emma, 'training', 14, 18, { note: 'Maschinenlehrgang' })
  addAbsence(owner, {
    userId: emma,
    kind: 'sick',
    status: 'reported',
    start: addDays(today, -1),
    end: addDays(today, 2),
    certificateStatus: 'pending',
  })

  const year = Number(today.slice(0, 4))
  profiles(owner).put({ ...FULL_TIME, id: leyla, weekdays: [1, 2, 3, 4] })
  changeLeaveAccount(owner, jonas, year, { carryoverDays: 2, carryoverExpires: `${year}-03-31` })
}
