import { lastMessageOf } from '@vandrel/shared'
import type { TeamAttachment, TeamMessage } from '@vandrel/shared/wire/team'
import { isMadeOfHidden } from '../conversations/describe'
import { firmTable, sessionIn, wholeFirm, type Firm, type Session } from '../core/session'
import { documents } from '../documents/documents'
import { confirmCardOf, steps } from '../pendro/steps'
import { channels, type StoredChannel } from './channels'

export interface StoredMessage extends Omit<TeamMessage, 'attachments' | 'replyTo'> {
  replyToId: string | null
  /** For the assistant's answer: who asked, and alone may say yes to what it proposes. */
  askedBy?: string
  /** Ids of all that it was made from. */
  sources?: string[]
}

export interface StoredAttachment extends Omit<TeamAttachment, 'size'> {
  size: number
  channelId: string
  uploadedBy: string
  /** Null until its message is posted. */
  messageId: string | null
}

const WITHHELD = 'Diese Antwort stützt sich auf Unterlagen, die Du nicht sehen darfst.'

function inOwnChannels(session: Session) {
  const own = new Set(
    channels(session)
      .list()
      .map(({ id }) => id),
  )
  return ({ channelId }: { channelId: string }) => own.has(channelId)
}

export const messages = firmTable<StoredMessage>('teamMessages', {
  missing: 'Diese Nachricht gibt es nicht mehr.',
  visibleTo: inOwnChannels,
})

export const attachments = firmTable<StoredAttachment>('teamAttachments', {
  missing: 'Diesen Anhang gibt es nicht mehr.',
  visibleTo(session) {
    const isInOwnChannel = inOwnChannels(session)
    return (attachment) =>
      isInOwnChannel(attachment) &&
      (attachment.messageId !== null || attachment.uploadedBy === session.account.id)
  },
})

/** Of a channel that the caller has already found, in the order of posting. */
export const messagesOf = (firm: Firm, channelId: string) =>
  messages(wholeFirm(firm)).where('channelId', channelId)

/** What the assistant has said of papers that are hidden from this member. */
const isWithheldFrom = (session: Session, { kind, sources, cards }: StoredMessage) =>
  kind === 'pendro' && isMadeOfHidden(session, [sources, cards])

/** They hold what waits for the one who asked: a colleague would find them empty, and read that all is done. */
const ONLY_FOR_ASKER = ['tasks', 'briefing']

/** The message as one member sees it: papers that are hidden from them stay so. */
export function describeMessage(session: Session, message: StoredMessage): TeamMessage {
  const { replyToId, askedBy, sources: _sources, cards, ...rest } = message
  const firm = wholeFirm(session)
  const answered = messages(firm).get(replyToId)
  const asker = askedBy && !message.deletedAt ? sessionIn(session, askedBy) : null
  const proposed = asker ? steps(asker).where('runId', message.id).map(confirmCardOf) : []
  const isWithheld = isWithheldFrom(session, message)
  const isAsker = !askedBy || askedBy === session.account.id
  const own = cards.filter(({ kind }) => isAsker || !ONLY_FOR_ASKER.includes(kind))
  return {
    ...rest,
    ...(isWithheld && { text: WITHHELD }),
    cards: isWithheld ? [] : [...own, ...proposed],
    attachments: attachments(firm)
      .where('messageId', message.id)
      .map((attachment) => describeAttachment(session, attachment)),
    replyTo: answered
      ? {
          id: answered.id,
          authorName: answered.author.name,
          preview: previewOf(session, answered),
          deleted: !!answered.deletedAt,
        }
      : null,
  }
}

function previewOf(session: Session, message: StoredMessage) {
  const text = isWithheldFrom(session, message) ? WITHHELD : message.text
  const files = attachments(wholeFirm(session)).where('messageId', message.id)
  return lastMessageOf({ ...message, text, replyTo: null, attachments: files }).text
}

export function describeAttachment(
  session: Session,
  { channelId: _channel, uploadedBy: _author, messageId: _message, documentId, ...rest }: StoredAttachment,
): TeamAttachment {
  return { ...rest, documentId: findFiled(session, documentId) }
}

/** From the trash, a paper goes for good: what was sent can be filed anew. */
export function findFiled(firm: Firm, documentId: string | null | undefined): string | null {
  const document = documents(firm).get(documentId)
  return document && !document.trash ? document.id : null
}

type NewMessage = Pick<StoredMessage, 'kind' | 'author' | 'text'> & Partial<StoredMessage>

/** Gives a message its place in the channel. */
export function addMessage(firm: Firm, channelId: string, fields: NewMessage): StoredMessage {
  const all = channels(wholeFirm(firm))
  const { lastSeq, lastRev } = all.require(channelId)
  const message = messages(wholeFirm(firm)).add({
    mentions: [],
    reactions: [],
    cards: [],
    replyToId: null,
    createdAt: new Date().toISOString(),
    ...fields,
    channelId,
    seq: lastSeq + 1,
    rev: lastRev + 1,
  })
  all.patch(channelId, { lastSeq: lastSeq + 1, lastRev: lastRev + 1, updatedAt: message.createdAt })
  return message
}

/** Changes a message so that every client takes the new copy. */
export function changeMessage(firm: Firm, id: string, changes: Partial<StoredMessage>): StoredMessage {
  const all = messages(wholeFirm(firm))
  const { channelId } = all.require(id)
  const rev = channels(wholeFirm(firm)).require(channelId).lastRev + 1
  channels(wholeFirm(firm)).patch(channelId, { lastRev: rev } satisfies Partial<StoredChannel>)
  return all.patch(id, { ...changes, rev })
}
