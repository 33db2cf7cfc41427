import type { Deadline, Task } from './tasks'

export interface TodayOverview {
  greeting: string
  dateLabel: string
  needsYou: Task[]
  deadlines: Deadline[]
  recent: unknown[]
  stats: { needsYou: number; needsReview?: number; filedSinceYesterday: number }
  /** Documents that the server is still reading. */
  processing: number
  overview?: { appointments?: unknown[]; focus?: unknown[]; zones?: { level: string; text: string } }
}
