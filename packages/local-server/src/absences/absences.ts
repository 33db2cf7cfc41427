import { addDays, eachDay, isSickKind, todayIso, type SickNoteStatus } from '@vandrel/shared'
import type { Absence, SickNoteInfo } from '@vandrel/shared/wire/absences'
import { firmTable, type Firm, type Session } from '../core/session'
import { accounts, isAdminRole } from '../core/tenants'
import { policyOf, staffOf, workdayTest } from './rules'
import { withoutOverlaps } from './withoutOverlaps'

export interface StoredAbsence extends Pick<
  Absence,
  | 'id'
  | 'userId'
  | 'kind'
  | 'status'
  | 'start'
  | 'startHalf'
  | 'endHalf'
  | 'note'
  | 'decidedBy'
  | 'decidedAt'
  | 'decisionNote'
> {
  /** Null while nobody knows how long a sickness lasts. */
  end: string | null
  substituteId: string | null
  certificateStatus: SickNoteStatus
  certificateDocumentId: string | null
  certifiedOn?: string
  /** The last day that the certificate covers; null or missing while it covers all of them. */
  certifiedUntil?: string | null
  followUp: boolean
  accident: boolean
}

export type Stretch = Pick<StoredAbsence, 'userId' | 'start' | 'end' | 'startHalf' | 'endHalf'>

/** Approved or reported: the person is really away. */
export const holds = ({ status }: Pick<Absence, 'status'>) => status === 'approved' || status === 'reported'

export const isLive = (absence: StoredAbsence) => holds(absence) || absence.status === 'requested'

const knowsAll = ({ account, role }: Session, { userId }: StoredAbsence) =>
  userId === account.id || isAdminRole(role)

export const NO_SUCH_ABSENCE = 'Diesen Eintrag gibt es nicht mehr.'

/** Requests and refusals stay between the person and those who decide. */
export const absences = firmTable<StoredAbsence>('absences', {
  missing: NO_SUCH_ABSENCE,
  visibleTo: (session) => (absence) =>
    session.role !== 'guest' && (holds(absence) || knowsAll(session, absence)),
})

type Essentials = Pick<StoredAbsence, 'userId' | 'kind' | 'status' | 'start' | 'end'>

export const addAbsence = (firm: Firm, details: Essentials & Partial<StoredAbsence>) =>
  absences(firm).add({
    startHalf: false,
    endHalf: false,
    note: '',
    substituteId: null,
    decidedBy: null,
    decidedAt: null,
    decisionNote: null,
    certificateStatus: 'none',
    certificateDocumentId: null,
    followUp: false,
    accident: false,
    ...details,
  })

/** A sickness without an end lasts until today. */
export const lastDayOf = ({ start, end }: Pick<Stretch, 'start' | 'end'>) =>
  end ?? (start > todayIso() ? start : todayIso())

export const touches = (stretch: Stretch, from: string, to: string) =>
  stretch.start <= to && lastDayOf(stretch) >= from

export const isHalfOn = ({ start, end, startHalf, endHalf }: Partial<Omit<Stretch, 'userId'>>, day: string) =>
  (!!startHalf && day === start) || (!!endHalf && day === end)

export const HALF_DAY = ' (halber Tag)'

export interface CountedDay {
  day: string
  share: number
}

/** The person's working days within the stretch, each whole or half. */
export function countedDays(firm: Firm, stretch: Stretch): CountedDay[] {
  return eachDay(stretch.start, lastDayOf(stretch))
    .filter(workdayTest(firm, stretch.userId))
    .map((day) => ({ day, share: isHalfOn(stretch, day) ? 0.5 : 1 }))
}

export const sumOf = (days: readonly CountedDay[]) => days.reduce((sum, { share }) => sum + share, 0)

export const nameOf = ({ server }: Firm, userId: string) => accounts(server).get(userId)?.name ?? 'Unbekannt'

