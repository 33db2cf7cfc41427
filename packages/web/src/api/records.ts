import type { AppearancePrefs, FormTemplate } from '@vandrel/shared'
import type { UserRole } from '@/platform/format'

/*
 * What the server answers. Times are ISO texts with the time of day, days are YYYY-MM-DD, ids are texts. Records of
 * subjects that read more than is named here are extended by those subjects.
 */

// ---- Session ----

export interface SessionUser {
  id: string
  name: string
  email: string
  role: UserRole
  /** Opens the developer pages. */
  developer?: boolean
}

export interface SessionTenant {
  id: string
  name: string
  slug: string
  sandbox?: boolean
}

/** The answer of every way to sign in. */
export interface AuthSession {
  token: string
  user: SessionUser
  tenant: SessionTenant
  mustSetup2fa?: boolean
  mustPairDevice?: boolean
}

/** A second step is needed. */
export interface LoginChallenge {
  needsTotp: true
  ticket: string
  /** The user's paired phone must approve this sign-in. */
  app?: AppApproval
  /** `false` when no code may replace the phone. */
  totp?: boolean
}

/** The password was a start code. */
export interface FirstPasswordChallenge {
  mustSetPassword: true
  ticket: string
  firstName: string
  loginName: string
}

export interface AppApproval {
  id: string
  browserToken: string
  /** Shown here, chosen on the phone. */
  number: ChoiceNumber
}

/** Passed back exactly as the server wrote it. */
export type ChoiceNumber = string | number

export interface QrLoginStart {
  id: string
  browserToken: string
  qrText: string
  expiresAt: string
}

export type LoginPollResult =
  | AuthSession
  | { status: 'pending' }
  | { status: 'scanned'; number: ChoiceNumber }
  | { status: 'denied' | 'expired'; message: string }

/** A sign-in elsewhere that waits for this phone. */
export interface AppLoginRequest {
  id: string
  requester: { os: string; browser: string; place: string; at: string }
  newPlace: boolean
  newDevice: boolean
  choices: ChoiceNumber[]
}

export interface LoginApproval {
  deviceId: string
  number: ChoiceNumber
  signature: string
}

export interface PairedDevice {
  id: string
  name: string
  createdAt: string
  lastUsedAt?: string | null
}

export interface PairedDeviceList {
  items: PairedDevice[]
  /** The firm demands that every sign-in is approved on a paired phone. */
  appLoginRequired: boolean
  canRequire?: boolean
}

/** The user's password, or a code of the authenticator app. */
export type Reauthentication = { password: string } | { code: string }

export interface HealthInfo {
  version: string
  ai: {
    /** `none` without a provider. */
    provider: string
    configured: boolean
    can: Record<'chat' | 'json' | 'vision' | 'embed' | 'transcribe' | 'ocr', boolean>
  }
}

// ---- Spaces and profile ----

/** A firm of the user or the private space. */
export interface SpaceEntry {
  tenantId: string
  kind: 'company' | 'personal'
  name: string
  current: boolean
  home: boolean
}

export interface SpaceList {
  items: SpaceEntry[]
  currentTenantId: string | null
  hasPersonal: boolean
}

export interface SpaceOverview {
  tenantId: string
  myTasks?: number
  myOverdue?: number
  newDocuments?: number
}

export interface ServerProfile {
  role: string | null
  jobs: string[]
  workplaces: string[]
  salutation: 'du' | 'sie'
  inputPreference: 'tippen' | 'sprechen'
  startView: string | null
  /** The values in effect, worked out by the server. */
  hints?: { salutation?: string; startView?: string | null; offlineStock?: unknown }
  onboardedAt?: string | null
  tourDoneAt?: string | null
  [member: string]: unknown
}

export interface SavedAppearance {
  prefs: AppearancePrefs
  /** `null` when never saved. */
  updatedAt: string | null
}

export interface TeamAvatar {
  userId: string
  dataUrl: string
}

// ---- Documents ----

export type DocumentStatus = 'processing' | 'needs_review' | 'filed' | 'error' | 'voided'

export type DataClass = 'general' | 'finance' | 'personnel' | 'health'

/** A short label chosen by the server. */
export interface DocumentChip {
  label: string
  tone: string
}

