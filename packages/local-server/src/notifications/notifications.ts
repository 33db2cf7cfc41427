import type { NotificationEvent, NotificationItem } from '@vandrel/shared/wire/notifications'
import { visibleWithCase } from '../cases/cases'
import { perServer } from '../core/server'
import { sessionIn, userTable, type Firm, type Session } from '../core/session'
import { submittedPapers, visibleWithDocument } from '../documents/documents'
import { channels } from '../team/channels'

type Listener = (event: NotificationEvent) => void

/** One that leads to a document, a project or a channel tells of it, and is hidden with it. */
export const notifications = userTable<NotificationItem>('notifications', {
  visibleTo(session) {
    const [isVisible, ownPapers] = [visibleWithDocument(session), submittedPapers(session)]
    const [isOfVisibleCase, ownChannels] = [visibleWithCase(session), channels(session)]
    return ({ id, href = '' }) => {
      const caseId = /^\/(?:projekte\/|fristenbuch\?akte=)([\w-]+)/.exec(href)?.[1] ?? null
      if (!isOfVisibleCase({ id, caseId })) return false
      const channelId = /^\/team\/([\w-]+)/.exec(href)?.[1]
      if (channelId && !ownChannels.get(channelId)) return false
      const documentId = /^\/dokument\/([\w-]+)/.exec(href)?.[1] ?? null
      return isVisible({ documentId }) || ownPapers.get(documentId) !== undefined
    }
  },
})

export const unreadCount = (session: Session) => notifications(session).where('read', false).length

/** The open streams, each with the person and space that it belongs to. */
const streams = perServer(() => new Map<Listener, string>())
const streamKey = ({ tenant, account }: Session) => `${tenant.id}:${account.id}`

/** Gives the function that ends the listening. */
export function listen(session: Session, listener: Listener): () => void {
  streams(session.server).set(listener, streamKey(session))
  return () => streams(session.server).delete(listener)
}

/** Reaches every open window of the person. */
export function sendLive(session: Session, event: NotificationEvent) {
  for (const [listener, key] of streams(session.server)) if (key === streamKey(session)) listener(event)
}

/** What has been seen to is no news any more. */
export function settle(session: Session, news: readonly NotificationItem[]) {
  const readAt = new Date().toISOString()
  for (const { id } of news) notifications(session).patch(id, { read: true, readAt })
  if (news.length > 0) sendLive(session, { type: 'count', unread: unreadCount(session) })
}

export function notify(
  firm: Firm,
  userId: string,
  details: Omit<NotificationItem, 'id' | 'read' | 'createdAt'>,
) {
  const recipient = sessionIn(firm, userId)
  if (!recipient) return
  const notification = notifications(recipient).add({
    ...details,
    read: false,
    createdAt: new Date().toISOString(),
  })
  if (notifications(recipient).isVisible(notification))
    sendLive(recipient, { type: 'notification', unread: unreadCount(recipient), notification })
}
