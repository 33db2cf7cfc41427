import type { DocumentSummary } from './documents'
import type { Deadline } from './tasks'

export type CaseKind = 'project' | 'case' | 'object' | 'person' | 'tax_year' | 'other'

export type CaseStatus = 'active' | 'done' | 'archived'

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
  meta?: unknown
}

export interface CaseDetail extends CaseRecord {
  documents?: DocumentSummary[]
  /** Soonest first; some may no longer be open. */
  deadlines: (Deadline & { daysLeft?: number })[]
  /** `invoicedGross`: the incoming invoices, in euros. */
  totals?: { documents: number; invoicedGross: number }
  [member: string]: unknown
}

export interface Party {
  id: string
  name: string
  kind: string
  documentCount: number
}
