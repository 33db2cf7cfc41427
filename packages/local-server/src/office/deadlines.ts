/*
 * Shapes deadlines for answers and lists those of one firm by due date, compared as text.
 */
import type { Session } from '../accounts/session'
import type { Deadline } from '../documents/document'
import type { Server } from '../server'

/**
 * Swaps the document and owner ids for small objects, or null if the record is gone. The tenant
 * stays out, and an empty caseId or note is omitted instead of sent as null.
 */
export function describeDeadline({ records }: Server, deadline: Deadline) {
  const { tenantId: _tenant, documentId, ownerId, caseId, note, ...rest } = deadline
  const document = documentId ? records.get('documents', documentId) : undefined
  const owner = ownerId ? records.get('accounts', ownerId) : undefined
  return {
    ...rest,
    document: document ? { id: document.id, title: document.title } : null,
    owner: owner ? { id: owner.id, name: owner.name } : null,
    ...(caseId ? { caseId } : {}),
    ...(note ? { note } : {}),
  }
}

/** Soonest first. */
export function deadlinesIn({ records }: Server, { tenant }: Session): Deadline[] {
  return records
    .list('deadlines', ({ tenantId }) => tenantId === tenant.id)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
}
