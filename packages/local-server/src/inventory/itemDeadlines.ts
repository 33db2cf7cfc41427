import { addDays, daysBetween, todayIso } from '@vandrel/shared'
import type { Firm } from '../core/session'
import { deadlines, type StoredDeadline } from '../deadlines/deadlines'
import { items, type StoredItem } from './items'

export const USUAL_INTERVAL_DAYS = 365

/** What is due for the item, and when. A warranty that has run out asks nothing of anybody. */
function dueDays({ status, warrantyUntil, leasingUntil, checks }: StoredItem): Map<string, string> {
  const days = new Map<string, string>()
  for (const { checkKind, nextDue } of checks) if (nextDue) days.set(checkKind, nextDue)
  if (status === 'retired') return days
  const today = todayIso()
  if (warrantyUntil && warrantyUntil >= today) days.set('Garantie endet', warrantyUntil)
  if (leasingUntil && leasingUntil >= today) days.set('Leasing endet', leasingUntil)
  return days
}

const titleOf = (what: string, { name, number }: StoredItem) => `${what}: ${name} (${number})`

/** Keeps the firm's deadlines in step with a changed item. One that was ticked off stays so until its day changes. */
export function keepDeadlines(firm: Firm, item: StoredItem): StoredItem {
  const rows = deadlines(firm)
  const wanted = dueDays(item)
  for (const [what, id] of Object.entries(item.deadlineIds)) if (!wanted.has(what)) rows.remove(id)

  const deadlineIds: Record<string, string> = {}
  for (const [what, dueDate] of wanted) {
    const title = titleOf(what, item)
    const known = rows.get(item.deadlineIds[what])
    const kept =
      known?.dueDate === dueDate
        ? rows.patch(known.id, { title })
        : known
          ? rows.patch(known.id, { title, dueDate, status: 'open' })
          : rows.add({
              title,
              dueDate,
              kind: 'custom',
              documentId: null,
              caseId: null,
              ownerId: null,
              status: 'open',
              amount: null,
              note: null,
            })
    deadlineIds[what] = kept.id
  }
  return items(firm).patch(item.id, { deadlineIds })
}

/** Whoever ticks a check off has had it done: the next one follows, and goes again once the tick is taken back. */
export function followItemCheck(firm: Firm, { id, title, dueDate, status }: StoredDeadline) {
  const isDone = status === 'done'
  for (const item of items(firm).list()) {
    const checked = item.checks.find(({ checkKind }) => titleOf(checkKind, item) === title)
    const { [checked?.checkKind ?? '']: present, ...others } = item.deadlineIds
    if (!checked || !present || (present === id) !== isDone) continue
    if (!isDone) deadlines(firm).remove(present)
    const { lastChecked, nextDue } = checked
    const interval = (lastChecked && nextDue && daysBetween(lastChecked, nextDue)) || USUAL_INTERVAL_DAYS
    const last = isDone ? todayIso() : addDays(dueDate, -interval)
    const days = { lastChecked: last, nextDue: addDays(last, interval) }
    const changes = {
      checks: item.checks.map((check) => (check === checked ? { ...check, ...days } : check)),
      deadlineIds: isDone ? others : { ...others, [checked.checkKind]: id },
    }
    keepDeadlines(firm, items(firm).patch(item.id, changes))
  }
}
