import type { OutgoingDocKind } from '../documents/outgoingDocuments'
import type { RichTextNode } from '../editor/richText'

export type EditorDocKind = 'letter' | 'offer' | 'invoice' | 'report' | 'note' | 'other'

export interface EditorDoc {
  id: string
  /** At most 300 characters. */
  title: string
  kind: EditorDocKind
  /** Rich text; a draft of the assistant may hold markdown. Clean it before showing it. */
  content: unknown
  meta: EditorDocMeta
  /** 0 for a document never saved. */
  version: number
  caseId: string | null
  updatedAt: string
  /** The document of the archive that the last filing as PDF made. */
  exportedDocumentId?: string | null
  /** Which version that was. Without it, the document counts as unchanged since. */
  filedVersion?: number
  /** Offers and invoices only. The server sets it. */
  billing?: EditorBilling | null
  /** Why a draft shouldn't go out as it stands, as a sentence: a reminder whose invoice was paid since. */
  outdated?: string | null
  /** False for what a colleague has begun. Without it, whoever may write deletes it. */
  canDelete?: boolean
}

/** What belongs to a document besides its text. Unknown keys travel along unchanged. */
export interface EditorDocMeta {
  recipient?: string | string[] | PostalAddress
  recipientEmail?: string
  date?: string
  subject?: string
  number?: string
  /** "Ihr Zeichen" */
  reference?: string
  customerNumber?: string
  validUntil?: string
  dueDate?: string
  serviceDate?: string
  /** Who wrote it. */
  contact?: string
  phone?: string
  positions?: StoredPosition[]
  /** Percent. */
  vatRate?: number
  comments?: EditorComment[]
  billingType?: OutgoingDocKind
  /** § 13b UStG. Never stored as false. */
  reverseCharge?: boolean
  /** § 19 UStG. */
  smallBusiness?: boolean
  buyerVatId?: string
  paymentDays?: number
  paymentTerms?: string
  skonto?: { percent?: number; days?: number }
  /** Routes an e-invoice to a public buyer. */
  leitwegId?: string
  /** Earlier partial invoices that a final invoice takes off. */
  deductions?: { number: string; date: string | null; net: number; vat: number; gross: number }[]
  [key: string]: unknown
}

export type PostalAddress = Partial<
  Record<'company' | 'name' | 'street' | 'zip' | 'city' | 'country', string>
>

/** Figures that can't be read are kept as they were typed. */
export interface StoredPosition {
  description: string
  quantity: number | string | null
  unit: string
  /** With up to four decimals. */
  unitPrice: number | string | null
  /** Counts before quantity and price. */
  total?: number
  /** Takes precedence over the rate of the document. */
  vatRate?: number
}

/** Anchored in the text by a `comment` mark with its id. */
export interface EditorComment {
  id: string
  text: string
  author: string
  authorId: string | null
  at: string
  resolved: boolean
}

export interface NewEditorDoc {
  title: string
  kind: EditorDocKind
  content: RichTextNode
  meta: EditorDocMeta
  version: 0
  caseId?: string | null
}

/** Title, kind and case are sent only when they changed. */
export interface EditorDocSave {
  content: RichTextNode
  meta: EditorDocMeta
  /** The version that the changes rest on. */
  version: number
  title?: string
  kind?: EditorDocKind
  caseId?: string | null
}

export type EditorExportFormat = 'pdf' | 'docx' | 'xlsx' | 'xrechnung'

export interface EditorExport {
  /** As it now lies in the archive. */
  document: { id: string }
}

export interface EditorHistoryEntry {
  actor: string
  /** `ai` for the assistant; people and the system have other values. */
  actorKind: string
  label: string
  /** The document of the archive that this step made. */
  documentId?: string | null
  at: string
}

export type Letterhead = Partial<
  Record<
    | 'name'
    | 'street'
    | 'zip'
    | 'city'
    | 'phone'
    | 'email'
    | 'web'
    | 'bank'
    | 'iban'
    | 'vatId'
    | 'taxNumber'
    | 'managingDirector',
    string
  >
>

/** Answered with the events `token`, `reset`, `done` and `error`. */
export interface AssistRequest {
  instruction: string
  selectionText?: string
  docId?: string
}

/* Offers and invoices as business records */

export type BillingStatus = 'draft' | 'final' | 'cancelled'

export interface EditorBilling {
  status: BillingStatus
  /** Given when the document becomes final. */
  number?: string | null
  billingType: OutgoingDocKind
  pdfDocumentId?: string | null
  xmlDocumentId?: string | null
}

/** German sentences. Nothing missing means ready; warnings don't block. */
export interface InvoiceCheck {
  missing: string[]
  warnings: string[]
}

export interface FinalizeResult {
  doc: EditorDoc
  number: string
  pdfDocumentId?: string | null
}

/** The cancellation invoice. */
export interface CancelResult {
  doc: EditorDoc
  number: string
}

export interface DeriveRequest {
  billingType: OutgoingDocKind
  /** The share of the order that a partial invoice asks for. */
  percent?: number
}

export interface InvoiceChainEntry {
  /** Of the editor document. */
  id: string
  billingType: OutgoingDocKind
  number: string | null
  gross: number | null
  status: BillingStatus
  /** The document that was asked about. */
  current: boolean
}

export interface NumberRange {
  billingType: OutgoingDocKind
  label: string
  /** The one in force this year. */
  prefix: string
  nextNumber: string
  /** How many numbers were given this year. */
  issued?: number
}

export interface NumberRangePatch {
  prefix?: string
  /** Only before the first number of the year. */
  nextSeq?: number
}

export interface GapReport {
  ok: boolean
  year: number
  ranges: { billingType?: OutgoingDocKind; gaps: string[]; orphans: string[] }[]
}

/* Dunning */

export interface DunningItem {
  /** Of the invoice in the archive. */
  documentId: string
  invoiceNumber: string | null
  title: string
  amount: number | null
  customer?: string | null
  dueDate: string
  daysOverdue: number
  /** Labels, such as "2. Mahnung", which is the last level. */
  lastLevel: string | null
  /** Null while none is due. */
  nextLevel: string | null
  nextFrom?: string | null
  interest?: DunningInterest | null
}

/** Default interest under § 288 BGB. */
export interface DunningInterest {
  amount: number
  from: string
  flatFee?: number | null
  /** Percentage points above the base rate. */
  margin: number
  /** `unknown` when the server can't tell whether the customer is a business. */
  customerKind: string
  rule: string
  source: string
  /** The day from which no base rate is known. */
  missingRateFrom?: string | null
}

export interface BaseRate {
  validFrom: string
  /** Percent; may be negative. */
  rate: number
}

export interface DunningDraft {
  level: string
  doc: EditorDoc
}

export interface DunningRun {
  created: DunningDraft[]
}

/* Serial letters and letters with evidence */

export interface SerialRow {
  name: string
  /** Lines joined by line feeds. */
  address?: string
  salutation?: string
  /** The values of own placeholders, by their lower-case names. */
  fields?: Record<string, string>
}

export interface SerialRecipients {
  partyIds: string[]
  rows: SerialRow[]
}

export interface SerialPreview {
  note: string
  recipients: { name: string; address: string[]; missing: string[] }[]
}

export interface SerialResult {
  documents: { id: string }[]
  combined?: { id: string } | null
}

export interface EvidenceResult {
  /** Of the PDF that holds letter and enclosures. */
  documentId: string
  anlagen: { id: string; title: string }[]
  skipped: { id: string; title: string }[]
}
