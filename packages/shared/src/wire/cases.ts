import type { DocumentSummary } from './documents'
import type { Deadline, Task } from './tasks'

export type CaseKind = 'project' | 'case' | 'object' | 'person' | 'tax_year' | 'other'

export type CaseStatus = 'active' | 'done' | 'archived'

/** What the trade keeps with the case itself, by the keys of its fields; an empty field has no entry. */
export type CaseDetailValues = Record<string, string>

/** A project, a case file or another thing that documents belong to. */
export interface CaseRecord {
  id: string
  kind: CaseKind
  name: string
  number: string | null
  status: CaseStatus
  documentCount: number
  openDeadlines: number
  lastActivity?: string | null
  meta?: { details?: CaseDetailValues } | null
}

/** A field that the firm's trades keep with a case, such as the site's address, with its value. */
export interface CaseDetailField {
  key: string
  label: string
  /** `text`, `date`, `select` and others, which are written as text. */
  type: string
  /** Of a `select`. */
  options?: string[]
  /** An ISO day for a `date`. */
  value?: string | null
}

/** Amounts in euros, gross. */
export interface CaseTotals {
  documents: number
  /** The incoming invoices. */
  invoicedGross: number
  /** The firm's own invoices. */
  outgoingGross?: number
  /** The incoming invoices by kind of cost. */
  categories?: { label: string; gross: number }[]
}

export interface CaseDetail extends CaseRecord {
  documents?: DocumentSummary[]
  /** Soonest first; some may no longer be open. */
  deadlines: Deadline[]
  doneDeadlines?: Deadline[]
  tasks?: Task[]
  /** In the order in which they are shown. */
  details?: CaseDetailField[]
  totals?: CaseTotals
}

/** A conversation with the assistant about the case. */
export interface CaseConversation {
  id: string
  title: string
  updatedAt: string
}

export interface Party {
  id: string
  name: string
  kind: string
  documentCount: number
}
