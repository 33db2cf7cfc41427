/*
 * Settles requests for leave and sends the messages about absences. A decision checks role, status
 * and rights, writes the outcome and who decided onto the stored absence in one patch, and then
 * tells the person concerned. Messages to a person and to the managers go through the same helper,
 * which leaves out whoever acted and links to the team calendar at the absence's first day.
 */
import { ABSENCE_KINDS, formatIsoDate } from '@vandrel/shared'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { forbidden, Refusal } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from '../people/colleagues'
import { absences, lastDayOf, nameOf, rightsOn, type StoredAbsence } from './absences'
import { teamCalendarPath } from './calendarItems'

/** Tells people of an absence, but not the one who acted. Only for those who may know all of it. */
export function tell(session: Session, userIds: string[], title: string, absence: StoredAbsence) {
  // The set folds a one-day absence into a single date, where a longer one shows two with a dash.
  // An absence without an end doesn't use this text and says only from when it runs.
  const days = [...new Set([absence.start, lastDayOf(absence)])].map(formatIsoDate).join(' – ')
  for (const userId of userIds.filter((id) => id !== session.account.id)) {
    notify(session, userId, {
      kind: absence.status === 'requested' ? 'approval' : 'info',
      title,
      body: absence.end ? days : `ab ${formatIsoDate(absence.start)}`,
      href: teamCalendarPath(absence.start),
    })
  }
}

export function tellManagers(session: Session, what: string, absence: StoredAbsence) {
  // A manager who acts is in this list too and is dropped in `tell`, so a sole manager gets no
  // message about their own doing.
  const managers = colleaguesOf(session).filter(({ membership }) => isAdminRole(membership.role))
  tell(
    session,
    managers.map(({ account }) => account.id),
    `${nameOf(session, absence.userId)}: ${what}`,
    absence,
  )
}

export const decisionBy = ({ account }: Session) => ({
  decidedBy: account.name,
  decidedAt: new Date().toISOString(),
})

export function decideRequest(session: Session, id: string, approves: boolean, note: string | null) {
  const request = absences(session).require(id)
  if (!isAdminRole(session.role)) throw forbidden()
  // A second decision stops here with a 409, so it can't overwrite the first one's note and
  // decider.
  if (request.status !== 'requested') throw new Refusal(409, 'decided', 'Dieser Antrag ist nicht mehr offen.')
  if (!rightsOn(session, request).canDecide)
    throw forbidden('Über Deinen eigenen Antrag entscheidet jemand anderes.')
  const absence = absences(session).patch(id, {
    status: approves ? 'approved' : 'rejected',
    decisionNote: note,
    ...decisionBy(session),
  })
  // A refused request leaves the timeline, so the message is the only place where its reason is read.
  const reason = note ? `: „${note}“` : ''
  tell(
    session,
    [absence.userId],
    `${ABSENCE_KINDS[absence.kind].label} ${approves ? 'freigegeben' : 'abgelehnt'}${reason}`,
    absence,
  )
  return absence
}
