export type NotificationKind =
  | 'document'
  | 'review'
  | 'approval'
  | 'task'
  | 'workflow'
  | 'schedule'
  | 'mail'
  | 'deadline'
  | 'error'
  | 'info'

export interface NotificationItem {
  id: string
  kind: NotificationKind
  title: string
  body?: string
  /** The path in the app that it is about. */
  href?: string
  /** `error` or `success`; anything else is a plain message. */
  tone?: string
  read: boolean
  readAt?: string
  createdAt: string
  /** Sent to the whole firm. */
  forEveryone?: boolean
}

export interface UnreadCount {
  unread: number
}

/** One frame of the live stream, with the count as it stands afterwards. */
export type NotificationEvent = UnreadCount &
  ({ type: 'count' } | { type: 'notification'; notification: NotificationItem })

export interface NotificationListResult extends UnreadCount {
  /** Newest first. */
  items: NotificationItem[]
  nextCursor: string | null
}
