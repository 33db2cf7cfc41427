/*
 * Reads and changes the calendar through the shared HTTP client: time ranges, free slots, single
 * events and the feed link. Most answers pass `usablePage` or `usableRecord` before the caller
 * sees them. Creating an event takes the longest path, as `post` also gets one callback that looks
 * for the event in the day's list and one that reads it back by its id. A project's id goes into
 * the query for lists and the feed, but into the body for a new event.
 */
import type {
  CalendarEvent,
  CalendarEventChange,
  CalendarEventInput,
  CalendarFeedLink,
  CalendarRange,
  OutlookOutcome,
} from '@vandrel/shared/wire/calendar'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { isMadeFrom, post, resendUnheard } from '../post'
import { usablePage, usableRecord } from '../usableAnswer'

type CaseId = string | null | undefined

interface RangeOptions {
  /** False leaves out the connected calendars. */
  external?: boolean
  caseId?: CaseId
  signal?: AbortSignal
}

interface FreeOptions {
  duration?: number
  from?: string
  count?: number
  signal?: AbortSignal
}

interface Synced {
  outlookSync?: OutlookOutcome
}

const FEED = '/api/calendar/feed'

/** The calendar. With a project's id a call concerns that project, without one the user's own calendar. */
export const calendarApi = {
  // Only an explicit false sends `external=0`; true and a missing option both leave the parameter
  // undefined, so the server's own default decides.
  range: (from: string, to: string, { external, caseId, signal }: RangeOptions = {}) =>
    apiRequest<CalendarRange>('GET', '/api/calendar', {
      query: { from, to, external: external === false ? '0' : undefined, caseId },
      signal,
    }).then(usablePage),
  /** Without days the server chooses them. */
  exportIcs: (from?: string, to?: string, signal?: AbortSignal, caseId?: CaseId) =>
    fetchBlob('/api/calendar/export.ics', { query: { from, to, caseId }, signal }),
  // The signal is split off so that only `duration`, `from` and `count` end up in the query.
  free: ({ signal, ...query }: FreeOptions = {}) =>
    apiRequest('GET', '/api/calendar/free', { query, signal }),

  events: {
    list: (from: string, to: string, signal?: AbortSignal, caseId?: CaseId): Promise<CalendarEvent[]> =>
      apiRequest<CalendarEvent[]>('GET', '/api/calendar/events', { query: { from, to, caseId }, signal }),
    get: (id: string, signal?: AbortSignal) =>
      apiRequest<CalendarEvent>('GET', path`/api/calendar/events/${id}`, { signal, isListed: true }).then(
        usableRecord,
      ),
    create: (body: CalendarEventInput & { outlook: boolean }) =>
      post<{ id: string; outlook?: OutlookOutcome }>('/api/calendar/events', body, {
        isHarmless: true,
        // The event read here is dropped: the caller needs the first answer, as only that one
        // carries the `outlook` outcome.
        reload: (made) => calendarApi.events.get(made.id).then(() => made),
        async find() {
          // `outlook` is a wish and no field of an event. Start and end are compared apart, since
          // one moment can be written in two ways: 09:00Z and 10:00+01:00.
          const { outlook, start, end, ...wanted } = body
          const day = start.slice(0, 10)
          // A time that can't be parsed gives NaN, which equals nothing, so such an event never
          // matches.
          const isSameTime = (event: CalendarEvent) =>
            Date.parse(event.start) === Date.parse(start) && Date.parse(event.end) === Date.parse(end)
          const events = await calendarApi.events.list(day, day, undefined, body.caseId)
          const event = events.filter(isMadeFrom(wanted)).find(isSameTime)
          if (!event) return undefined
          // The outcome is worked out from the event: with an `outlookId` it is 'created'; without
          // one it is 'failed' if Outlook was wanted, else 'skipped'.
          return { id: event.id, outlook: event.outlookId ? 'created' : outlook ? 'failed' : 'skipped' }
        },
      }).then(usableRecord),
    update: (id: string, body: CalendarEventChange) =>
      apiRequest<Synced>('PATCH', path`/api/calendar/events/${id}`, { body }).then(usableRecord),
    cancel: (id: string) => apiRequest<Synced>('DELETE', path`/api/calendar/events/${id}`).then(usableRecord),
  },

  feed: {
    get: (signal?: AbortSignal, caseId?: CaseId) =>
      apiRequest<CalendarFeedLink>('GET', FEED, { query: { caseId }, signal }).then(usableRecord),
    /** The link is told only once, and ends the former one: lost, the user's phone would go on reading a dead one. */
    create: (caseId?: CaseId) =>
      resendUnheard(() => post<CalendarFeedLink>(FEED, {}, 'same', { query: { caseId } })).then(usableRecord),
    remove: (caseId?: CaseId) =>
      apiRequest<CalendarFeedLink>('DELETE', FEED, { query: { caseId } }).then(usableRecord),
  },
}
