/** An address at which papers reach the archive by mail: the firm's, or a zone's own. */
export interface InboundAddress {
  /** Null when inbound mail is not set up on this server. */
  address: string | null
  /** Mails arrive only while the server's inbound mailbox is switched on. */
  enabled: boolean
  /** Whole addresses, or domains with a leading at sign. Empty: everyone may write. */
  allowSenders: string[]
}

export interface InboundMail {
  id: string
  subject: string
  sender: string
  /** Empty for the firm's address. */
  zoneName: string
  receivedAt: string
  /** `held` waits for an administrator, because the sender is not on the list. */
  status: 'filed' | 'held' | 'rejected'
  documentId: string | null
  attachments: number
  /** Attachments that were not filed, and why. */
  skipped: { name: string; reason: string }[]
  /** Why a mail was rejected; "abgelehnt" when a person did it. */
  detail: string
}

/** A mailbox that the server collects over IMAP. Its password never comes back. */
export interface ImapMailbox {
  id: string
  label: string
  username: string
  /** Absent when the server found it by itself. */
  host?: string | null
  folder: string
  /** Only mails from these senders are filed. */
  senderPattern: string | null
  enabled: boolean
  /** `auth` when the sign-in fails, `error` when the last run did; anything else means that collecting works. */
  status: string
  lastSyncAt: string | null
  lastError: string | null
  filedCount: number
}

export interface ImapMailboxRequest {
  username: string
  password: string
  folder: string
  host?: string
  senderPattern: string | null
}

export interface ImapSyncResult {
  filed: number
  errors: string[]
}
