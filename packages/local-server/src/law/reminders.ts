import { formatIsoDate, todayIso } from '@vandrel/shared'
import { everybody, firmTable, sessionIn, together, type Firm } from '../core/session'
import { deadlines, type StoredDeadline } from '../deadlines/deadlines'
import { isTooEarly, tellOfDeadline, whomToRemind } from '../deadlines/reminders'
import { legalDeadlines } from './deadlineBook'
import { lawyerIdsOf } from './settings'

/** One for each deadline and day. */
const reminded = firmTable<{ id: string }>('legalReminders', { visibleTo: everybody })

/** Whoever is responsible, else the professionals who see the file. */
const whomItConcerns = (firm: Firm, deadline: StoredDeadline) =>
  deadline.ownerId
    ? whomToRemind(firm, deadline)
    : lawyerIdsOf(firm)
        .flatMap((userId) => sessionIn(firm, userId) ?? [])
        .filter((person) => deadlines(person).get(deadline.id))
        .map((person) => ({ person }))

/** Reminds of a Vorfrist on its day, and of the last day where nobody is responsible: an owner hears of that anyway. */
export function remindOfLegalDeadlines(firm: Firm) {
  if (isTooEarly()) return
  const today = todayIso()
  for (const { id, preDueDate } of legalDeadlines(firm).list()) {
    const deadline = deadlines(firm).get(id)
    if (deadline?.status !== 'open' || reminded(firm).get(`${id} ${today}`)) continue
    const { dueDate, ownerId } = deadline
    const isLastDay = dueDate === today
    if (isLastDay ? ownerId : preDueDate !== today) continue
    const when = isLastDay ? 'Frist heute' : `Vorfrist heute, Fristende ${formatIsoDate(dueDate)}`
    together(firm, () => {
      reminded(firm).put({ id: `${id} ${today}` })
      tellOfDeadline(firm, deadline, when, whomItConcerns(firm, deadline))
    })
  }
}
