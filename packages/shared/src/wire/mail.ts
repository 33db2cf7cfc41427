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

export interface MailPage {
  /** Newest first. */
  items: MailMessage[]
  /** Leads to older mails; null when none follow. */
  nextCursor: string | null
}

export interface MailFileRequest {
  /** File the mail itself, as an .eml document. */
  includeBody: boolean
  attachments: 'all' | 'none' | string[]
  /** Absent for the inbox, where the server sorts. */
  folderId?: string
  caseId?: string
  tags?: string[]
}

export interface MailFileResult {
  /** The document made from the mail itself. */
  mailDocumentId: string | null
  documentIds: string[]
  items: { attachmentId: string; documentId: string }[]
  /** All of it had been filed before, and nothing new was made. */
  alreadyFiled: boolean
}

export type MailRuleScope = 'attachments' | 'all' | 'mail'

/** What a person decides about a filing rule. */
export interface MailRuleBody {
  name: string
  enabled: boolean
  /** Null for the inbox. */
  outlookFolderId: string | null
  outlookFolderName: string | null
  /** Addresses, @domains or names, `*` as a wildcard, several separated by commas. */
  senderPattern: string | null
  subjectContains: string | null
  scope: MailRuleScope
  /** Null for the inbox, where the server sorts. */
  targetFolderId: string | null
  targetCaseId: string | null
  tags: string[]
}

/** Tells the server which new mails to file, and how. */
export interface MailRule extends MailRuleBody {
  id: string
  /** How often it has filed something. */
  matchCount: number
  position: number
}

/** What the rules would do with the latest mails. */
export interface MailRuleTestResult {
  note: string
  items: {
    subject: string
    from: string
    receivedAt: string
    /** The rule that would file the mail; empty when none would. */
    ruleName: string
    /** That rule is the one under test, not saved yet. */
    isDraftRule: boolean
    reason: string
  }[]
}

export interface MailSyncResult {
  checked: number
  /** Mails from which something was filed. */
  filedMails: number
  errors: string[]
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