export type CaseKind = 'project' | 'case' | 'object' | 'person' | 'tax_year' | 'other'
export type CaseStatus = 'active' | 'done' | 'archived'

/** A document as lists show it. */
export interface DocumentSummary {
  id: string
  title: string
  docType: string
  /** 0 to 1. */
  typeConfidence: number
  status: DocumentStatus
  /** `upload`, `camera`, `share`, `voice`, `form`, `editor` or another way in. */
  source: string
  mime: string
  pageCount: number
  documentDate: string | null
  amountGross: number | null
  /** ISO 4217; none means EUR. */
  currency: string | null
  isEinvoice: boolean
  sender: { id: string; name: string } | null
  case: { id: string; name: string; number: string | null; kind: CaseKind } | null
  tags: string[]
  chips: DocumentChip[]
  createdAt: string
}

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
  receivedSource: 'upload' | 'camera' | 'mail' | 'share' | 'stamp' | 'manual' | 'other' | null
  receivedQuote: string | null
  filingNo: string | null
  folder: DocumentFolder | null
  facts: Fact[]
  links: DocumentLink[]
  deadlines: Deadline[]
  tasks: Task[]
  history: HistoryEntry[]
  organizedSummary: unknown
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

/** A value found in a document. */
export interface Fact {
  id: string
  key: string
  label: string
  valueType: 'money' | 'number' | 'percent' | 'date' | 'iban' | 'boolean' | 'text'
  valueText: string
  valueNum: number | null
  valueDate: string | null
  status: 'proposed' | 'confirmed' | 'superseded' | 'rejected'
  source: string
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

export interface DocumentSearchHit {
  document: DocumentSummary
  page: number | null
  /** With `<mark>` around the matches, and HTML entities. */
  snippet: string | null
}

export interface DocumentSearchResponse {
  items: DocumentSearchHit[]
  nextCursor: string | null
  total: number
  corpusSize?: number
  tookMs: number
  parsed?: unknown
  spelledAs?: { query: string } | null
}

/** The server's answer to an uploaded file. */
export interface UploadAnswer {
  document: { id: string; docType: string; mime: string; title?: string; createdAt?: string }
  /** The server already had this file. */
  duplicate?: boolean
  archive?: boolean
  clientId?: string
}

// ---- Folders and filing ----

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
  organizedSummary: unknown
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

export interface PackSummary {
  id: string
  name: string
  description: string
  icon: string
  applied: boolean
  appliedAt: string | null
  [member: string]: unknown
}

export interface PackList {
  items: PackSummary[]
  /** Ids of the packs that the firm has applied. */
  applied: string[]
}

// ---- Work ----

export interface TaskAction {
  id: string
  label: string
  primary: boolean
}

export interface Task {
  id: string
  /** `review`, `approve`, `reply`, `pay`, `sign` or `custom`. */
  kind: string
  title: string
  detail: string
  /** `open`, `snoozed`; any other value means closed. */
  status: string
  dueDate: string | null
  createdAt: string
  document: { id: string; title: string; docType: string } | null
  actions: TaskAction[]
}

export interface TaskBatchResult {
  done: unknown[]
  failed: { id: string; message: string }[]
}

export interface TaskCount {
  open: number
  needsReview?: number
}

export interface Deadline {
  id: string
  title: string
  /** `payment`, `skonto`, `objection`, `cancellation`, `reminder`, `appointment`, `retention` or `custom`. */
  kind: string
  dueDate: string
  /** `open` while it runs. */
  status: string
  amount: number | null
  document: { id: string; title: string } | null
  owner?: { id: string; name: string } | null
  caseId?: string
  note?: string
}

export interface TodayOverview {
  greeting: string
  dateLabel: string
  needsYou: Task[]
  deadlines: Deadline[]
  recent: unknown[]
  stats: { needsYou: number; needsReview?: number; filedSinceYesterday: number }
  /** Documents that the server is still reading. */
  processing: number
  overview?: { appointments?: unknown[]; focus?: unknown[]; zones?: { level: string; text: string } }
}

/** A project, a case file or another thing that documents belong to. */
export interface CaseRecord {
  id: string
  kind: CaseKind
  name: string
  number: string | null
  status: CaseStatus
  documentCount: number
  openDeadlines: number
  lastActivity?: string | null
  meta?: unknown
}

export interface CaseDetail extends CaseRecord {
  deadlines: Deadline[]
  [member: string]: unknown
}

export interface Party {
  id: string
  name: string
  kind: string
  documentCount: number
}

export interface AuditEntry {
  id: string
  at: string
  label: string
  actor: string
}

export interface AuditChainCheck {
  ok: boolean
  checked: number
  /** The first entry from which the chain no longer fits. */
  brokenAt: string | number | null
}

export interface CompanyRecord {
  name: string
  street: string | null
  zip: string | null
  city: string | null
  phone: string | null
  managingDirector: string | null
  vatId: string | null
  taxNumber: string | null
  iban: string | null
  state: string | null
  stateName?: string
  smallBusiness: boolean
  states?: { code: string; name: string }[]
}

// ---- Chat, editor, forms, workflows ----

export interface Conversation {
  id: string
  title: string
  pinned: boolean
  caseId: string | null
  /** `schedule` for the answers of scheduled jobs. */
  kind: string
  updatedAt: string
  lastActivityAt?: string
  running?: boolean
  waiting?: boolean
  unread?: boolean
  pendroId?: string | null
}

/** The conversation with its messages, which the chat reads. */
export interface ConversationDetail {
  messages: unknown[]
  [member: string]: unknown
}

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

export interface FormRecord {
  id: string
  name: string
  description: string
  schema: FormTemplate
  status: 'active' | 'draft'
  submissions: number
  createdAt: string
}

export interface FormDraft {
  schema: FormTemplate
  explanation: string
}

export interface FormSubmission {
  data: Record<string, unknown>
  caseId?: string
  clientId?: string
}

export interface FormSubmissionAnswer {
  document: DocumentSummary
  /** The approval task that the submission opened. */
  task?: { title: string } | null
}

export interface FormPrefill {
  values: Record<string, unknown>
  /** German texts: where each value came from. */
  sources: Record<string, string>
}

/** Trigger, conditions and steps; the workflow screens know their shape. */
export type WorkflowRules = object

export interface Workflow {
  id: string
  name: string
  description: string
  definition: WorkflowRules
  enabled: boolean
  runs: number
  lastRunAt: string | null
}

export interface WorkflowDraft {
  name: string
  definition: WorkflowRules
  explanation: string
}

export interface DryRunResult {
  checked: number
  matched: number
  results: { matched: boolean; steps: string[] }[]
}

// ---- People and accounts ----

export interface PeopleGroup {
  id: string
  name: string
  members: { userId: string; name: string }[]
}

export interface MyPersonSettings {
  /** A mail in the morning on days when something is due. */
  digestMail: boolean
  standInId: string | null
}

export interface PersonRights {
  person: { roleText: string }
  folders: { visible: number; hidden: number; restricted: { id: string; name: string; visible: boolean }[] }
  groups: string[]
  twoFactor: boolean
  accessUntil: string | null
  standInId: string | null
}

/** What another person would see. */
export interface ViewAsResult {
  documentCount: number
  query: string
  folders: unknown[]
  documents: { id: string; title: string }[]
}

export interface HandoverItem {
  id: string
  title: string
  detail?: string
}

type HandoverLists = Record<
  'tasks' | 'approvals' | 'deadlines' | 'folders' | 'rules' | 'groups' | 'standIns',
  HandoverItem[]
>

export interface HandoverPreview extends HandoverLists {
  inventory?: HandoverItem[]
  total: number
  /** Given in conversations; they can't be handed over. */
  personalApprovals: number
}

export interface DocumentReview {
  id: string
  status: 'pending' | 'approved' | 'rejected' | 'cancelled'
  targetKind: string
  targetName: string
  decidedAt?: string
  comment?: string
}

export interface TwoFactorState {
  enabled: boolean
  /** The firm demands it. */
  required: boolean
  recoveryLeft: number
}

export interface AdminPerson {
  userId: string
  name: string
  role: UserRole
  loginName: string | null
  email: string | null
  hasEmail: boolean
  isMe: boolean
  lastSeenAt: string | null
  startCodeExpiresAt: string | null
  accessUntil: string | null
}

export interface NewStartCode {
  person: AdminPerson
  startCode: { code: string; expiresAt: string }
}
