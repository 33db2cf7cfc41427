/*
 * Holds the stored form of mailbox, mails and rules, and turns it into what the client gets.
 * Routes first call `requireMailbox`, which refuses when there is no mailbox or it is
 * disconnected, and then read the tables. The describing functions add what isn't stored, such as
 * the preview and whether a file can be archived. They also check each document id against the
 * archive, so a stored id may outlast its document without being shown.
 */
import type { MailFolder, MailMessage, MailMessageDetail, MailRule } from '@vandrel/shared/wire/mail'
import type { MicrosoftIntegration } from '@vandrel/shared/wire/microsoft'
import { userTable, type Session } from '../core/session'
import type { Letter } from '../demo/printLetter'
import { documents } from '../documents/documents'
import { Refusal } from '../http/refusal'

/** A mailbox of sample mails in place of one at Microsoft. Only the demo firm's owner has one. */
interface Mailbox {
  /**
   * The id is fixed, so a table holds at most one mailbox and it can be fetched without a search.
   */
  id: 'mailbox'
  name: string
  email: string
  /** Null once it has been disconnected. */
  connectedAt: string | null
  /**
   * Mails received later than this count as fresh for the rules. The two times are compared as
   * text, so they need the same ISO format.
   */
  lastSyncAt: string
}

interface StoredAttachment {
  id: string
  name: string
  size: number
  /** What the file says, to be printed as PDF; null for a file that the archive doesn't take. */
  letter: Letter | null
  /**
   * Null until the attachment is filed. It isn't cleared when the document is deleted, so go
   * through `shownDocumentId` before sending it.
   */
  documentId: string | null
}

export interface StoredMail extends Pick<
  MailMessageDetail,
  'id' | 'from' | 'to' | 'cc' | 'subject' | 'receivedAt' | 'isRead' | 'bodyHtml' | 'bodyText'
> {
  /**
   * The id of an entry in `MAIL_FOLDERS`.
   */
  folderId: string
  isFlagged: boolean
  attachments: StoredAttachment[]
  /** The document made from the mail itself. */
  documentId: string | null
}

export const mailboxes = userTable<Mailbox>('mailboxes')
export const mails = userTable<StoredMail>('mails', { missing: 'Diese Mail gibt es nicht mehr.' })
export const mailRules = userTable<MailRule>('mailRules', { missing: 'Diese Regel gibt es nicht mehr.' })

/**
 * The unread count is left out because it is worked out from the mails on each request.
 */
export const MAIL_FOLDERS: Omit<MailFolder, 'unread'>[] = [
  { id: 'folder-inbox', name: 'Inbox', wellKnown: 'inbox' },
  { id: 'folder-drafts', name: 'Drafts', wellKnown: 'drafts' },
  { id: 'folder-sent', name: 'Sent Items', wellKnown: 'sentitems' },
  { id: 'folder-archive', name: 'Archive', wellKnown: 'archive' },
  { id: 'folder-suppliers', name: 'Lieferanten' },
  { id: 'folder-deleted', name: 'Deleted Items', wellKnown: 'deleteditems' },
  { id: 'folder-junk', name: 'Junk Email', wellKnown: 'junkemail' },
]
/**
 * Must equal the ids in the list above, since mails are matched to folders by these strings.
 */
export const INBOX_ID = 'folder-inbox'
export const DRAFTS_ID = 'folder-drafts'

const NOT_SET_UP = 'Auf diesem Server ist Microsoft 365 nicht eingerichtet.'

/**
 * Tells two cases apart by their code: never set up, and set up but disconnected.
 */
export function requireMailbox(session: Session): Readonly<Mailbox> {
  const mailbox = mailboxes(session).get('mailbox')
  if (!mailbox) throw new Refusal(409, 'not_configured', NOT_SET_UP)
  if (!mailbox.connectedAt) throw new Refusal(409, 'not_connected', 'Es ist kein Postfach verbunden.')
  return mailbox
}

/**
 * Never refuses, unlike `requireMailbox`, so the settings can show each state. A disconnected
 * mailbox still counts as configured, but its account and last sync are held back.
 */
export function describeConnection(session: Session): MicrosoftIntegration {
  // Without a row all fields are undefined, and the default turns `connectedAt` into the same null
  // that a disconnected mailbox has. `name` then tells the two apart.
  const { name, email, connectedAt = null, lastSyncAt } = mailboxes(session).get('mailbox') ?? {}
  const isConnected = connectedAt !== null
  return {
    status: isConnected ? 'connected' : name ? 'disconnected' : 'not_configured',
    configured: name !== undefined,
    message: name ? '' : NOT_SET_UP,
    technicalHint: '',
    account: isConnected && name && email ? { name, email } : null,
    connectedAt,
    lastSyncAt: isConnected ? (lastSyncAt ?? null) : null,
    activeRules: mailRules(session).list(({ enabled }) => enabled).length,
    pending: null,
  }
}

/** A document that somebody has deleted since leaves its mail unfiled. */
const shownDocumentId = (session: Session, documentId: string | null) =>
  documents(session).get(documentId)?.trash === null ? documentId : null

export function describeMail(session: Session, mail: StoredMail): MailMessage {
  const { id, from, subject, receivedAt, isRead, bodyText, attachments, documentId } = mail
  // The mail's own document comes first, so it is the one shown when attachments are filed too. A
  // mail of which only an attachment was filed shows that attachment's document.
  const filedIds = [documentId, ...attachments.map((attachment) => attachment.documentId)]
  return {
    id,
    from,
    subject,
    receivedAt,
    isRead,
    preview: bodyText.replace(/\s+/g, ' ').slice(0, 160),
    hasAttachments: attachments.length > 0,
    filedDocumentId: filedIds.map((filed) => shownDocumentId(session, filed)).find(Boolean) ?? null,
  }
}

/**
 * Builds on the short form, so list and detail agree on whether a mail is filed.
 */
export function describeMailDetail(session: Session, mail: StoredMail): MailMessageDetail {
  const { to, cc, bodyHtml, bodyText, attachments } = mail
  return {
    ...describeMail(session, mail),
    ref: mail.id,
    to,
    cc,
    bodyHtml,
    bodyText,
    webLink: '',
    attachments: attachments.map(({ id, name, size, letter, documentId }) => ({
      id,
      name,
      size,
      isInline: false,
      fileable: letter !== null,
      documentId: shownDocumentId(session, documentId),
    })),
  }
}
