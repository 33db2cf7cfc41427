import type { DataClass, DocumentFolder, DocumentSummary } from './documents'
import type { FilingSummary } from './filingSummary'

export type FolderKind = 'folder' | 'project' | 'smart'

export interface FolderNode {
  id: string
  name: string
  icon: string | null
  color: string
  kind: FolderKind
  parentId: string | null
  caseId: string | null
  isInbox: boolean
  children: FolderNode[]
  total: number
  /** Hits of a smart folder. */
  count: number
  needsYou: number
}

export interface FolderTree {
  items: FolderNode[]
  inboxId: string | null
  documents: number
}

export interface Folder extends FolderNode {
  description: string
  smartQuery?: unknown
  fields: FolderColumnField[]
}

/** A column that a folder defines. */
export interface FolderColumnField {
  id: string
  key: string
  label: string
  type: string
  sourceKey: string | null
  required: boolean
  options: string[]
  order: number
  readOnly: boolean
}

export interface FieldValue {
  value: unknown
  text: string
  source?: string
  status?: string
  documentId?: string
}

export interface FolderTablePage {
  folder: Folder
  columns: FolderColumnField[]
  items: {
    document: DocumentSummary & { dataClass?: DataClass }
    folderId: string
    values: Record<string, FieldValue>
  }[]
  total: number
  totalCapped?: boolean
  nextCursor: string | null
}

export interface DocumentFiling {
  folder: DocumentFolder | null
  columns: FolderColumnField[]
  values: Record<string, FieldValue>
  organizedSummary: FilingSummary | null
}

export interface FilingZone {
  id: string
  name: string
  icon: string | null
  color: string | null
  folderId: string | null
  folder: { path: string[] } | null
  presets: Record<string, string>
  rules: unknown[]
  outlookFolderId: string | null
  caseId: string | null
  isInbox: boolean
  autoStampReceived: boolean
  today: number
  [member: string]: unknown
}

export interface BackfillPreview {
  text: string
  /** `null` when nothing would change. */
  card: { runId: string; stepId: string; rows: { label: string; before: string; after: string }[] } | null
}

export interface BackfillJournalEntry {
  id: string
  label: string
  count: number
  createdAt: string
  undoneAt: string | null
}
