import { daysBetween, formatIsoDate, todayIso } from '@vandrel/shared'
import { sessionIn, together, type Firm, type Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { notify } from '../notifications/notifications'
import { sessionsIn } from '../people/colleagues'
import { assignedToday, standsInFor } from '../people/standIns'
import { caseNameOf, deadlinePath, deadlines, titleOf, type StoredDeadline } from './deadlines'

/** An owner is reminded this many days ahead, once more on the day, and at the hour that the title tells. */
const DAYS_AHEAD = 3

/** "Hansen anrufen, 14 Uhr", "Um 8.30 Uhr" or "14:00". */
const HOUR = /(?<![\d.])([01]?\d|2[0-3])(?:[:.]([0-5]\d))?(?= ?uhr\b|(?<=:\d\d)\b)/i

function hasStruck(title: string) {
  const [, hour, minutes = '00'] = HOUR.exec(title) ?? []
  return !!hour && `${hour.padStart(2, '0')}:${minutes}` <= new Date().toTimeString().slice(0, 5)
}

/** Names the reminder that is due now; another day or owner makes it another one. */
function reminderFor({ title, dueDate, ownerId }: Pick<StoredDeadline, 'title' | 'dueDate' | 'ownerId'>) {
  const days = daysBetween(todayIso(), dueDate)
  if (!ownerId || days < 0 || days > DAYS_AHEAD) return undefined
  const onTheDay = hasStruck(title) ? 'now' : 'today'
  return `${ownerId} ${dueDate} ${days === 0 ? onTheDay : 'ahead'}`
}

type OwnDeadline = Pick<StoredDeadline, 'title' | 'dueDate' | 'caseId'> &
  Partial<Pick<StoredDeadline, 'kind' | 'note' | 'documentId'>>

/** Enters a deadline for whoever writes it down, and so needs no reminder of it now. */
export function addOwnDeadline(session: Session, details: OwnDeadline): StoredDeadline {
  const ownerId = session.account.id
  return deadlines(session).add({
    ...{ kind: 'custom', status: 'open', documentId: null, amount: null, note: null },
    ...details,
    ownerId,
    createdBy: ownerId,
    reminded: reminderFor({ ...details, ownerId }),
  })
}

interface Reminded {
  person: Session
  /** Why this one, if they aren't the owner. */
  why?: string | null
}

/**
 * The owner, and their stand-in while they are away. When its project was closed to the owner, everybody else still relies
 * on them: whoever wrote it down and the admins hear of it.
 */
export function whomToRemind(firm: Firm, { id, ownerId, dueDate, createdBy }: StoredDeadline): Reminded[] {
  const sees = (person: Session) => deadlines(person).get(id) !== undefined
  const owner = sessionIn(firm, ownerId!)
  if (!owner || !sees(owner)) {
    const why = owner && `${owner.account.name} sieht diese Frist nicht mehr`
    return sessionsIn(firm)
      .filter((person) => (isAdminRole(person.role) || person.account.id === createdBy) && sees(person))
      .map((person) => ({ person, why }))
  }
  const given = assignedToday(firm, { assigneeId: ownerId, dueDate }, sees)
  const standIn = given.insteadOf && sessionIn(firm, given.assigneeId!)
  return [
    { person: owner, why: '' },
    ...(standIn ? [{ person: standIn, why: standsInFor(firm, given) }] : []),
  ]
}

export function tellOfDeadline(firm: Firm, deadline: StoredDeadline, title: string, people: Reminded[]) {
  for (const { person, why } of people)
    notify(firm, person.account.id, {
      kind: 'deadline',
      title,
      body: [titleOf(firm, deadline), caseNameOf(person, deadline), why].filter(Boolean).join(' · '),
      href: deadlinePath(deadline),
    })
}

/** What is due on a day is told in the morning, not when the day begins. */
export const isTooEarly = () => new Date().getHours() < 7

export function remindOfDeadlines(firm: Firm) {
  // What Pendro reads in a paper is given to nobody. In a private space that can only be its one person.
  const ownerId = firm.tenant.kind === 'personal' ? (sessionsIn(firm)[0]?.account.id ?? null) : null
  const isDue = (one: StoredDeadline) => {
    const reminder = reminderFor(one)
    const isHeld = isTooEarly() && !hasStruck(one.title)
    return reminder !== undefined && reminder !== one.reminded && !isHeld
  }
  const running = deadlines(firm).where('status', 'open')
  for (const deadline of running.map((one) => ({ ...one, ownerId: one.ownerId ?? ownerId })).filter(isDue)) {
    const { dueDate } = deadline
    const people = whomToRemind(firm, deadline)
    if (people.length === 0) continue
    const day = dueDate === todayIso() ? 'heute' : `bis ${formatIsoDate(dueDate)}`
    together(firm, () => {
      deadlines(firm).patch(deadline.id, { reminded: reminderFor(deadline) })
      tellOfDeadline(firm, deadline, `Frist ${day}`, people)
    })
  }
}
