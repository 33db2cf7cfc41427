/*
 * Turns overdue rent into reminder tasks and judges how serious the arrears are. openRents derives
 * what is late from the rent accounts; addReminderTasks makes tasks from that and notes each under
 * its contract's id, and updateReminderTasks later compares these notes with a fresh openRents to
 * reword or close the tasks. noticeLevel works apart from the tasks, on an account handed to it.
 */
import { formatEur, todayIso, toEuros } from '@vandrel/shared'
import type { OpenRent, RentAccount } from '@vandrel/shared/wire/rental'
import { everybody, firmTable, together, type Firm, type Session } from '../core/session'
import { addTask, tasks } from '../tasks/tasks'
import { currentRent, type StoredContract } from './contracts'
import { accountOf, contractsToPay, monthAfter, type Account } from './rentAccount'

/** Which task was made for a tenancy's open rent. */
const reminders = firmTable<{ id: string; taskId: string }>('rentReminders', { visibleTo: everybody })

export const openRents = (firm: Firm): OpenRent[] =>
  contractsToPay(firm).flatMap((contract) => {
    // Only overdue months put a tenancy on the list and are named in it, while the sum comes from
    // the account's arrearsCents.
    const { months, arrearsCents } = accountOf(firm, contract)
    const late = months.filter(({ ueberfaellig }) => ueberfaellig)
    if (late.length === 0) return []
    const { id: contractId, mieter, einheit } = contract
    const monate = late.map(({ month }) => ({ month }))
    return { contractId, mieter, einheit, monate, offen: toEuros(arrearsCents) }
  })

const describeOpenRent = ({ einheit, monate, offen }: OpenRent) => {
  // A month such as 2025-03 is written as 03/2025.
  const months = monate.map(({ month }) => `${month.slice(5)}/${month.slice(0, 4)}`).join(', ')
  return `${einheit}: ${formatEur(offen)} offen (${months})`
}

/**
 * A reminder whose task is done or gone no longer counts, so rent that is still open can get a new
 * task.
 */
const pendingReminders = (session: Session) =>
  reminders(session).list(({ taskId }) =>
    ['open', 'snoozed'].includes(tasks(session).get(taskId)?.status ?? ''),
  )

/** One task for each tenancy with open rent that has none. */
export const addReminderTasks = (session: Session): number =>
  together(session, () => {
    const pending = pendingReminders(session).map(({ id }) => id)
    const fresh = openRents(session).filter(({ contractId }) => !pending.includes(contractId))
    for (const rent of fresh) {
      const { id: taskId } = addTask(session, {
        kind: 'custom',
        title: `Miete anmahnen: ${rent.mieter}`,
        detail: describeOpenRent(rent),
        dueDate: todayIso(),
        assigneeId: session.account.id,
      })
      // The row's id is the contract's, which is what the pending check above and
      // updateReminderTasks look up.
      reminders(session).put({ id: rent.contractId, taskId })
    }
    return fresh.length
  })

/** Once rent has come or is owed no more, the tasks name what is still open, and end where nothing is. */
export function updateReminderTasks(session: Session) {
  const open = new Map(openRents(session).map((rent) => [rent.contractId, rent]))
  for (const { id, taskId } of pendingReminders(session)) {
    const rent = open.get(id)
    // Used only where the contract is no longer among the open rents; otherwise the task stays as
    // it is and just its detail is rewritten.
    const closed = { status: 'done' as const, closedAt: new Date().toISOString() }
    tasks(session).patch(taskId, rent ? { detail: describeOpenRent(rent) } : closed)
  }
}

/** Whether the landlord may give notice for it: § 543 Abs. 2 Nr. 3, § 569 Abs. 3 Nr. 1 BGB. */
export function noticeLevel(
  contract: StoredContract,
  { months, arrearsCents }: Account,
): RentAccount['rueckstand'] {
  const { baseCents, advanceCents } = currentRent(contract)
  const rentCents = baseCents + advanceCents
  const late = new Map(months.flatMap((row) => (row.ueberfaellig ? [[row.month, row.offenCents]] : [])))
  // Two months in a row must together exceed one month's rent, capped by the whole arrears. With a
  // rent of 100_000 cents, 60_000 for May and 50_000 for June suffice, but not if arrearsCents is
  // only 90_000.
  const isTwoInARow = [...late].some(([month, cents]) => {
    const next = late.get(monthAfter(month))
    return next !== undefined && Math.min(arrearsCents, cents + next) > rentCents
  })
  // Without the check for 0, a contract with no rent would pass, as 0 >= 2 * 0. Arrears of two
  // rents count however many months they are spread over.
  if (rentCents === 0 || !(isTwoInARow || arrearsCents >= 2 * rentCents))
    return { erreicht: false, hinweise: [] }
  const text = `Offen sind ${formatEur(toEuros(arrearsCents))}. Damit kann eine fristlose Kündigung möglich sein – bitte fachlich prüfen.`
  return { erreicht: true, hinweise: [{ text, basis: '§ 543 Abs. 2 Nr. 3, § 569 Abs. 3 Nr. 1 BGB' }] }
}
