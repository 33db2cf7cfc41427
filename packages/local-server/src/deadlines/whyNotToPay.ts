import { isPaid } from '@vandrel/shared'
import { wholeFirm, type Firm } from '../core/session'
import type { StoredDocument } from '../documents/documents'
import { bankCheckOf } from '../protection/bankCheck'
import { tasks } from '../tasks/tasks'

/** Somebody has said no to an open bill, and nobody has decided otherwise since: whoever pays bills has to read that. */
export function whyNotToPay(firm: Firm, document: StoredDocument): string | null {
  if (isPaid(document)) return null
  if (bankCheckOf(firm, document)?.hold) return 'Zahlung gesperrt'
  const last = tasks(wholeFirm(firm))
    .where('documentId', document.id)
    .filter(({ kind, status }) => kind === 'approve' && (status === 'approved' || status === 'rejected'))
    .toSorted((a, b) => (a.closedAt ?? '').localeCompare(b.closedAt ?? ''))
    .at(-1)
  return last?.status === 'rejected' ? 'Freigabe abgelehnt' : null
}

/** For lists of what is to be paid. */
export function billTitle(firm: Firm, document: StoredDocument): string {
  const why = whyNotToPay(firm, document)
  return why ? `${document.title} (${why})` : document.title
}
