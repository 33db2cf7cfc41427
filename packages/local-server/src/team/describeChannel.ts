/*
 * Turns a stored channel into what one particular reader gets to see. Unread counts, the name of a
 * direct channel, the right to manage and the read marks all depend on the session, so a
 * description made for one person must not be sent to another.
 */
import { lastMessageOf } from '@vandrel/shared'
import type { TeamChannel } from '@vandrel/shared/wire/team'
import type { Session } from '../core/session'
import { accounts } from '../core/tenants'
import { mayManage, membersOf, type StoredChannel } from './channels'
import { describeMessage, messagesOf } from './messages'

export function unreadOf(session: Session, { id, read }: StoredChannel) {
  const me = session.account.id
  // Without a mark, every message counts from the start.
  const readTo = read[me]?.seq ?? 0
  // With 4 read, messages 5 and 6 count, unless they are deleted or the reader wrote them.
  const unread = messagesOf(session, id).filter(
    ({ seq, kind, author, deletedAt }) =>
      seq > readTo && !deletedAt && !(kind === 'user' && author.id === me),
  )
  return { unread: unread.length, mentioned: unread.some(({ mentions }) => mentions.includes(me)) }
}

export function describeChannel(session: Session, channel: StoredChannel): TeamChannel {
  const { id, kind, system, name, topic, lastSeq, caseId, createdBy, memberIds, read, createdAt, updatedAt } =
    channel
  const members = membersOf(session, channel)
  // Other kinds have no partner, and null makes the name below fall back to the stored one.
  const otherId = kind === 'direct' ? memberIds.find((userId) => userId !== session.account.id) : null
  const last = messagesOf(session, id).at(-1)
  return {
    ...{ id, kind, topic, lastSeq, createdAt, updatedAt, ...unreadOf(session, channel) },
    ...(system && { system }),
    ...(caseId && { caseId }),
    name: accounts(session.server).get(otherId)?.name ?? name, // also once they have left the firm
    canManage: mayManage(session, channel),
    lastMessage: last ? lastMessageOf(describeMessage(session, last)) : null,
    members: members.map(({ account, membership }) => {
      // A newcomer's mark of 40 without a time is shown to others as 0, because nothing was really
      // read. The newcomers themselves get the 40.
      const { seq = 0, at = null } = read[account.id] ?? {}
      return {
        id: account.id,
        name: account.name,
        role: membership.role,
        channelRole: account.id === createdBy ? 'owner' : 'member',
        lastReadSeq: at || account.id === session.account.id ? seq : 0,
        readAt: at,
      }
    }),
  }
}
