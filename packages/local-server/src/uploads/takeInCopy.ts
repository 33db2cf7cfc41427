import { DOCX_MIME } from '@vandrel/shared'
import { wholeFirm, type Session } from '../core/session'
import { documents, type StoredDocument } from '../documents/documents'
import { cleanFileName } from '../documents/fileTypes'
import { takeInBytes } from './intake'

/** Files what was made of a document as a new one beside it: in its folder, and as confidential as it is. */
export function takeInCopy(
  session: Session,
  source: StoredDocument,
  title: string,
  bytes: Uint8Array,
  kept: Partial<StoredDocument> = {},
) {
  const { mime, folderId, caseId } = source
  const ending = mime === DOCX_MIME ? '.docx' : '.pdf'
  const fileName = cleanFileName(title.replace(/[\\/]/g, '-').slice(0, 200) + ending)
  const fields = { title, ...(folderId && { folderId }), ...(caseId && { caseId }) }
  const { document, duplicate } = takeInBytes(session, { bytes, fileName, mime, fields })
  if (duplicate) return document
  return documents(wholeFirm(session)).patch(document.id, { ...kept, dataClass: source.dataClass })
}
