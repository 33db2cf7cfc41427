import { randomUUID } from 'node:crypto'
import type { Server } from '../server'

export interface Notification {
  id: string
  tenantId: string
  userId: string
  kind: 'document' | 'review' | 'approval' | 'task' | 'deadline' | 'error' | 'info'
  title: string
  body?: string
  /** App path to open. */
  href?: string
  tone?: 'error' | 'success'
  read: boolean
  createdAt: string
}

type Recipient = Pick<Notification, 'tenantId' | 'userId'>
type Listener = (event: object) => void

/** The open streams of each person in each space. */
export function createLiveListeners() {
  const listeners = new Map<string, Set<Listener>>()
  const key = ({ tenantId, userId }: Recipient) => `${tenantId}:${userId}`

  return {
    add(recipient: Recipient, listener: Listener) {
      const own = listeners.get(key(recipient)) ?? new Set()
      listeners.set(key(recipient), own.add(listener))
      return () => {
        own.delete(listener)
        if (own.size === 0 && listeners.get(key(recipient)) === own) listeners.delete(key(recipient))
      }
    },
    send(recipient: Recipient, event: object) {
      for (const listener of listeners.get(key(recipient)) ?? []) listener(event)
    },
  }
}

export type LiveListeners = ReturnType<typeof createLiveListeners>

/** Newest first. */
export function notificationsOf({ records }: Server, { tenantId, userId }: Recipient): Notification[] {
  return records.list('notifications', (one) => one.tenantId === tenantId && one.userId === userId).reverse()
}

export function unreadCount(server: Server, recipient: Recipient): number {
  return notificationsOf(server, recipient).filter(({ read }) => !read).length
}

export function notify(server: Server, details: Omit<Notification, 'id' | 'read' | 'createdAt'>) {
  const notification = server.records.put('notifications', {
    ...details,
    id: randomUUID(),
    read: false,
    createdAt: new Date().toISOString(),
  })
  server.live.send(details, {
    type: 'notification',
    unread: unreadCount(server, details),
    notification: describeNotification(notification),
  })
}

export function describeNotification({ tenantId: _tenant, userId: _user, ...notification }: Notification) {
  return notification
}
