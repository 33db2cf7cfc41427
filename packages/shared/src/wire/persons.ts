import type {
  ApplicationState,
  EntryKind,
  RecordKind,
  ReturnAnswer,
  ReturnKind,
} from '../persons/personRecords'
import type { Branding } from './branding'

/* Days are ISO dates, amounts are euros. */

/** A patient, client, child or colleague as lists show them. */
export interface PersonRecordSummary {
  id: string
  kind: RecordKind
  name: string
  /** Names the person wherever the name must not stand. */
  pseudonym: string
  birthDate: string | null
  /** Their group, class or tour. */
  group: string | null
  /** How many there are. */
  entries: number
}

export interface PersonRecordList {
  items: PersonRecordSummary[]
  /** What the firm keeps records of, by its packs. */
  kinds: RecordKind[]
}

export interface PersonRecord extends Omit<PersonRecordSummary, 'entries'> {
  retentionBasis: string
  retentionUntil: string | null
  /** Ticks of the intake checklist by key; for children only. */
  checklist?: Record<string, boolean>
  /** A child's parents; left out by servers that keep them to themselves. */
  guardians?: Guardian[]
  /** The address of the child's page for its parents. */
  parentLink: string | null
  items: RecordEntry[]
}

export type PaymentState = 'soll' | 'bezahlt'

export interface RecordEntry {
  id: string
  kind: EntryKind
  date: string
  title: string
  note: string | null
  /** Until when a prescription, an absence or a proof holds. */
  validUntil: string | null
  amount: number | null
  /** An `ApplicationState`, a `PaymentState`, or `entschuldigt` for an absence. */
  status: string | null
  documentId: string | null
  documentTitle: string | null
}

export interface Guardian {
  name: string
  email: string
  /** In which language they read letters, as a code such as `tr`; null for German. */
  lang: string | null
}

export interface NewPersonRecord {
  kind: RecordKind
  name: string
  birthDate: string | null
  group: string | null
  /** Children with the same text share their bills. */
  family: string | null
  guardians: Guardian[]
}

/** What an entry needs depends on its kind. */
export interface NewRecordEntry {
  kind: EntryKind
  title?: string
  date?: string
  note?: string
  /** Left out for a proof that gets its kind's usual period; null for what has no end. */
  validUntil?: string | null
  status?: ApplicationState | PaymentState | 'entschuldigt'
  amount?: number
  data?: Record<string, string>
  documentId?: string
}

export interface NewRecordPhoto {
  /** A data URL. */
  image: string
  title?: string
  note?: string
  date: string
}

export interface ExpiringEntry {
  entry: { id: string; title: string; validUntil: string }
  akteId: string
  akteName: string
  /** Below zero once it has run out. */
  daysLeft: number
}

/** A record that has been kept for as long as the law asks. */
export interface RetentionDueRecord {
  id: string
  name: string
  pseudonym: string
  retentionUntil: string
}

export interface FamilyBalance {
  family: string
  children: { name: string }[]
  /** What is still owed. */
  open: number
}

export interface DunningDraft {
  subject: string
  text: string
}

export type RecordImportFormat = 'csv' | 'gdt' | 'fhir'

export interface RecordImport {
  format: RecordImportFormat
  kind: RecordKind
  /** The text of the file. */
  content: string
  /** Without it, nothing is created. */
  confirm: boolean
}

export interface RecordImportRow {
  name: string
  birthDate: string | null
  group: string | null
  /** There is a record of this person already. */
  existing: boolean
}

export interface RecordImportPreview {
  rows: RecordImportRow[]
  /** How many there were before. */
  skipped: number
  errors: string[]
  created: number
}

/** What an inspection of a care service asks to see. */
export interface EvidenceChecklist {
  /** How many items have papers. */
  complete: number
  /** How many proofs of the staff have run out. */
  personalOverdue: number
  items: { key: string; label: string; ok: boolean; documents: number }[]
}

export interface EvidenceBundle {
  title: string
  documentIds: string[]
  checklist: string
}

/** One request to the parents of all children, or of a group. */
export interface ReturnRound {
  id: string
  kind: ReturnKind
  title: string
  dueDate: string | null
  counts: { done: number; open: number; total: number }
  items: ReturnRoundItem[]
}

export interface ReturnRoundItem {
  akteId: string
  /** The child. */
  name: string
  status: ReturnAnswer
  answeredBy: string | null
  /** `link` when the answer came over the parents' page. */
  via: string | null
}

export interface NewReturnRound {
  kind: ReturnKind
  title: string
  /** The letter. */
  text: string
  dueDate: string | null
  amount: number | null
  /** Null for all children. */
  group: string | null
  /** The letter in other languages, by their codes. */
  translations?: Record<string, string>
}

export interface RoundMailPreview {
  /** How many mails would go out. */
  recipients: number
  /** For how many children. */
  children: number
  /** Names of children whose parents have given no address. */
  withoutEmail: string[]
  subject: string
  /** The text of one of the mails. */
  sample: string
}

/** What a child's parents see behind their link. */
export interface ParentPageView {
  /** The school or day-care. */
  org: string
  child: string
  items: ParentPageItem[]
  canReportSick: boolean
  /** The firm's look, where it has chosen one. */
  branding?: Branding
}

export interface ParentPageItem {
  id: string
  kind: ReturnKind
  title: string
  /** The letter. */
  text: string
  dueDate: string | null
  amount: number | null
  status: ReturnAnswer
}

export interface ParentAnswer {
  answer: Extract<ReturnAnswer, 'zugestimmt' | 'abgelehnt' | 'gelesen'>
  /** Who answers. */
  name: string
}

export interface SickReport {
  from: string
  to: string
  /** Who reports it. */
  name: string
}

/** What a calendar of school holidays brings into the deadlines. */
export interface SchoolYearPreview {
  items: { dueDate: string; title: string }[]
  created: number
  /** How many the firm had already. */
  skipped: number
}

export interface SchoolYearImport {
  /** The text of the calendar file. */
  ics: string
  fileName: string
  from: string
  to: string
  /** Without it, nothing is created. */
  apply: boolean
}
