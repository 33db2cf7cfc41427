/*
 * Shapes of the records that the local server keeps for paperwork; there are only types here, so
 * nothing of it remains at run time. A StoredDocument holds its facts, history and filing summary
 * within itself, so changing one fact means writing the whole array back. Sender, folder, case and
 * zone are linked by id instead and have to be looked up. Nearly all records carry a tenantId,
 * which is what keeps the data of one tenant apart from that of another.
 */
import type { SavedSearch } from '../filing/savedSearch'

/**
 * While 'processing', a document refuses confirming, organizing and fact corrections with 409. A
 * completed confirmation sets 'filed'; voiding sets 'voided' and keeps the record.
 */
export type DocumentStatus = 'processing' | 'needs_review' | 'filed' | 'error' | 'voided'

export interface Fact {
  id: string
  key: string
  label: string
  valueType: 'money' | 'number' | 'percent' | 'date' | 'iban' | 'boolean' | 'text'
  valueText: string
  valueNum: number | null
  valueDate: string | null
  /**
   * Confirming turns 'proposed' into 'confirmed' and leaves facts in the other three states as
   * they are.
   */
  status: 'proposed' | 'confirmed' | 'superseded' | 'rejected'
  source: 'rule' | 'user'
  confidence: number
  page: number | null
  bbox: { x: number; y: number; w: number; h: number } | null
  quote: string | null
}

export interface HistoryEntry {
  id: string
  action: string
  label: string
  actor: string
  actorKind: 'user' | 'system'
  at: string
}

export interface StoredDocument {
  id: string
  tenantId: string
  /** The capture it came from: a capture sent twice becomes one document. */
  clientId: string | null
  createdBy: string
  zoneId: string | null
  folderId: string | null
  caseId: string | null
  title: string
  docType: string
  /**
   * Becomes 1 when a person picks the type by hand.
   */
  typeConfidence: number
  status: DocumentStatus
  source: string
  mime: string
  fileName: string
  sizeBytes: number
  sha256: string
  pages: { width: number; height: number }[]
  documentDate: string | null
  amountGross: number | null
  senderId: string | null
  tags: string[]
  createdAt: string
  capturedAt: string | null
  geo: unknown
  /**
   * 'personnel' and 'health' block the thumbnail whatever the docType is; 'general' and 'finance'
   * leave that decision to the docType.
   */
  dataClass: 'general' | 'finance' | 'personnel' | 'health'
  errorMessage: string | null
  facts: Fact[]
  history: HistoryEntry[]
  /** Values that someone typed into columns of the folder. */
  fieldValues: Record<string, string | number | boolean | null>
  filing: FilingSummary | null
  /**
   * The type the thumbnail was uploaded with, sent back as its Content-Type; null while there is
   * none to serve.
   */
  thumbMime: string | null
}

export interface FilingSummary {
  text: string
  at: string
  /**
   * Null when no folder was chosen; organizing then sets the document's own folderId to null as
   * well, so that the two agree.
   */
  folder: { id: string; by: 'zone' | 'rule' | 'project' | 'inbox' | 'user' | 'kept'; reason: string } | null
  fields: { key: string; label: string; text: string; page: number | null }[]
  missing: { label: string }[]
}

/** The recognised text; kept apart, because documents are written often and their text once. */
export interface DocumentText {
  id: string
  text: string
}

export interface Party {
  id: string
  tenantId: string
  name: string
  kind: 'company' | 'person' | 'authority'
}

export interface Deadline {
  id: string
  tenantId: string
  /**
   * Voiding a document sets the deadlines with its id to 'done'; one with null belongs to no
   * document and is left alone.
   */
  documentId: string | null
  caseId: string | null
  ownerId: string | null
  title: string
  kind: string
  dueDate: string
  status: 'open' | 'done'
  amount: number | null
  note: string | null
}

export interface Task {
  id: string
  tenantId: string
  /** Whom it waits for; null: anyone who may write. */
  assigneeId: string | null
  documentId: string | null
  kind: 'review' | 'approve' | 'reply' | 'pay' | 'sign' | 'custom'
  title: string
  detail: string
  status: 'open' | 'snoozed' | 'done' | 'approved' | 'rejected' | 'dismissed'
  dueDate: string | null
  /** A day on which a snoozed task is open again. */
  snoozedUntil: string | null
  createdAt: string
}

export interface CaseRecord {
  id: string
  tenantId: string
  kind: 'project' | 'case' | 'object' | 'person' | 'tax_year' | 'other'
  name: string
  number: string | null
  status: 'active' | 'done' | 'archived'
  meta: unknown
  createdAt: string
}

export interface FolderField {
  id: string
  key: string
  label: string
  type: 'text' | 'number' | 'money' | 'date' | 'checkbox' | 'select' | 'person' | 'link'
  /** Where the value is read from: fact keys, or document properties beginning with @, parted by |. */
  sourceKey: string | null
  required: boolean
  options: string[]
  order: number
  readOnly: boolean
}

export interface Folder {
  id: string
  tenantId: string
  parentId: string | null
  caseId: string | null
  name: string
  icon: string | null
  color: string
  kind: 'folder' | 'project' | 'smart'
  isInbox: boolean
  order: number
  description: string
  smartQuery: SavedSearch | null
  fields: FolderField[]
  /** Documents of these types go here by themselves. */
  docTypes: string[]
}

export interface Zone {
  id: string
  tenantId: string
  name: string
  icon: string | null
  color: string | null
  folderId: string | null
  caseId: string | null
  presets: Record<string, string>
  rules: ZoneRule[]
  isInbox: boolean
  autoStampReceived: boolean
}

export interface ZoneRule {
  /**
   * Each condition is optional, so the type also allows a rule that has none.
   */
  if: { docTypes?: string[]; sender?: string; minAmount?: number; text?: string }
  then: { folderId?: string; tags?: string[]; fields?: Record<string, string> }
}
