/*
 * Answers one chat message as the assistant and stores the answer as a reply to it. A quoted
 * command is read first: it either brings a finished answer or leaves a request that goes on to
 * answerQuestion. The message route broadcasts the message returned here.
 */
import { PRODUCT_NAME, stripAssistantMention } from '@vandrel/shared'
import type { DocumentsCardData } from '@vandrel/shared/wire/cards'
import type { Session } from '../core/session'
import { newCard } from '../pendro/answer'
import { answerQuestion } from '../pendro/answerQuestion'
import { offerSteps } from '../pendro/steps'
import { caseOf } from './messageActions'
import { addMessage, attachments, type StoredMessage } from './messages'
import { readQuoted } from './quotedCommand'

/** The chat's plain Pendro answers in the channel. It reads only what the person who asks may see. */
export function askPendro(session: Session, question: StoredMessage): StoredMessage {
  // An attachment that has not been filed has no documentId and drops out of the list.
  const documentIds = attachments(session)
    .where('messageId', question.id)
    .flatMap(({ documentId }) => documentId ?? [])
  const quoted = readQuoted(session, question, stripAssistantMention(question.text))
  const {
    text,
    sources,
    cards = [],
    citations = [],
    proposals = [],
  } = quoted.request === undefined
    ? { text: quoted.answer, sources: [] }
    : answerQuestion(session, {
        text: quoted.request,
        context: { documentIds },
        caseId: caseOf(session, question),
      })
  // Citations of documents a, b and a give one card with a and b. It is added just when the answer
  // brought no cards of its own.
  const cited = [...new Set(citations.map(({ documentId }) => documentId))]
  if (cards.length === 0 && cited.length > 0) {
    cards.push(newCard<DocumentsCardData>('documents', { documentIds: cited }))
  }
  const answer = addMessage(session, question.channelId, {
    kind: 'pendro',
    author: { id: '', name: PRODUCT_NAME },
    text: text.replace(/\s?\[\d+\]/g, ''), // the numbers stand for sources, which lie below as cards
    cards,
    sources: [...sources, ...cited, ...(quoted.sources ?? [])],
    replyToId: question.id,
    askedBy: session.account.id,
  })
  // The steps refer to the answer by its id, so it has to be stored first.
  offerSteps(session, proposals, { runId: answer.id, conversationId: null })
  return answer
}
