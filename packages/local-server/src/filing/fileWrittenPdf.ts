/*
 * Stores the bytes and page texts of a finished PDF as a new document and then files it. The bytes
 * are written under the new document's id before its record is put, and the filing comes last
 * because it changes the stored record.
 */
import type { Firm } from '../core/session'
import { documents, newDocument, texts, type StoredDocument } from '../documents/documents'
import { checkSize } from '../documents/fileTypes'
import { safeName } from '../exports/zipFile'
import type { WrittenPdf } from '../pdf/writeLetters'
import { sha256Of } from '../uploads/intake'
import { fileDocument } from './fileDocument'
import { writeWhole } from '../storage/fileStore'

type Known = Partial<StoredDocument> & Pick<StoredDocument, 'title' | 'createdBy' | 'docType'>

/** Puts a PDF that this server has written into the archive. Nothing has to be read: all about it is known. */
export function fileWrittenPdf(firm: Firm, { bytes, pages, texts: pageTexts }: WrittenPdf, known: Known) {
  checkSize(bytes.length)
  // `known` is spread last, so what the caller states replaces these defaults, even the status.
  const document = newDocument({
    fileName: `${safeName(known.title)}.pdf`,
    mime: 'application/pdf',
    sizeBytes: bytes.length,
    sha256: sha256Of(bytes),
    pages,
    status: 'filed',
    typeConfidence: 1,
    ...known,
  })
  writeWhole(firm.server.files.original(document.id), bytes)
  texts(firm).put({ id: document.id, pages: pageTexts })
  // The paper stays in the folder that `known` gave it, yet a matching zone rule can still add
  // tags, values, an approval or a workflow.
  return fileDocument(firm, documents(firm).put(document), { keepsPlace: true })
}
