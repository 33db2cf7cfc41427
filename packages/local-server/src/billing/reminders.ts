import { firmTable } from '../core/session'
import { visibleWithPaper } from '../documents/documents'

interface Reminder {
  id: string
  documentId: string
  editorDocId: string
  day: string
  /** Interest and fee that it asks for besides. */
  extraCents?: number
}

/** The letters that were written about an invoice. */
export const reminders = firmTable<Reminder>('reminders', { visibleTo: visibleWithPaper })
