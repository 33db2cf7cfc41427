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

/** The answer to a yes or no on a step that waited for it. */
export interface ConfirmAnswer {
  status?: string
  text?: string
  /** What the step made. */
  ref?: { kind: string; id: string }
}
