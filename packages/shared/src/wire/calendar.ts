/** One entry of the calendar, whatever its source. */
export interface CalendarItem {
  id: string
  /** The id of the record behind the entry. */
  refId: string
  kind: 'event' | 'deadline' | 'task' | 'schedule' | 'absence'
  /** `zandro` for our own entries, else the id of a connected calendar. */
  source: string
  title: string
  /** A day, or a date with time. */
  start: string
  /** The end of an all-day entry is the day after its last. */
  end?: string
  allDay: boolean
  detail?: string
  href?: string
  overdue: boolean
  tone: 'info' | 'success' | 'warning' | 'error'
  link?: { route: string; params?: Record<string, string> }
}

export interface CalendarSource {
  id: string
  label: string
  connected: boolean
  count: number
  error?: string
}

export interface CalendarRange {
  from: string
  to: string
  items: CalendarItem[]
  sources: CalendarSource[]
}

export type EventRecurrence = 'none' | 'daily' | 'weekly' | 'monthly' | 'yearly'

/** What is written of an own event. Its times travel as the wall clock shows them: YYYY-MM-DDTHH:MM, on one day. */
export interface CalendarEventInput {
  title: string
  allDay: boolean
  start: string
  /** Unlike that of an entry, the end of an all-day event is its last day. */
  end: string
  location: string | null
  caseId: string | null
  /** Names or mail addresses. */
  attendees: string[]
  reminderMinutes: number | null
  recurrence: EventRecurrence
  /** The last day of the series. */
  recurrenceUntil: string | null
}

export interface CalendarEvent extends CalendarEventInput {
  id: string
  status: 'proposed' | 'confirmed'
  /** Set when the event is mirrored in Outlook. */
  outlookId?: string
}

export interface CalendarEventChange extends CalendarEventInput {
  status?: 'confirmed'
  /** Only when the mirror is switched on or off. */
  outlook?: boolean
}

/** What became of a write in Outlook. The event itself is saved in every case. */
export type OutlookOutcome = 'created' | 'updated' | 'removed' | 'failed' | 'skipped'

/** The read-only subscription of one's own calendar, or of a project's. */
export interface CalendarFeedLink {
  active: boolean
  createdAt: string | null
  /** When a calendar program last fetched it. */
  lastUsedAt: string | null
  /** Told once, in the answer that creates the link. */
  url?: string
  webcalUrl?: string
}
