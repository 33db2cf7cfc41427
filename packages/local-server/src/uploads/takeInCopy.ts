import { DOCX_MIME } from '@vandrel/shared'
import type { Session } from '../core/session'
import type { StoredDocument } from '../documents/documents'
import { cleanFileName } from '../documents/fileTypes'
import { takeInBytes } from './intake'

/** Files what was made of a document as a new one beside it: in its folder, so that the same people see it. */
export function takeInCopy(session: Session, source: StoredDocument, title: string, bytes: Uint8Array) {
  const { mime, folderId, caseId } = source
  const ending = mime === DOCX_MIME ? '.docx' : '.pdf'
  const fileName = cleanFileName(title.replace(/[\\/]/g, '-').slice(0, 200) + ending)
  const fields = { title, ...(folderId && { folderId }), ...(caseId && { caseId }) }
  return takeInBytes(session, { bytes, fileName, mime, fields }).document
}
