/*
 * Lists the user's notifications, counts and marks the unread ones, and passes on new events while
 * a stream is open. The stream and the other calls share no state here: a caller that wants both
 * must join them itself. Stream events of an unexpected kind are dropped without an error, so one
 * odd event does not end the stream.
 */
import { isRecord } from '@vandrel/shared'
import type {
  NotificationEvent,
  NotificationListResult,
  UnreadCount,
} from '@vandrel/shared/wire/notifications'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { streamEvents, type StreamEvent } from '../stream'
import { usablePage, usableRecord } from '../usableAnswer'

export type NotificationFilter = 'all' | 'unread'

/**
 * A `count` event passes by its type alone; its number is not checked. A `notification` event must
 * also carry an object, so `{ type: 'notification', notification: null }` never reaches `onEvent`.
 */
const isNotificationEvent = (event: StreamEvent): event is StreamEvent & NotificationEvent =>
  event.type === 'count' || (event.type === 'notification' && isRecord(event.notification))

/** What has happened for the user: as a list, and as it happens. */
export const notificationsApi = {
  list: (query: { status: NotificationFilter; limit: number; cursor?: string }, signal?: AbortSignal) =>
    apiRequest<NotificationListResult>('GET', '/api/notifications', { query, signal }).then(usablePage),
  count: (signal?: AbortSignal) =>
    apiRequest<UnreadCount>('GET', '/api/notifications/count', { signal, timeoutMs: 15_000 }).then(
      usableRecord,
    ),
  // Marking as read answers with an unread count, so no separate `count` call is needed
  // afterwards.
  read: (id: string) => post<UnreadCount>(path`/api/notifications/${id}/read`, {}, 'same').then(usableRecord),
  readAll: () => post<UnreadCount>('/api/notifications/read-all', {}, 'same').then(usableRecord),

  /** Resolves when the stream ends. Like every call, it first renews a token that is due. */
  stream: (onEvent: (event: NotificationEvent) => void, signal?: AbortSignal, idleTimeoutMs?: number) =>
    streamEvents(
      '/api/notifications/stream',
      undefined,
      (event) => isNotificationEvent(event) && onEvent(event),
      signal,
      { method: 'GET', idleTimeoutMs },
    ),
}
