import type { DocumentSummary } from './documents'

/** The client reports `downloaded` and `shared`; the server notes the others itself. */
export type AccessPurpose = 'viewed' | 'file' | 'downloaded' | 'shared' | 'printed' | 'exported' | 'chat'

export interface DocumentAccessLog {
  people?: AccessLogPerson[]
  signals?: AccessSignal[]
}

export interface AccessLogPerson {
  /** `null` for accesses of the system. */
  userId: string | null
  actor: string
  /** Words of `AccessPurpose`; the server may know more. */
  purposes: string[]
  lastAt: string
}

/** A warning about the content: `prompt_injection`, `hidden_text` or a kind that we don't show. */
export interface AccessSignal {
  kind: string
}

/** What keeps a document from being deleted, and how far its deletion has come. */
export interface DocumentProtection {
  documentId: string
  /** May restore, decide purge reviews, and set or release holds. */
  canManage: boolean
  retention: { label: string; running: boolean }
  holds: LegalHold[]
  trash: TrashState | null
  /** Content and file are gone for good. */
  purged: boolean
  purgeReview: PurgeReview | null
  /** Why the document can't go into the trash now. */
  deleteBlocked: string | null
  bank: BankCheck | null
}

export interface LegalHold {
  id: string
  reason: string
  scope: 'document' | 'folder'
  folderName?: string | null
  setAt: string
  setBy?: string | null
}

export interface TrashState {
  deletedAt: string
  deletedBy?: string | null
  reason?: string | null
  /** From this day on the final deletion is proposed. */
  purgeReviewFrom: string
}

export interface PurgeReview {
  taskId: string
  /** `purge` asks to delete for good; any other value asks to put into the trash. */
  kind: string
}

export type PurgeDecision = 'delete' | 'keep'

export interface PurgeDecisionResult {
  ok: boolean
  /** `purged`, `trashed` or `requested`; any other value means that the document was kept. */
  result?: string
  message?: string
}

export interface BankCheck {
  alerts: BankAlert[]
  /** `bank_rejected` while the invoice is blocked because its account was refused. */
  hold: string | null
}

export interface BankAlert {
  taskId: string
  /** `iban_changed`, `iban_new`, `iban_unconfirmed`, `iban_other_party` or `similar_name_new_iban`. */
  code: string
  partyName: string
  oldIban?: string | null
  newIban: string
  page?: number | null
}

/** One of many documents that an action had to leave as it is. */
export interface SkippedDocument {
  id?: string
  reason: string
}

export interface TrashManyResult {
  /** Ids of the documents that went into the trash. */
  trashed: string[]
  skipped: SkippedDocument[]
}

export interface DocumentVersion {
  /** From 1. */
  versionNo: number
  fileName: string
  sizeBytes: number
  createdAt: string
  createdBy?: string | null
  note?: string | null
  current: boolean
}

export interface DocumentVersionList {
  current: number
  /** Why no version can be uploaded or restored now. */
  locked: string | null
  items: DocumentVersion[]
}

export interface VersionComparison {
  from: number
  to: number
  reason?: string | null
  comparable: boolean
  added: number
  removed: number
  lines: DiffLine[]
}

export interface DiffLine {
  op: 'same' | 'add' | 'del'
  text: string
}

export interface DocumentNote {
  id: string
  authorName: string
  createdAt: string
  /** Mentions stand in it as tokens. */
  body: string
  /** Who was told of the note. */
  mentions: { name: string }[]
}

export interface PaymentCheck {
  warning: string | null
}

/** Whether an invoice holds all that § 14 (4) UStG demands. */
export interface InvoiceRequirementsCheck {
  applies: boolean
  missing: string[]
  message: string
  /** The lighter rules for small amounts (§ 33 UStDV) were applied. */
  kleinbetrag: boolean
}

export interface BookingPeriodInfo {
  /** YYYY-MM; `null` while no date is known. */
  period: string | null
  /** `manual` when set by hand; any other value means automatic. */
  source: string
  autoFrom?: 'invoice_date' | 'document_date' | 'created_at' | null
  /** Begins with "Wirtschaftsjahr ". */
  fiscalYear?: string | null
  hint?: { text: string; law: string } | null
}

export interface SimilarDocument {
  id: string
  title: string
  docType: string
  documentDate: string | null
  /** Share of equal text, 0 to 1. */
  score: number
}

/** Somebody has taken the document out to work on it. */
export interface DocumentCheckout {
  mine: boolean
  userName: string
  note: string
  expiresAt: string
}

/** The values that a document still lacks for its next use. */
export interface WorkflowNeed {
  /** None or empty when nothing is missing. */
  question?: string | null
  /** `type` is `money`, `number` or `date`; any other value is a text. */
  missing: { key: string; label: string; type: string }[]
}

/** What a smart folder would hold. */
export interface SmartPreview {
  total: number
  items: DocumentSummary[]
}
