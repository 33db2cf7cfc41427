/** A folder of the connected mailbox. */
export interface MailFolder {
  id: string
  name: string
  /** Absent for folders that someone made. */
  wellKnown?: 'inbox' | 'sentitems' | 'drafts' | 'archive' | 'deleteditems' | 'junkemail' | 'outbox'
  unread: number
}
