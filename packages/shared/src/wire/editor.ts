export interface EditorDoc {
  id: string
  title: string
  kind: 'letter' | 'offer' | 'invoice' | 'report' | 'note' | 'other'
  /** Rich text. */
  content: unknown
  meta: Record<string, unknown>
  /** 0 for a document never saved. */
  version: number
  caseId: string | null
  updatedAt: string
  exportedDocumentId?: string | null
  billing?: unknown
}
