/*
 * Turns a mail and the attachments chosen from it into archive documents and notes their ids on
 * the mail. Each piece goes through the inner `take`, which hands its bytes to the shared intake
 * and tells new documents from ones already known. The mail itself becomes a text file and each
 * attachment is printed as a PDF from its letter. The mail is patched only after all pieces have
 * been taken in, so it points at documents that exist. Both the file route and the mail rules end
 * up here.
 */
import type { MailFileRequest, MailFileResult } from '@vandrel/shared/wire/mail'
import type { Session } from '../core/session'
import { printLetter, type Letter } from '../demo/printLetter'
import { writePdf } from '../demo/writePdf'
import { documents } from '../documents/documents'
import { cleanFileName } from '../documents/fileTypes'
import { newTags } from '../documents/newTags'
import { takeInBytes } from '../uploads/intake'
import { mails, type StoredMail } from './mailbox'

export const printAttachment = (letter: Letter) => writePdf(...printLetter(letter).pages)

/**
 * A line break within a header value would end that header early, so each run of white space
 * becomes one space.
 */
const oneLine = (text: string) => text.replace(/\s+/g, ' ')
/**
 * The trim matters for a person without a name: only the address in its brackets is left. An empty
 * list gives an empty string.
 */
const addressLine = (people: StoredMail['to']) =>
  people.map(({ name, address }) => oneLine(`${name} <${address}>`.trim())).join(', ')

/** The mail as a file of its own: who, when, and the text. */
export function emlOf({
  from,
  to,
  cc,
  receivedAt,
  subject,
  bodyText,
}: Pick<StoredMail, 'from' | 'to' | 'cc' | 'receivedAt' | 'subject' | 'bodyText'>): Uint8Array {
  const head = [
    ['From', addressLine([from])],
    ['To', addressLine(to)],
    ['Cc', addressLine(cc)],
    ['Date', new Date(receivedAt).toUTCString()],
    ['Subject', oneLine(subject)],
    ['MIME-Version', '1.0'],
    ['Content-Type', 'text/plain; charset=utf-8'],
    ['Content-Transfer-Encoding', '8bit'],
  ]
  // A header without a value is left out, as Cc is for a mail that was copied to nobody.
  const lines = head.filter(([, value]) => value).map(([name, value]) => `${name}: ${value}`)
  // The empty string between head and text makes the blank line that ends the headers. Mail lines
  // end in CRLF, so head and text are joined first and converted together.
  return Buffer.from([...lines, '', bodyText].join('\n').replaceAll('\n', '\r\n'))
}

/** Puts a mail, some of its attachments or both into the archive. What lies there already isn't doubled. */
export function fileMail(session: Session, mail: StoredMail, request: MailFileRequest): MailFileResult {
  const { includeBody, attachments: wanted, folderId = '', caseId = '', tags = [] } = request
  // An attachment without a letter can't be printed, so it drops out silently even when its id was
  // asked for.
  const chosen = mail.attachments.filter(
    ({ id, letter }) => letter && (wanted === 'all' || (wanted !== 'none' && wanted.includes(id))),
  )
  let areAllKnown = true

  // `known` is spread last, so what the caller knows wins over the common fields.
  function take(bytes: Uint8Array, fileName: string, mime: string, known: object = {}) {
    const { document, duplicate } = takeInBytes(session, {
      bytes,
      mime,
      receivedAt: mail.receivedAt,
      fileName: cleanFileName(fileName),
      fields: { source: 'mail', folderId, caseId, ...known },
    })
    // A duplicate returns before the tags are patched, so filing again doesn't retag a document.
    if (duplicate) return document.id
    areAllKnown = false
    documents(session).patch(document.id, { tags: [...document.tags, ...newTags(document.tags, tags)] })
    return document.id
  }

  const title = mail.subject || 'Mail'
  // It names the bill that it brings: read as one, it would be owed twice.
  const isCover = chosen.length > 0 || mail.attachments.some(({ documentId }) => documentId)
  const known = { title, ...(isCover && { docType: 'brief' }) }
  // Taken before the attachments, though its `docType` already depends on which of them were
  // chosen.
  const mailDocumentId = includeBody ? take(emlOf(mail), `${title}.eml`, 'message/rfc822', known) : null
  const items = chosen.map(({ id, name, letter }) => ({
    attachmentId: id,
    documentId: take(printAttachment(letter!), name, 'application/pdf'),
  }))
  // Whatever isn't filed this time keeps its earlier id: filing one attachment later doesn't cut
  // the mail off from its own document.
  mails(session).patch(mail.id, {
    documentId: mailDocumentId ?? mail.documentId,
    attachments: mail.attachments.map((attachment) => ({
      ...attachment,
      documentId:
        items.find(({ attachmentId }) => attachmentId === attachment.id)?.documentId ?? attachment.documentId,
    })),
  })
  // The mail's own document comes first when there is one, then the attachments in the order they
  // have in the mail.
  const documentIds = [
    ...(mailDocumentId ? [mailDocumentId] : []),
    ...items.map(({ documentId }) => documentId),
  ]
  return { mailDocumentId, documentIds, items, alreadyFiled: areAllKnown }
}
