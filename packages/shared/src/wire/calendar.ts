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
