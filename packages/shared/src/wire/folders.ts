import type { FolderFieldType } from '../folders/folderFields'
import type { SmartQuery } from '../folders/smartQuery'
import type { DataClass, DocumentFolder, DocumentStatus, DocumentSummary } from './documents'
import type { FilingSummary } from './filingSummary'

export type FolderKind = 'folder' | 'project' | 'smart'

export type FolderColor = 'yellow' | 'blue' | 'teal' | 'violet' | 'rose' | 'gray'

export interface FolderNode {
  id: string
  name: string
  icon: string | null
  /** A `FolderColor`; older folders carry other words. */
  color: string
  kind: FolderKind
  parentId: string | null
  caseId: string | null
  isInbox: boolean
  /** The place among its neighbours. */
  order?: number
  children: FolderNode[]
  total: number
  /** Hits of a smart folder. */
  count: number
  needsYou: number
}

export interface FolderTreeResponse {
  items: FolderNode[]
  inboxId: string | null
  documents: number
}

export interface Folder extends FolderNode {
  description: string
  smartQuery?: SmartQuery | null
  fields: FolderField[]
}

/** What is sent to create or change a folder. */
export interface FolderInput {
  name: string
  icon: string
  color?: FolderColor
  description?: string
  /** Only when creating. */
  kind?: 'folder' | 'smart'
  parentId?: string | null
  smartQuery?: SmartQuery
}

/** A column that a folder defines. */
export interface FolderField {
  id: string
  key: string
  label: string
  type: FolderFieldType
  sourceKey: string | null
  required: boolean
  options: string[]
  order: number
  readOnly: boolean
}

export interface FolderFieldInput {
  label: string
  type: FolderFieldType
  /** Only for a `select`. */
  options?: string[]
  required: boolean
}

export interface FieldValue {
  value: string | number | boolean | null
  text: string
  /** `user`, `document` or where the fact came from; none for an empty value. */
  source: string | null
  confidence?: number | null
  factId?: string | null
  page?: number | null
  status?: string | null
  documentId?: string | null
}

export type ColumnFilterOp = 'eq' | 'neq' | 'contains' | 'gt' | 'gte' | 'lt' | 'lte' | 'empty' | 'notEmpty'

export interface ColumnFilter {
  key: string
  op: ColumnFilterOp
  value?: string | number | boolean
}

export interface FolderTableRow {
  document: DocumentSummary & { dataClass?: DataClass | null }
  /** Where the document lies, which may be a subfolder of the table's. */
  folderId: string | null
  values: Record<string, FieldValue>
}

export interface FolderTablePage {
  folder: Folder
  columns: FolderField[]
  items: FolderTableRow[]
  total: number
  totalCapped?: boolean
  nextCursor: string | null
}

export interface DocumentFiling {
  folder: DocumentFolder | null
  columns: FolderField[]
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
  rules: ZoneRule[]
  outlookFolderId: string | null
  caseId: string | null
  isInbox: boolean
  autoStampReceived: boolean
  /** Its place among the zones. */
  order?: number
  today: number
  /** Documents with open questions. */
  needsYou: number
  documentCount: number
  recent: { id: string; title: string; status: DocumentStatus }[]
  health: ZoneHealth | null
}

export interface ZoneHealth {
  level: 'ok' | 'warn' | 'error'
  text: string
  limits: { rules: number; maxRules: number; maxUploadMb: number }
  channels: { mailAddress: boolean; outlook: boolean }
}

export type ZoneApprovalRole = 'owner' | 'manager' | 'admin' | 'member'

/** Of a zone's rules the first that matches decides. Each half holds at least one key. */
export interface ZoneRule {
  if: { docTypes?: string[]; sender?: string; minAmount?: number; text?: string }
  then: {
    folderId?: string
    tags?: string[]
    fields?: Record<string, unknown>
    approval?: { role: ZoneApprovalRole; minAmount?: number }
    workflowId?: string
  }
}

export interface FilingZoneInput {
  name: string
  icon: string
  color: FolderColor
  presets: Record<string, string>
  rules: ZoneRule[]
  /** Left out for the inbox zone. */
  folderId?: string | null
  /** Left out when the mailbox could not be read, so that the zone stays connected. */
  outlookFolderId?: string | null
  caseId?: string
}

export type BackfillRequest = { scope: 'inbox' } | { scope: 'folder'; folderId: string }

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

export type FolderVisibilityMode = 'inherit' | 'company' | 'members' | 'people' | 'private' | 'admins'

/** Who may see a folder. */
export interface FolderRights {
  folderId: string
  /** The folder's own rule; none when it inherits. */
  mode: FolderVisibilityMode | null
  effective: Exclude<FolderVisibilityMode, 'inherit'>
  /** The folder whose rule is in force. */
  from: { folderId: string; name: string } | null
  /** Nobody chose the rule in force. */
  isDefault: boolean
  /** Confidential unless someone says otherwise. */
  sensitive: boolean
  people: { userId: string; name: string }[]
  groups?: { id: string; name: string }[]
  project: { folderId: string; members: { userId: string }[] } | null
  canEdit: boolean
}

export interface FolderRule {
  mode: Exclude<FolderVisibilityMode, 'inherit'> | null
  people?: string[]
  groups?: string[]
}
