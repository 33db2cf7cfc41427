import type { FormTemplate } from '../forms/formTemplates'
import type { Card, RequestCardSource } from '../pendro/cards'
import type { UiIntent } from '../pendro/uiIntents'
import type { LibraryAction } from './actions'
import type { ConfirmStatus, PreviewRow } from './conversations'
import type { DocumentStatus } from './documents'
import type { RiskCheck } from './risk'

export interface BriefingCardData extends Card {
  kind: 'briefing'
  dateLabel: string
  greeting: string
  /** `filed` counts since yesterday. */
  stats: { needsYou: number; filed: number; linked: number }
  /** Documents that are being read right now. */
  processing?: number
}

export interface DocumentsCardData extends Card {
  kind: 'documents'
  documentIds: string[]
  title?: string
  /** How many documents the answer stands for; it may name fewer. */
  total?: number
  folderId?: string
  query?: string
}

export interface DocumentCardData extends Card {
  kind: 'document'
  documentId: string
  page?: number
  /** The key of the fact that the answer is about. */
  focusField?: string
  /** Questions to go on with. */
  actions?: string[]
}

export interface CaptureItem {
  clientId?: string
  documentId?: string
  fileName: string
  title?: string
  status?: DocumentStatus | 'uploading'
  docType?: string | null
}

export interface CaptureCardData extends Card {
  kind: 'capture'
  items: CaptureItem[]
  done?: boolean
}

export interface ConfirmInput {
  key: string
  label: string
  value: string
  /** `longtext`, `date`, `email` or `amount`; anything else is one line of text. */
  type: string
  required?: boolean
}

export interface ConfirmItem {
  id: string
  label: string
  detail?: string
  /** Absent counts as chosen. */
  selected?: boolean
}

/** A step that changes data and waits for the user's yes. */
export interface ConfirmCard extends Card {
  kind: 'confirm'
  runId: string
  stepId: string
  title: string
  rows: PreviewRow[]
  inputs?: ConfirmInput[]
  items?: ConfirmItem[]
  /** Absent counts as `pending`. */
  status?: ConfirmStatus
  result?: string
}

export interface ChoiceOption {
  value: string
  label: string
  icon?: string
}

export interface ChoiceCardData extends Card {
  kind: 'choice'
  question: string
  options: ChoiceOption[]
  multi?: boolean
  allowText?: boolean
  submitLabel?: string
  selected?: string[]
  /** The host puts it before a typed answer. */
  textPrefix?: string
}

export interface CompareRow {
  label: string
  left: string
  right: string
  diff: boolean
  delta?: string
}

export interface CompareCardData extends Card {
  kind: 'compare'
  title?: string
  leftId: string
  rightId: string
  leftLabel?: string
  rightLabel?: string
  rows: CompareRow[]
}

export interface DraftCardData extends Card {
  kind: 'draft'
  editorDocId: string
}

export interface MailDraftCardData extends Card {
  kind: 'mail_draft'
  to: string
  cc?: string
  subject: string
  body: string
  /** Ids of documents. */
  attachmentIds?: string[]
  replyToMessageId?: string
}

export interface FolderCardData extends Card {
  kind: 'folder'
  folderId: string
}

export interface CaseCardData extends Card {
  kind: 'case'
  caseId: string
}

export interface MailsCardData extends Card {
  kind: 'mails'
  messageIds: string[]
  folder?: string
  title?: string
}

export interface NoticeCardData extends Card {
  kind: 'notice'
  text: string
  tone: 'info' | 'success' | 'warning' | 'error'
}

export interface SuggestionsCardData extends Card {
  kind: 'suggestions'
  items: string[]
}

export interface CapabilitiesCardData extends Card {
  kind: 'capabilities'
  title?: string
  items: { title: string; icon: string; text: string; example: string }[]
}

export interface ActionsCardData extends Card {
  kind: 'actions'
  title?: string
  items: LibraryAction[]
}

export interface RequestCardData extends Card {
  kind: 'request'
  question: string
  /** `choice` makes it a question with options; anything else asks for a document. */
  ask?: string
  options?: ChoiceOption[]
  multi?: boolean
  allowText?: boolean
  submitLabel?: string
  docType?: string
  sources?: (RequestCardSource | (string & {}))[]
  hint?: string
}

export interface OpenCardData extends Card {
  kind: 'open'
  title: string
  text?: string
  button?: string
  ui: UiIntent
}

export interface GuideStep {
  text: string
  title?: string
  /** A guide spot that a tour can point at. */
  anchor?: string
  route?: string
  prompt?: string
}

export interface GuideCardData extends Card {
  kind: 'guide'
  title: string
  intro?: string
  steps: GuideStep[]
  pageId?: string
  related?: { id: string; title: string }[]
}

export interface PlanStep {
  id: string
  text: string
  status: 'open' | 'running' | 'done' | 'skipped' | 'failed'
  note?: string
}

export interface PlanCardData extends Card {
  kind: 'plan'
  title: string
  steps: PlanStep[]
  note?: string
}

export interface RiskCardData extends Card, RiskCheck {
  kind: 'risk'
}

export interface ConflictCheckCardData extends Card {
  kind: 'conflict_check'
  checkId: string
  title?: string
}

export interface FormCardData extends Card {
  kind: 'form'
  /** A saved form. */
  formId?: string
  /** One that isn't saved yet. */
  schema?: FormTemplate
  /** By field key. */
  prefill?: Record<string, unknown>
}

export interface FormDraftCardData extends Card {
  kind: 'form_draft'
  /** Why the assistant proposes it. */
  explanation: string
  schema: FormTemplate
}
