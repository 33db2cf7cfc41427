import { isCard, type Card } from '@vandrel/shared'
import type { AnswerUsage } from '@vandrel/shared/wire/aiPlan'
import type {
  ChatStep,
  Citation,
  PreviewRow,
  StoredMessage,
  StreamedTable,
} from '@vandrel/shared/wire/conversations'
import { shallowReactive } from 'vue'

export const INTERRUPTED_TEXT = 'Die Antwort wurde unterbrochen. Frag gern noch einmal.'
export const FAILED_TEXT = 'Das hat leider nicht geklappt. Versuch es bitte gleich noch einmal.'

/** The most documents that go with one question. */
export const MAX_ATTACHMENTS = 10

/** A file of a question. */
export interface ChatAttachment {
  /** Its id in the capture queue. */
  clientId: string
  fileName: string
  mime: string
  size: number
  status: 'uploading' | 'sent' | 'queued' | 'error'
  /** 0 to 1. */
  progress: number
  documentId: string | null
  error: string | null
  previewUrl?: string
}

/** A step that asks for a yes inside its answer. */
export interface InlineConfirm {
  stepId: string
  tool: string
  label: string
  title: string
  rows: PreviewRow[]
  state: 'pending' | 'sending' | 'approved' | 'rejected' | 'expired'
}

/**
 * A message of the thread. It is shallowly reactive and changes in place, its lists by being replaced: a token
 * wakes only what reads this one text, however long the thread is.
 */
export interface ThreadMessage {
  /** Unique in the thread, and there before the server has given an id. */
  key: string
  id: string | null
  role: 'user' | 'assistant'
  text: string
  /** Shown in place of a question's whole text. */
  label: string | null
  status: 'streaming' | 'done' | 'error' | 'aborted'
  error: string | null
  /** What an answer answers: empty when it was picked up on its way, null when it was made on the device. */
  question: string | null
  runId: string | null
  createdAt: string | null
  /** A question that waits for the network or for its files. */
  pending: boolean
  attachments: ChatAttachment[]
  citations: Citation[]
  steps: ChatStep[]
  confirms: InlineConfirm[]
  tables: StreamedTable[]
  cards: Card[]
  suggestions: string[]
  /** The ids of cards whose decision is on its way. */
  busyCards: string[]
  usage?: AnswerUsage
}

export type MessageChange = Partial<Omit<ThreadMessage, 'key'>>

export function changeMessage(message: ThreadMessage | undefined, change: MessageChange) {
  if (message) Object.assign(message, change)
}

/** All that a run puts into an answer, beside its text. */
export const emptyLists = () => ({
  citations: [],
  steps: [],
  confirms: [],
  tables: [],
  cards: [],
  suggestions: [],
  busyCards: [],
})

let keyCounter = 0

const newKey = (prefix: 'u' | 'a') => `${prefix}-${Date.now().toString(36)}-${++keyCounter}`

const makeMessage = (key: string, fields: MessageChange) =>
  shallowReactive<ThreadMessage>({
    key,
    id: null,
    role: 'assistant',
    text: '',
    label: null,
    status: 'done',
    error: null,
    question: null,
    runId: null,
    createdAt: new Date().toISOString(),
    pending: false,
    attachments: [],
    ...emptyLists(),
    ...fields,
  })

export const cardsAmong = (values: unknown): Card[] => (Array.isArray(values) ? values.filter(isCard) : [])

/** A stored question shows its files as a card. */
export const documentsIn = ({ kind, documentIds }: Card): string[] =>
  kind === 'documents' && Array.isArray(documentIds) ? documentIds : []

export const makeQuestion = (
  fields: Pick<MessageChange, 'text' | 'label' | 'attachments' | 'pending'>,
  key = newKey('u'),
) => makeMessage(key, { role: 'user', ...fields })

export const makeAnswerPlaceholder = (question: string) =>
  makeMessage(newKey('a'), { status: 'streaming', question, createdAt: null })

export const makeLocalAnswer = (text: string, cards: readonly unknown[] = [], id: string | null = null) =>
  makeMessage(newKey('a'), { id, text, cards: cardsAmong(cards) })

const STEP_STATUSES: readonly string[] = ['running', 'done', 'error', 'waiting']

/** Of a finished answer's steps, only those are still of use that lead somewhere or tell something. */
const lastingSteps = (steps: readonly ChatStep[]) =>
  steps
    .filter(({ link, kind }) => link || kind === 'note')
    .map((step): ChatStep => (STEP_STATUSES.includes(step.status) ? step : { ...step, status: 'done' }))

function storedOutcome({ role, status, error }: StoredMessage): MessageChange {
  if (role === 'user') return {}
  if (status === 'running') return { status: 'streaming' }
  if (status === 'stopped') return { status: 'aborted' }
  if (status === 'failed') return { status: 'error', error: error || FAILED_TEXT }
  return status === 'interrupted' ? { status: 'error', error: INTERRUPTED_TEXT } : {}
}

const toChatMessage = (stored: StoredMessage, question: string | null = null) =>
  makeMessage(`s-${stored.id}`, {
    id: stored.id,
    role: stored.role,
    text: stored.content,
    label: stored.label ?? null,
    question: stored.role === 'assistant' ? question : null,
    createdAt: stored.createdAt,
    citations: stored.citations ?? [],
    steps: lastingSteps(stored.steps ?? []),
    cards: cardsAmong(stored.cards),
    ...(stored.usage && { usage: stored.usage }),
    ...storedOutcome(stored),
  })

/** A stored conversation as a thread. What follows an answer, such as the outcome of its proposal, answers no question. */
export function toThread(stored: readonly StoredMessage[]): ThreadMessage[] {
  let question: string | null = null
  return stored.map((message) => {
    if (message.role === 'user') question = message.content
    const shown = toChatMessage(message, question)
    if (message.role === 'assistant' && shown.status === 'done') question = null
    return shown
  })
}

/** A step that has a card of its own asks there. */
export const visibleConfirms = ({ confirms, cards }: Pick<ThreadMessage, 'confirms' | 'cards'>) =>
  confirms.filter(({ stepId }) => !cards.some((card) => card.kind === 'confirm' && card.stepId === stepId))

export const visibleTables = ({ tables, cards }: Pick<ThreadMessage, 'tables' | 'cards'>) =>
  cards.some(({ kind }) => kind === 'table') ? [] : tables
