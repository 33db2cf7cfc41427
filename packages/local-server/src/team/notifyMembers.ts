import { sessionIn, type Session } from '../core/session'
import { notifications, notify, sendLive, unreadCount } from '../notifications/notifications'
import { wantsToHearOf } from '../notifications/pushRoutes'
import { membersOf, type StoredChannel } from './channels'
import type { StoredMessage } from './messages'
import { presenceIn } from './realtime'

const pathOf = ({ id }: Pick<StoredChannel, 'id'>) => `/team/${id}`

const unreadOn = (session: Session, channel: Pick<StoredChannel, 'id'>) =>
  notifications(session)
    .where('href', pathOf(channel))
    .filter(({ read }) => !read)

/** Tells whoever is mentioned. Of other messages hears who isn't connected, once until they have read the channel. */
export function notifyMembers(session: Session, channel: StoredChannel, message: StoredMessage) {
  const { server, account } = session
  const place = channel.kind === 'direct' ? '' : ` in „${channel.name}“`
  for (const { id } of membersOf(session, channel).map((member) => member.account)) {
    const member = id === account.id ? null : sessionIn(session, id)
    if (!member) continue
    const isMentioned = message.mentions.includes(id)
    const isKnown = presenceIn(session, id) === 'online' || unreadOn(member, channel).length > 0
    if (!wantsToHearOf(server, id, isMentioned ? 'mention' : 'message') || (!isMentioned && isKnown)) continue
    notify(session, id, {
      kind: 'info',
      title: `${account.name} ${isMentioned ? 'erwähnt Dich' : 'schreibt'}${place}`,
      href: pathOf(channel),
    })
  }
}

/** What was said in a channel that the person has read is no news any more. */
export function settleNotifications(session: Session, channel: Pick<StoredChannel, 'id'>) {
  const news = unreadOn(session, channel)
  const readAt = new Date().toISOString()
  for (const { id } of news) notifications(session).patch(id, { read: true, readAt })
  if (news.length > 0) sendLive(session, { type: 'count', unread: unreadCount(session) })
}