export function rightsOn(session: Session, absence: StoredAbsence) {
  const manages = isAdminRole(session.role)
  const isOwn = absence.userId === session.account.id
  const isRequest = absence.status === 'requested'
  return {
    // The owner has nobody above them to ask.
    canDecide: isRequest && manages && (!isOwn || session.role === 'owner'),
    canCancel: isLive(absence) && (manages || (isOwn && (isRequest || absence.start >= todayIso()))),
    canEdit: absence.status === 'reported' && (manages || isOwn),
  }
}

export const isCertified = ({ certificateStatus }: StoredAbsence) =>
  ['received', 'eau_retrieved'].includes(certificateStatus)

function describeSickNote(session: Session, absence: StoredAbsence): SickNoteInfo {
  const { certifiedUntil } = absence
  const isProlonged = !!certifiedUntil && lastDayOf(absence) > certifiedUntil
  const firstDueBy = addDays(absence.start, policyOf(session).certificateAfterDays - 1)
  const dueBy = isProlonged ? [firstDueBy, addDays(certifiedUntil, 1)].sort()[1]! : firstDueBy
  return {
    certificateStatus: isProlonged ? 'pending' : absence.certificateStatus,
    certificateDueBy: absence.end === null || absence.end >= dueBy ? dueBy : null,
    certificateDocumentId: isAdminRole(session.role) ? absence.certificateDocumentId : null,
    insurance: '',
    expectedEndUnknown: absence.end === null,
  }
}

/** An absence as the caller may see it. Every answer that tells of one is made from this. */
export function describeAbsence(session: Session, absence: StoredAbsence): Absence {
  const { id, userId, kind, status, start, startHalf, endHalf, substituteId } = absence
  // Also the status and an open end would give a sickness away.
  const away: Absence = {
    id,
    userId,
    person: { name: nameOf(session, userId) },
    kind: 'absent',
    status: 'approved',
    start,
    end: lastDayOf(absence),
    startHalf,
    endHalf,
    openEnded: false,
    days: null,
    note: '',
    substitute: null,
    decidedBy: null,
    decidedAt: null,
    decisionNote: null,
    masked: true,
    ...rightsOn(session, absence),
  }
  const named = {
    ...away,
    kind,
    masked: false,
    substitute: substituteId ? { name: nameOf(session, substituteId) } : null,
  }
  if (!knowsAll(session, absence)) {
    return kind === 'vacation' && policyOf(session).teamVisibility === 'vacation_visible' ? named : away
  }
  const { note, decidedBy, decidedAt, decisionNote } = absence
  return {
    ...named,
    status,
    openEnded: absence.end === null,
    days: sumOf(countedDays(session, absence)),
    note,
    decidedBy,
    decidedAt,
    decisionNote,
    ...(isSickKind(kind) && { sick: describeSickNote(session, absence) }),
  }
}

/** The entries with the days that the caller may know, earliest first: the order of entering would tell too. */
export function knownAbsences(session: Session): StoredAbsence[] {
  const all = absences(session).list()
  const ofOthers = all
    .filter((absence) => !knowsAll(session, absence))
    .map((absence) => ({ ...absence, end: lastDayOf(absence) }))
  const masked = [...new Set(ofOthers.map(({ userId }) => userId))].flatMap((userId) =>
    withoutOverlaps(
      ofOthers.filter((absence) => absence.userId === userId),
      workdayTest(session, userId),
    ),
  )
  return [...all.filter((absence) => knowsAll(session, absence)), ...masked].sort((one, other) =>
    one.start.localeCompare(other.start),
  )
}

/** What is asked for or holds on the days from..to, as the caller may see it; nothing after somebody's last day. */
export function absencesBetween(session: Session, from: string, to: string): Absence[] {
  const staff = staffOf(session, from)
  const isStaff = ({ userId, start }: StoredAbsence) =>
    staff.some(({ id, lastDay = to }) => id === userId && start <= lastDay)
  return knownAbsences(session)
    .filter((absence) => isLive(absence) && touches(absence, from, to) && isStaff(absence))
    .map((absence) => describeAbsence(session, absence))
}
