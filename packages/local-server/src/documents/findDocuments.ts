/*
 * Looks documents up within one firm and closes the open review tasks of a document, all through
 * the server's records.
 */
import type { Session } from '../accounts/session'
import { notFound } from '../http/refusal'
import type { Server } from '../server'
import type { StoredDocument } from './document'

export function findDocument({ records }: Server, { tenant }: Session, id: string): StoredDocument {
  const document = records.get('documents', id)
  // An unknown id gives undefined here, which equals no tenant id, so it ends in the same refusal
  // as a document of another firm.
  if (document?.tenantId !== tenant.id) throw notFound('Dieses Dokument gibt es nicht.')
  return document
}

/** Newest first. */
export function documentsOf({ records }: Server, tenantId: string): StoredDocument[] {
  return records.list('documents', (document) => document.tenantId === tenantId).reverse()
}

export function closeReview({ records }: Server, documentId: string) {
  for (const { id, kind, status } of records.list('tasks', (task) => task.documentId === documentId)) {
    if (kind === 'review' && status === 'open') records.patch('tasks', id, { status: 'done' })
  }
}
