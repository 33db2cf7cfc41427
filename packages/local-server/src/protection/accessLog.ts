import type { AccessLogPerson, AccessPurpose } from '@vandrel/shared/wire/documentRecord'
import { firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import { visibleWithPaper } from '../documents/documents'

/** A screen asks for its document every few seconds while it is read; that is one look. */
const SAME_LOOK_MS = 60_000

/** One record for each document and person. */
const accesses = firmTable<AccessLogPerson & { id: string; documentId: string }>('accesses', {
  visibleTo: visibleWithPaper,
})

export function noteAccess(session: Session, documentId: string, purpose: AccessPurpose) {
  const { id: userId, name: actor } = session.account
  const id = `${documentId}/${userId}`
  const { purposes = [], lastAt = '' } = accesses(wholeFirm(session)).get(id) ?? {}
  if (purposes.includes(purpose) && Date.now() - Date.parse(lastAt) < SAME_LOOK_MS) return
  const access = { purposes: [...new Set([...purposes, purpose])], lastAt: new Date().toISOString() }
  accesses(session).put({ id, documentId, userId, actor, ...access })
}

/** The latest first. */
export const accessLogOf = (firm: Firm, documentId: string): AccessLogPerson[] =>
  accesses(firm)
    .where('documentId', documentId)
    .map(({ userId, actor, purposes, lastAt }) => ({ userId, actor, purposes, lastAt }))
    .sort((a, b) => b.lastAt.localeCompare(a.lastAt))
