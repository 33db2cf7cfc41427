import { ABSENCE_KINDS, formatIsoDate, formatNumber } from '@vandrel/shared'
import {
  absences,
  countedDays,
  lastDayOf,
  nameOf,
  rightsOn,
  sumOf,
  type StoredAbsence,
} from '../absences/absences'
import { decideRequest } from '../absences/decisions'
import { alsoAway } from '../absences/team'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { invalid } from '../http/refusal'
import { stillHere } from '../people/colleagues'
import type { StoredTask } from './tasks'

/* A request for leave stands among the tasks of those who decide on it, under its own id. */

const DECISIONS = new Map([
  ['approve', true],
  ['reject', false],
])

/** Nobody has to decide on the leave of somebody who has left. */
const waitingRequests = (session: Session) =>
  absences(session)
    .where('status', 'requested')
    .filter((absence) => stillHere(session, absence.userId) && rightsOn(session, absence).canDecide)

function asTask(session: Session, absence: StoredAbsence): StoredTask {
  const { id, userId, kind, start, startHalf, endHalf, note } = absence
  const days = [...new Set([start, lastDayOf(absence)])].map(formatIsoDate).join(' – ')
  const length = (startHalf || endHalf) && `${formatNumber(sumOf(countedDays(session, absence)))} Arbeitstage`
  return {
    id,
    kind: 'approve',
    status: 'open',
    title: `${nameOf(session, userId)}: ${ABSENCE_KINDS[kind].label}`,
    detail: [days, length, alsoAway(session, absence), note].filter(Boolean).join(' · '),
    assigneeId: session.account.id,
    documentId: null,
    dueDate: start,
    snoozedUntil: null,
    createdAt: new Date(`${start}T00:00`).toISOString(),
  }
}

export const leaveTasks = (session: Session) => waitingRequests(session).map((one) => asTask(session, one))

/** Nothing when the id is not that of a request on which the person may decide. */
export function actOnLeave(session: Session, id: string, actionId: string, note: string | null) {
  const request = isAdminRole(session.role) ? absences(session).get(id) : undefined
  if (!request) return undefined
  const approves = DECISIONS.get(actionId)
  if (approves === undefined) throw invalid('actionId', 'Das geht bei dieser Aufgabe nicht.')
  const status = approves ? 'approved' : 'rejected'
  // Sent again when the answer got lost, it stands as this person has decided.
  const isDecided = request.status === status && request.decidedBy === session.account.name
  if (!isDecided) decideRequest(session, id, approves, note)
  return { ...asTask(session, request), status } satisfies StoredTask
}
