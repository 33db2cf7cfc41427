import type { Tone } from '../look/tone'
import type { CaseKind } from './cases'
import type { FilingSummary } from './filingSummary'
import type { FolderKind } from './folders'
import type { Deadline, Task } from './tasks'

export type DocumentStatus = 'processing' | 'needs_review' | 'filed' | 'error' | 'voided'

export type DataClass = 'general' | 'finance' | 'personnel' | 'health'

/** A short label chosen by the server. */
export interface DocumentChip {
  label: string
  tone: Tone
}

export interface DocumentParty {
  id: string
  name: string
}

export interface DocumentCaseRef {
  id: string
  name: string
  number: string | null
  kind: CaseKind
}

/** A document as lists show it. */
export interface DocumentSummary {
  id: string
  title: string
  docType: string
  /** 0 to 1. */
  typeConfidence: number
  status: DocumentStatus
  source: DocumentSource
  mime: string
  pageCount: number
  documentDate: string | null
  amountGross: number | null
  /** ISO 4217; none means EUR. */
  currency: string | null
  isEinvoice: boolean
  sender: DocumentParty | null
  case: DocumentCaseRef | null
  tags: string[]
  chips: DocumentChip[]
  createdAt: string
}

export type ReceivedSource = 'upload' | 'camera' | 'mail' | 'share' | 'stamp' | 'manual' | 'other'

/** A document as its own screen shows it. */
export interface DocumentDetail extends DocumentSummary {
  fileName: string
  sizeBytes: number
  /** Changes with every new version of the file. */
  sha256: string | null
  pages: { width: number; height: number }[]
  capturedAt: string | null
  geo: object | null
  dataClass: DataClass | null
  errorMessage: string | null
  summary: string | null
  textPreview: string
  receivedAt: string | null
  receivedSource: ReceivedSource | null
  receivedQuote: string | null
  filingNo: string | null
  folder: DocumentFolder | null
  facts: Fact[]
  links: DocumentLink[]
  deadlines: Deadline[]
  tasks: Task[]
  history: HistoryEntry[]
  organizedSummary: FilingSummary | null
}

export interface DocumentFolder {
  id: string
  name: string
  icon: string | null
  color: string
  kind: FolderKind
  /** Names from the top level down. */
  path: string[]
}

export type FactValueType = 'money' | 'number' | 'percent' | 'date' | 'iban' | 'boolean' | 'text'

export type FactStatus = 'proposed' | 'confirmed' | 'superseded' | 'rejected'

/** Who found a fact; a newer server may know more. */
export type FactSource = 'einvoice' | 'rule' | 'ai' | 'user' | 'form'

/** A value found in a document. */
export interface Fact {
  id: string
  key: string
  label: string
  valueType: FactValueType
  valueText: string
  valueNum: number | null
  valueDate: string | null
  status: FactStatus
  source: FactSource | (string & {})
  /** 0 to 1. */
  confidence: number
  /** From 1. */
  page: number | null
  /** In the units of the page, from its top left corner. */
  bbox: { x: number; y: number; w: number; h: number } | null
  quote: string | null
}

export interface DocumentLink {
  id: string
  status: 'proposed' | 'confirmed' | 'rejected'
  label: string
  other: { id: string; title: string; docType: string }
  confidence: number
  reason: string | null
}

export interface HistoryEntry {
  id: string
  action: string
  label: string
  actor: string
  actorKind: string
  at: string
}

export interface DocumentListPage {
  items: DocumentSummary[]
  nextCursor: string | null
  total: number
  /** The server stopped counting: `total` is a lower bound. */
  totalCapped?: boolean
}

/** How a document came in. `form` and `editor` are made by the server, which may know further ways. */
export type DocumentSource = 'upload' | 'camera' | 'share' | 'voice' | 'form' | 'editor' | (string & {})

/** The form fields that go with an uploaded file. Empty values are not sent, objects go as JSON. */
export type UploadFields = {
  source?: DocumentSource
  capturedAt?: string
  /** The server echoes it, and knows a repeated upload by it. */
  clientId?: string
  caseId?: string | null
  /** Where the file was captured; `accuracy` in metres. */
  geo?: { lat: number; lng: number; accuracy?: number } | string | null
  /** The filing zone that takes the file. */
  zoneId?: string | null
  /** The folder that the new document is moved into. */
  folderId?: string | null
  title?: string | null
  confidential?: 'sick'
  /** The file holds these photos, one after another. They become one document. */
  photos?: { name: string; type: string; size: number }[]
}

/** The server's answer to an uploaded file. */
export interface UploadAnswer {
  document: {
    id: string
    docType: string
    mime: string
    title?: string
    createdAt?: string
    /** Null also when the project that was named is gone, or hidden from the user. */
    case?: DocumentCaseRef | null
  }
  /** The server had this file from elsewhere. Not set when a capture is sent again because its answer was lost. */
  duplicate?: boolean
  archive?: boolean
  clientId?: string
}

export interface UploadStart {
  clientId: string
  fileName: string
  mime: string
  size: number
  sha256?: string
}

/** What the server holds of an upload. Starting with the same client id again continues it. */
export interface UploadSession {
  id: string
  received: number
  chunkSize?: number
}
