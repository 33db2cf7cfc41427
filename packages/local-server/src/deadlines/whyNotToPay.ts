import { isPaid } from '@vandrel/shared'
import { wholeFirm, type Firm } from '../core/session'
import { copiesOf, correctionsOf } from '../documents/copies'
import type { StoredDocument } from '../documents/documents'
import { bankCheckOf } from '../protection/bankCheck'
import { tasks } from '../tasks/tasks'
import { invoicesOf } from './sameDebt'

/**
 * Somebody has said no to an open bill, and nobody has decided otherwise since: whoever pays bills has to read that, also
 * at a reminder of it. So they have to where a later bill may stand in for this one, or an earlier one has been paid.
 */
export function whyNotToPay(firm: Firm, document: StoredDocument): string | null {
  if (isPaid(document)) return null
  const papers = [document, ...invoicesOf(firm, document).filter((bill) => !isPaid(bill))]
  if (papers.some((paper) => bankCheckOf(firm, paper)?.hold)) return 'Zahlung gesperrt'
  const copies = copiesOf(wholeFirm(firm), document) // the same bill, whichever of them was decided on
  const last = [...papers, ...copies]
    .flatMap(({ id }) => tasks(wholeFirm(firm)).where('documentId', id))
    .filter(({ kind, status }) => kind === 'approve' && (status === 'approved' || status === 'rejected'))
    .toSorted((a, b) => (a.closedAt ?? '').localeCompare(b.closedAt ?? ''))
    .at(-1)
  if (last?.status === 'rejected') return 'Freigabe abgelehnt'
  const turnOf = ({ documentDate, createdAt }: StoredDocument) => `${documentDate} ${createdAt}`
  const others = correctionsOf(wholeFirm(firm), document)
  if (others.some((one) => turnOf(one) > turnOf(document))) return 'Nummer kam noch einmal'
  return others.some(isPaid) ? 'Nummer schon bezahlt' : null
}

/** For lists of what is to be paid. */
export function billTitle(firm: Firm, document: StoredDocument): string {
  const why = whyNotToPay(firm, document)
  return why ? `${document.title} (${why})` : document.title
}
