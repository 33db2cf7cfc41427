import { todayIso } from '@vandrel/shared'
import type { Firm } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { items, type StoredItem } from './items'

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

/** Keeps the firm's deadlines in step with a changed item. One that was ticked off stays so until its day changes. */
export function keepDeadlines(firm: Firm, item: StoredItem): StoredItem {
  const rows = deadlines(firm)
  const wanted = dueDays(item)
  for (const [what, id] of Object.entries(item.deadlineIds)) if (!wanted.has(what)) rows.remove(id)

  const deadlineIds: Record<string, string> = {}
  for (const [what, dueDate] of wanted) {
    const title = `${what}: ${item.name} (${item.number})`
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
