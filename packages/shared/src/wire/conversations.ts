import type { Card } from '../pendro/cards'
import type { AnswerUsage } from './aiPlan'
import type { PendroConfig } from './pendros'

export interface Conversation {
  id: string
  title: string | null
  pinned: boolean
  caseId: string | null
  /** `schedule` for the answers of scheduled jobs. */
  kind: string
  updatedAt: string
  lastActivityAt?: string
  /** The server is at work on an answer. */
  running?: boolean
  /** A step waits for the user's decision. */
  waiting?: boolean
  /** An answer has ended that the user has not seen. */
  unread?: boolean
  pendroId?: string | null
}

export type ConversationPatch = Partial<Pick<Conversation, 'title' | 'pinned' | 'caseId'>>

export interface ConversationDetail {
  conversation: Conversation
  messages: StoredMessage[]
}

export interface StoredMessage {
  id: string
  role: 'user' | 'assistant'
  content: string
  /** Shown in place of a question's text. */
  label?: string
  citations?: Citation[]
  steps?: ChatStep[]
  cards?: Card[]
  /** `running`, `stopped`, `failed` or `interrupted`; anything else means done. */
  status: string
  error?: string
  createdAt: string
  usage?: AnswerUsage
}

export type ChatStepStatus = 'running' | 'done' | 'error' | 'waiting'

/** One thing that Pendro does on the way to an answer. */
export interface ChatStep {
  id: string
  tool: string
  label: string
  status: ChatStepStatus
  summary?: string
  /** What the step has made or read. */
  link?: { kind: 'editor_doc' | 'document' | 'task'; id: string }
  /** `note` for a line that only tells something. */
  kind?: string
  depth?: number
}

export interface Citation {
  /** The number that stands as [n] in the text. */
  n: number
  documentId: string
  title: string
  page?: number
}

/** How hard Pendro thinks about a question. */
export type ModelTier = 'fast' | 'smart' | 'local' | 'complex'

/** What a question is about. */
export interface ChatContext {
  documentIds?: string[]
  folderId?: string
  caseId?: string
}

export interface RoughPlace {
  lat: number
  lng: number
}

export interface AskRequest {
  /** Empty when only files are sent. */
  question: string
  /** Shown in place of a long question that nobody has typed. */
  label?: string
  conversationId?: string
  /** Ids of documents, at most ten. */
  attachments?: string[]
  /** Only for a new conversation. */
  pendroId?: string
  model?: Exclude<ModelTier, 'fast'>
  context?: ChatContext
  actionId?: string
  place?: RoughPlace
}

/** One change that a step would make. */
export interface PreviewRow {
  label: string
  before?: string | null
  after?: string | null
}

export interface StreamedTable {
  columns: string[]
  rows: (string | number | null)[][]
}

export interface AskDoneEvent {
  type: 'done'
  messageId: string
  text?: string
  citations?: Citation[]
  cards?: Card[]
  suggestions?: string[]
  usage?: AnswerUsage
}

export interface AskConfirmEvent {
  type: 'confirm'
  step: { id: string; tool: string; label: string; preview: { title: string; rows: PreviewRow[] } }
}

/** What the stream of an answer carries. A live stream tells the whole run again, from its `start`. */
export type AskStreamEvent =
  | { type: 'start'; runId: string; conversationId: string }
  | { type: 'token'; text: string }
  | { type: 'reset' }
  | { type: 'step'; step: ChatStep }
  | AskConfirmEvent
  | { type: 'citations'; citations: Citation[] }
  | ({ type: 'table' } & StreamedTable)
  | { type: 'card' | 'card_update'; card: Card }
  /** The members of a `UiIntent`, not yet checked. */
  | { type: 'ui'; id: string; action: string; target: string; [member: string]: unknown }
  | AskDoneEvent
  | { type: 'error'; message: string }
  | { type: 'stopped'; messageId?: string }

/** What the empty chat shows. */
export interface StartScreen {
  cards: Card[]
  salutation: 'du' | 'sie'
  /** `chef`, `buero` or `feld`; anything else counts as `standard`. */
  layout: string
  suggestions: string[]
  pendro: PendroConfig | null
}

export type ConfirmStatus = 'pending' | 'expired' | 'failed' | 'approved' | 'rejected'

export interface ConfirmRequest {
  stepId: string
  approve: boolean
  /** The ids of the chosen items, where the step offers several. */
  items?: string[]
  /** The values that the user has changed. */
  inputs?: Record<string, unknown>
}

/** The answer to a yes or no on a step that waited for it. */
export interface ConfirmResult {
  status?: ConfirmStatus
  /** The run goes on in `conversationId`. */
  resumed?: boolean
  conversationId?: string
  /** With `cards` and `messageId`: an answer that follows the decision. */
  text?: string
  cards?: Card[]
  messageId?: string
  /** What the step made. */
  ref?: { kind: string; id: string }
}

/** A step that waits for the user, as it is listed outside the chat. */
export interface PendingApproval {
  id: string
  runId: string
  stepId: string
  conversationId: string | null
  conversationTitle: string | null
  title: string
  rows: PreviewRow[]
  /** The step arose after Pendro had read a document, whose text may have steered him. */
  afterUntrusted?: boolean
}

export interface RewindResult {
  /** The question that was taken back. */
  text: string
  rewindId: string
}

/** How the chat is to ask the prompt of an action. */
export interface ConversationHint {
  newConversation?: boolean
  title?: string
  attachments?: string[]
  context?: ChatContext | null
  actionId: string
}

export interface ActionRunResult {
  prompt: string
  conversationHint: ConversationHint
}

/** Whether workflows that match a question start by themselves. */
export interface WorkflowAutoStart {
  canManage: boolean
  company: boolean
  optedOut: boolean
}
