/*
 * Turns stored conversations and messages into what the client gets, adding what is only known at
 * the time of reading: whether a run is live, which steps wait, and whether the person may still
 * see what an answer was made from.
 */
import type { Conversation, StoredMessage } from '@vandrel/shared/wire/conversations'
import { wholeFirm, type Session } from '../core/session'
import { cases } from '../cases/cases'
import { documents } from '../documents/documents'
import { folders } from '../folders/folders'
import { confirmCardOf, steps } from '../pendro/steps'
import type { Message, StoredConversation } from './conversations'
import { runOf } from './runs'

const WITHHELD = 'Diese Antwort stützt sich auf Unterlagen, die Du nicht mehr sehen darfst.'

export function describeConversation(
  session: Session,
  { scheduleId, ...conversation }: StoredConversation,
): Conversation {
  return {
    ...conversation,
    kind: scheduleId ? 'schedule' : 'chat',
    lastActivityAt: conversation.updatedAt,
    running: !!runOf(session, conversation.id),
    waiting: steps(session)
      .where('conversationId', conversation.id)
      .some(({ status }) => status === 'pending'),
  }
}

export function describeMessage(session: Session, message: Message): StoredMessage {
  const {
    id,
    role,
    content,
    label,
    sources,
    citations,
    cards = [],
    error,
    createdAt,
    conversationId,
  } = message
  // A run lives in memory, so one that the last start of the server left behind is over.
  const isOrphan = message.status === 'running' && runOf(session, conversationId)?.id !== id
  const bare = { id, role, label, createdAt, error, status: isOrphan ? 'interrupted' : message.status }
  // A withheld answer loses its citations, cards and steps along with its text. A question keeps
  // the person's own words, but not its cards.
  if (isMadeOfHidden(session, [sources, citations, cards]))
    return { ...bare, content: role === 'user' ? content : WITHHELD }
  return {
    ...bare,
    content,
    citations,
    cards: [...cards, ...steps(session).where('runId', id).map(confirmCardOf)],
  }
}

/** Rights change after an answer was given. Cards hold ids in many shapes, so all ids in them are tried. */
export function isMadeOfHidden(session: Session, sources: unknown): boolean {
  // Without any id, `match` gives null, which makes an empty set, and nothing counts as hidden.
  const ids = new Set(JSON.stringify(sources).match(/[\da-f-]{36}/g))
  return [documents, cases, folders].some((table) => {
    const [all, visible] = [table(wholeFirm(session)), table(session)]
    // Hidden means that the firm has the record and this session doesn't see it. A deleted record
    // is in neither table, so it doesn't withhold the answer.
    return [...ids].some((id) => all.get(id) && !visible.get(id))
  })
}
