/*
 * Keeps one row per document, under the document's id, saying who is editing it and until when.
 * `checkoutOf` judges expiry and whose row it is, `checkoutBlocker` turns its answer into a
 * sentence, and `refuseWhileCheckedOut` throws that sentence as a 409.
 */
import type { DocumentCheckout } from '@vandrel/shared/wire/documentRecord'
import { firmTable, type Session } from '../core/session'
import { visibleWithPaper } from '../documents/documents'
import { Refusal } from '../http/refusal'

/**
 * `mine` is not stored because it depends on who asks; `checkoutOf` works it out from `userId`.
 */
interface StoredCheckout extends Omit<DocumentCheckout, 'mine'> {
  /** The document's. */
  id: string
  userId: string
}

export const checkouts = firmTable<StoredCheckout>('checkouts', { visibleTo: visibleWithPaper })

/** Null when nobody holds the document, or their time is over. */
export function checkoutOf(session: Session, documentId: string): DocumentCheckout | null {
  const held = checkouts(session).get(documentId)
  // An expired row counts as none but is not deleted here.
  if (!held || Date.parse(held.expiresAt) <= Date.now()) return null
  const { userId, userName, note, expiresAt } = held
  return { mine: userId === session.account.id, userName, note, expiresAt }
}

/** Says who else is editing the document, or null. */
export function checkoutBlocker(session: Session, documentId: string): string | null {
  const checkout = checkoutOf(session, documentId)
  return checkout && !checkout.mine ? `${checkout.userName} bearbeitet das Dokument gerade.` : null
}

export function refuseWhileCheckedOut(session: Session, documentId: string) {
  const blocker = checkoutBlocker(session, documentId)
  if (blocker) throw new Refusal(409, 'checked_out', blocker)
}
