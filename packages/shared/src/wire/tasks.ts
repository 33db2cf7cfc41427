export interface TaskAction {
  id: string
  label: string
  primary: boolean
}

export interface Task {
  id: string
  /** `review`, `approve`, `reply`, `pay`, `sign` or `custom`. */
  kind: string
  title: string
  detail: string
  /** `open`, `snoozed`; any other value means closed. */
  status: string
  dueDate: string | null
  createdAt: string
  document: { id: string; title: string; docType: string } | null
  actions: TaskAction[]
}

export interface TaskBatchResult {
  done: unknown[]
  failed: { id: string; message: string }[]
}

/** A prepared mail that asks a supplier about one of their documents. */
export interface SupplierInquiry {
  draft: {
    to?: string | null
    subject?: string | null
    body?: string | null
    attachmentDocumentIds: string[]
  }
  supplier?: string | null
  /** No address of the supplier is on file. */
  missingEmail: boolean
  sources: { documentId: string; title: string }[]
}

export interface TaskCount {
  open: number
  needsReview?: number
}

export type DeadlineKind =
  'payment' | 'skonto' | 'objection' | 'cancellation' | 'reminder' | 'appointment' | 'retention' | 'custom'

export type DeadlineStatus = 'open' | 'done'

export interface Deadline {
  id: string
  title: string
  kind: DeadlineKind
  dueDate: string
  status: DeadlineStatus
  amount: number | null
  document: { id: string; title: string } | null
  owner?: { id: string; name: string } | null
  caseId?: string
  /** Of its project or case file, where no document tells what it is about, or only for which client. */
  caseName?: string
  note?: string
  /** It stands in the law office's book, where alone it is finished. */
  legal?: true
}

/** A task that the user has given to a colleague. */
export interface DelegatedTask {
  id: string
  title: string
  assignee: { id?: string; name: string }
  dueDate: string | null
  overdue: boolean
  escalatedAt: string | null
  /** Days after the due day at which the server escalates: 0, 1, 3 or 7; null for never. */
  escalateAfterDays: number | null
  /** When the user last asked about it. */
  followupAt: string | null
  /** While set, the user can't ask again. */
  nextFollowupAt: string | null
}

export interface FollowUpResult {
  followupAt: string
  assigneeName: string
}
