import { daysBetween, formatIsoDate, todayIso } from '@vandrel/shared'
import { sessionIn, together, type Firm, type Session } from '../core/session'
import { notify } from '../notifications/notifications'
import { caseNameOf, deadlinePath, deadlines, type StoredDeadline } from './deadlines'

/** An owner is reminded this many days ahead, and once more on the day. */
const DAYS_AHEAD = 3

/** Names the reminder that is due today; another day or owner makes it another one. */
function reminderFor({ dueDate, ownerId }: Pick<StoredDeadline, 'dueDate' | 'ownerId'>) {
  const days = daysBetween(todayIso(), dueDate)
  if (!ownerId || days < 0 || days > DAYS_AHEAD) return undefined
  return `${ownerId} ${dueDate} ${days === 0 ? 'today' : 'ahead'}`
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
    reminded: reminderFor({ dueDate: details.dueDate, ownerId }),
  })
}

export function remindOfDeadlines(firm: Firm) {
  const isDue = (one: StoredDeadline) => {
    const reminder = one.status === 'open' ? reminderFor(one) : undefined
    return reminder !== undefined && reminder !== one.reminded
  }
  for (const deadline of deadlines(firm).list(isDue)) {
    const { id, title, dueDate, ownerId } = deadline
    const owner = sessionIn(firm, ownerId!)
    if (!owner || !deadlines(owner).get(id)) continue
    const day = dueDate === todayIso() ? 'heute' : `bis ${formatIsoDate(dueDate)}`
    together(firm, () => {
      deadlines(firm).patch(id, { reminded: reminderFor(deadline) })
      notify(firm, ownerId!, {
        kind: 'deadline',
        title: `Frist ${day}`,
        body: [title, caseNameOf(owner, deadline)].filter(Boolean).join(' · '),
        href: deadlinePath(deadline),
      })
    })
  }
}
