/** A folder of the connected mailbox. */
export interface MailFolder {
  id: string
  name: string
  /** Absent for folders that someone made. */
  wellKnown?: 'inbox' | 'sentitems' | 'drafts' | 'archive' | 'deleteditems' | 'junkemail' | 'outbox'
  unread: number
}

export interface MailAddress {
  name: string
  address: string
}

export interface MailMessage {
  id: string
  from: MailAddress
  subject: string
  preview: string
  receivedAt: string
  isRead: boolean
  hasAttachments: boolean
  /** The document of the archive that was made from this mail. */
  filedDocumentId: string | null
}

export interface MailAttachment {
  id: string
  name: string
  size: number
  /** Part of the body: never listed or filed on its own. */
  isInline: boolean
  fileable: boolean
  documentId: string | null
}

export interface MailMessageDetail extends MailMessage {
  /** How a question to Pendro names this mail. */
  ref: string
  to: MailAddress[]
  cc: MailAddress[]
  bodyHtml: string
  bodyText: string
  attachments: MailAttachment[]
  webLink: string
}

export interface MailDraftRequest {
  /** May hold several addresses. */
  to?: string
  cc?: string
  subject?: string
  body: string
  attachmentDocumentIds?: string[]
  replyToMessageId?: string
  replyAll?: boolean
}

export interface MailDraft {
  id: string
  to: string[]
  cc: string[]
  subject?: string
  /** The names of the files that were added. */
  attachments?: string[]
  webLink: string
  /** The names of attachments that could not be added. */
  missing: string[]
}

/** A mail of the server's own: an invitation, a reminder. */
export interface MailOutboxItem {
  id: string
  subject: string
  /** `invite`, `digest`, `access_ending`, `parent_letter`, or one that this client doesn't know. */
  kind: string
  to: string
  createdAt: string
  /** `sent`, `queued`, `failed`, `kept`, or one that this client doesn't know. */
  status: string
  error?: string
}

export interface MailOutbox {
  items: MailOutboxItem[]
  /** Whether a mail server is set up. */
  transportReady: boolean
}
