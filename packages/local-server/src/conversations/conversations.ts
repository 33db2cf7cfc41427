import { ASKED_ON, cutText } from '@vandrel/shared'
import type { Conversation, StoredMessage } from '@vandrel/shared/wire/conversations'
import { cases } from '../cases/cases'
import { together, userTable, type Session } from '../core/session'
import { withMentionedNames } from '../mentions/mentionables'
import type { Answer } from '../pendro/answer'
import type { Question } from '../pendro/answerQuestion'
import { documentsCard } from '../pendro/paperRules'
import { offerSteps } from '../pendro/steps'

const TITLE_LENGTH = 48

export type StoredConversation = Required<
  Pick<Conversation, 'id' | 'title' | 'pinned' | 'caseId' | 'pendroId' | 'updatedAt' | 'unread'>
> & {
  /** The recurring job whose answers it holds. */
  scheduleId?: string
}

/** The id of an answer is also that of its run. */
export interface Message extends Omit<StoredMessage, 'status'> {
  conversationId: string
  status: 'running' | 'done' | 'stopped' | 'failed'
  /** For an answer: ids of all that it was made from. */
  sources?: string[]
  /** Set while the message is taken back. */
  rewindId: string | null
}

export const conversations = userTable<StoredConversation>('conversations', {
  missing: 'Dieses Gespräch gibt es nicht mehr.',
})

export const messages = userTable<Message>('messages', { missing: 'Diese Nachricht gibt es nicht mehr.' })

/** Oldest first, without what was taken back. */
export const threadOf = (session: Session, conversationId: string) =>
  messages(session)
    .where('conversationId', conversationId)
    .filter(({ rewindId }) => !rewindId)

export function startConversation(session: Session, question: Question, actionTitle?: string) {
  const asked = withMentionedNames(session, question.label ?? question.text)
    .replace(ASKED_ON, '')
    .replace(/\s+/g, ' ')
    .replace(/[ ?!.]+$/, '')
  const title = asked.length > TITLE_LENGTH ? `${cutText(asked, TITLE_LENGTH - 1).trimEnd()}…` : asked
  return conversations(session).add({
    title: actionTitle ?? (title || 'Neue Unterlagen'),
    pinned: false,
    caseId: cases(session).get(question.context?.caseId)?.id ?? null,
    pendroId: question.pendroId ?? null,
    updatedAt: new Date().toISOString(),
    unread: false,
  })
}

export function addMessage(
  session: Session,
  conversationId: string,
  details: Pick<Message, 'role' | 'content'> & Partial<Message>,
) {
  const { createdAt = new Date().toISOString() } = details
  return together(session, () => {
    conversations(session).patch(conversationId, { updatedAt: createdAt })
    return messages(session).add({ conversationId, status: 'done', rewindId: null, createdAt, ...details })
  })
}

/** Keeps a question, and gives the empty message that its answer will fill. */
export function addQuestion(
  session: Session,
  conversationId: string,
  question: Question,
  createdAt = new Date().toISOString(),
) {
  const attached = (question.attachments ?? []).map((id) => ({ id }))
  const cards = attached.length > 0 ? [documentsCard(attached)] : []
  return together(session, () => {
    addMessage(session, conversationId, {
      role: 'user',
      content: question.text,
      label: question.label,
      cards,
      createdAt,
    })
    return addMessage(session, conversationId, {
      role: 'assistant',
      content: '',
      status: 'running',
      createdAt,
    })
  })
}

/** Fills the message with the whole answer; only now do its proposals wait for a yes. */
export function keepAnswer(session: Session, { id, conversationId }: Message, answer: Answer) {
  const { text, sources, citations = [], cards = [], proposals = [] } = answer
  return together(session, () => {
    offerSteps(session, proposals, { runId: id, conversationId })
    return messages(session).patch(id, { content: text, sources, citations, cards, status: 'done' })
  })
}
