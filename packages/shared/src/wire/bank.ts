/** Seen from the firm: `outgoing` for an invoice it wrote, `incoming` for one it received. */
export type InvoiceDirection = 'outgoing' | 'incoming'

export type PaymentKind = 'full' | 'skonto' | 'partial'

/** That a booking pays an open invoice, as the server proposes it. Amounts are euros, days ISO dates. */
export interface MatchSuggestion {
  id: string
  /** Safe enough to be confirmed together with others. */
  bulk: boolean
  direction: InvoiceDirection
  kind: PaymentKind
  /** From 0 to 1. */
  confidence: number
  reasons: { label: string }[]
  /** With any of them, confirming takes a second press. */
  warnings: string[]
  /** Whoever asks has read in the statement, and the amount takes another person. */
  needsSecondPerson: boolean
  paidAmount: number
  partyName: string | null
  documentTitle: string
  invoiceNumber: string | null
  booking: { source: string; date: string; name: string | null; purpose: string }
}

/** A booking that pays no invoice the server knows of. */
export interface BankTransaction {
  id: string
  bookingDate: string
  /** Below zero for money paid out. */
  amount: number
  counterpartyName: string | null
  purpose: string
}

export interface OpenItem {
  documentId: string
  direction: InvoiceDirection
  partyName: string | null
  title: string
  invoiceNumber: string | null
  openAmount: number
}

export interface StatementInfo {
  fileName: string
  count: number
}

export interface BankConnection {
  id: string
  institutionName: string
  /** `pending`, `linked`, `expired`, `error`; others may come. */
  status: string
  lastSyncAt: string | null
  /** Until when the bank's consent holds. */
  validUntil: string | null
}

export interface BankAccessInfo {
  /** Bookings can be fetched from the bank itself. */
  available: boolean
  connections: BankConnection[]
}

export interface BankSettings {
  /** In euros; null when nobody has to confirm twice. */
  fourEyesAbove: number | null
  /** Null for the usual account of the chart of accounts. */
  datevAccount: string | null
}

export interface BankOverview {
  suggestions: MatchSuggestion[]
  unmatched: BankTransaction[]
  openItems: OpenItem[]
  statements: StatementInfo[]
  aggregator: BankAccessInfo
  settings: BankSettings
  canDecide: boolean
}

export interface BankInstitution {
  id: string
  name: string
  bic: string
}

export const CSV_FIELDS = [
  'bookingDate',
  'valueDate',
  'amount',
  'debit',
  'credit',
  'side',
  'name',
  'iban',
  'purpose',
  'currency',
] as const

/** What a column of a statement in CSV form can hold. */
export type CsvField = (typeof CSV_FIELDS)[number]

/** Header texts with what their columns hold. */
export type CsvMapping = Record<string, CsvField>

export interface CsvPreview {
  /** The header texts in the order of the file. */
  columns: string[]
  /** The first rows. */
  sample: string[][]
  /** The server's guess. */
  mapping: CsvMapping
}

export interface BankImportBody {
  fileName: string
  contentBase64: string
  /** Asks for the columns of a CSV file instead of reading its bookings. */
  previewOnly?: true
  mapping?: CsvMapping
}

export interface BankImportCounts {
  added: number
  /** Known already, and skipped. */
  duplicates: number
  suggestions: number
  /** Left out, since their day or amount can't be read. */
  unread?: number
}

export type BankImportResult = BankImportCounts | { csv: CsvPreview }

export interface MatchDecisionResult {
  paid: number
  partial: number
  skipped: { reason: string }[]
}
