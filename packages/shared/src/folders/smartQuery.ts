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
}
