import type { Session } from '../core/session'
import { Refusal } from '../http/refusal'
import { changeDocument, findDocument, type StoredDocument } from './documents'

/** Why the document can't go into the trash now, or null. */
export function trashBlocker(document: StoredDocument): string | null {
  if (document.trash) return 'Dieses Dokument liegt schon im Papierkorb.'
  return document.status === 'processing' ? 'Ich lese das Dokument noch.' : null
}

/** It leaves every list, count and search, with its tasks, deadlines and links; its file stays. */
export function trashDocument(session: Session, id: string, reason: string | null) {
  const blocker = trashBlocker(findDocument(session, id))
  if (blocker) throw new Refusal(409, 'delete_blocked', blocker)
  const trash = { deletedAt: new Date().toISOString(), deletedBy: session.account.name, reason }
  return changeDocument(session, id, { trash }, ['document.trashed', 'In den Papierkorb gelegt'])
}
