import type { CalendarItem } from './calendar'
import type { Deadline, Task } from './tasks'

/** Something that the server thinks deserves a look today. */
export interface FocusHint {
  /** Of a `skonto` or `deadline` hint: a prefix, a colon and the deadline's id. */
  id: string
  kind: 'overdue' | 'approval' | 'skonto' | 'task' | 'deadline' | 'review' | 'appointment' | 'bank'
  text: string
  detail?: string | null
  /** A path in the app, or `#` and the id of an element of the today screen. */
  to?: string | null
}

export interface ZonesStatus {
  level: 'ok' | 'warn' | 'error'
  text: string
}

export interface TodayOverview {
  greeting: string
  dateLabel: string
  needsYou: Task[]
  deadlines: Deadline[]
  recent: unknown[]
  stats: { needsYou: number; needsReview?: number; filedSinceYesterday: number }
  /** Documents that the server is still reading. */
  processing: number
  overview?: { appointments?: CalendarItem[]; focus?: FocusHint[]; zones?: ZonesStatus }
}
