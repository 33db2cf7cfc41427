/*
 * Decides whether a document may go into the trash and puts it there. trashBlocker gathers the
 * reasons against it as text to show, and trashDocument turns such a text into a refusal or marks
 * the document and derives its copies anew. The check for issued invoices can also be called
 * alone, for changes other than trashing.
 */
import { sourceOf } from '../billing/payments'
import { together, wholeFirm, type Firm, type Session } from '../core/session'
import { deriveCopies } from '../deadlines/deadlines'
import { Refusal } from '../http/refusal'
import { isMandateRunning } from '../law/lawCases'
import { holdsOf } from '../protection/holds'
import { retentionOf } from '../protection/retention'
import { ISSUED_STAYS } from './corrections'
import { changeDocument, findDocument, type StoredDocument } from './documents'

/** Thrown away, a partial invoice would still be taken off the final one. */
const issuedBlocker = (firm: Firm, document: StoredDocument): string | null =>
  sourceOf(wholeFirm(firm), document)?.kind === 'invoice' && retentionOf(firm, document).running
    ? ISSUED_STAYS
    : null

export function refuseIfIssued(firm: Firm, document: StoredDocument) {
  const blocker = issuedBlocker(firm, document)
  if (blocker) throw new Refusal(409, 'issued', blocker)
}

/** Why the document can't go into the trash now, or null. */
export function trashBlocker(firm: Firm, document: StoredDocument): string | null {
  // The first reason that applies is the one shown, so the order matters: trash, holds, a running
  // mandate, reading, and last the issued invoice.
  if (document.trash) return 'Dieses Dokument liegt schon im Papierkorb.'
  if (holdsOf(firm, document.id).length > 0)
    return 'Solange die Aufbewahrungssperre gilt, kann es niemand löschen.'
  if (isMandateRunning(firm, document.caseId))
    return 'Das Mandat läuft noch. Solange lässt sich nichts aus der Akte löschen.'
  return document.status === 'processing' ? 'Ich lese das Dokument noch.' : issuedBlocker(firm, document)
}

/** It leaves every list, count and search, with its tasks, deadlines and links; its file stays. */
export function trashDocument(session: Session, id: string, reason: string | null) {
  const document = findDocument(session, id)
  const blocker = trashBlocker(session, document)
  if (blocker) throw new Refusal(409, 'delete_blocked', blocker)
  const trash = { deletedAt: new Date().toISOString(), deletedBy: session.account.name, reason }
  const label = reason ? `In den Papierkorb gelegt: ${reason}` : 'In den Papierkorb gelegt'
  return together(session, () => {
    const after = changeDocument(session, id, { trash }, ['document.trashed', label])
    // Gets the document as it is after the change, with trash already set.
    deriveCopies(session, after)
    return after
  })
}
