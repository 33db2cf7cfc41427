import type { BauDefect } from '@vandrel/shared/wire/construction'
import { visibleWithCase } from '../cases/cases'
import { firmTable } from '../core/session'

export interface StoredDefect extends Omit<BauDefect, 'overdue' | 'invoice'> {
  caseId: string
  /** A defect that was captured without network is sent again until an answer comes, and counts once. */
  clientId: string | null
  invoiceDocumentId: string | null
  deadlineId: string | null
}

export const defects = firmTable<StoredDefect>('siteDefects', {
  missing: 'Diesen Mangel gibt es nicht mehr.',
  visibleTo: visibleWithCase,
})
