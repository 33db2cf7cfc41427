import type { DocTypeId } from '../documents/documentTypes'

/** The saved search of a smart folder. Every condition that is given must hold. */
export interface SmartQuery {
  docTypes?: DocTypeId[]
  /** Invoices received or sent. */
  direction?: 'in' | 'out'
  unpaid?: boolean
  status?: string[]
  /** Deadlines that are still open. */
  deadlineKinds?: string[]
  dueWithinDays?: number
  /** All of these tags. */
  tags?: string[]
  /** At least one of these tags. */
  anyTags?: string[]
  /** None of these tags. */
  notTags?: string[]
  /** Part of the sender's name. */
  partyName?: string
  minAmount?: number
  maxAmount?: number
  /** ISO days that bound the document's date. */
  from?: string
  to?: string
  caseId?: string
  folderIds?: string[]
  text?: string
  /** Conditions on the values read from the document. */
  fields?: { key: string; op: 'contains' | 'gte' | 'lte'; value: string | number }[]
}
