/*
 * Serves the calendar over HTTP: ranges, single events, iCalendar files and subscription links.
 * Requests become a `Selection` that `calendarRange` answers, as JSON or through `answerIcs`.
 * Writes go to the events table first and then to `tellOthers`, which compares the states before
 * and after for every colleague. A subscription carries no session of its own; its token leads to
 * the session of the link's maker. Reminders are checked every minute.
 */
import { addDays, daysBetween, todayIso } from '@vandrel/shared'
import type { CalendarFeedLink } from '@vandrel/shared/wire/calendar'
import type { Context } from 'hono'
import { cases } from '../cases/cases'
import { everyMinute } from '../core/everyMinute'
import type { Session } from '../core/session'
import type { Call, Subject } from '../core/subject'
import { readInput } from '../http/input'
import { invalid, notHere } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { sessionsIn } from '../people/colleagues'
import { addDemoEvents } from './demoEvents'
import {
  describeEvent,
  describeNext,
  events,
  isUsableDay,
  occurrences,
  readEvent,
  takesPart,
  type StoredEvent,
} from './events'
import { describeFeed, endFeed, openFeed, renewFeed } from './feeds'
import { writeIcs } from './ics'
import { calendarRange, type Selection } from './range'
import { remindOfEvents } from './reminders'

/**
 * The distance must stay below this, so `to` is at most 399 days after `from`. The usual range
 * spans 395.
 */
const LONGEST_RANGE_DAYS = 400

/** The days of a file or subscription, and of a request that names none. */
const usualDays = () => ({ from: addDays(todayIso(), -30), to: addDays(todayIso(), 365) })

/**
 * An id in the query is looked up among the session's cases before use. A missing or empty one
 * gives null, which stands for the person's own calendar.
 */
function caseIdOf(c: Call) {
  const caseId = c.req.query('caseId')
  return caseId ? cases(c.var.session).require(caseId).id : null
}

/**
 * Tells everybody else into whose calendar an appointment has come, in which its time or place has changed, or which it
 * has left: whoever sees a project may change the appointments of all.
 */
function tellOthers(session: Session, before: StoredEvent | null, after: StoredEvent | null) {
  // `before` is null for a new event and `after` for a deleted one. Both are looked at through the
  // other person's session, so an event that they can't see or take no part in counts as absent.
  const { account } = session
  for (const other of sessionsIn(session)) {
    const shownOf = (one: StoredEvent | null) =>
      one && events(other).isVisible(one) && takesPart(other)(one) ? one : null
    const [old, now] = [shownOf(before), shownOf(after)]
    const event = now ?? old
    // Also true when the event enters or leaves their calendar, as one side is then undefined. A
    // change of title or end alone tells nobody.
    const isMoved = old?.start !== now?.start
    const isElsewhere = old && now && (old.location ?? '') !== (now.location ?? '')
    if (other.account.id === account.id || !event || !(isMoved || isElsewhere)) continue
    const changed = `Deinen Termin ${isMoved ? 'verschoben' : 'geändert'}`
    // For the others, it still takes place.
    const ended = after ? 'Dich aus einem Termin genommen' : 'Deinen Termin abgesagt'
    // Without an old state it was entered, with both it was changed. If only the old one is left,
    // `after` decides whether the person was taken out or the event was cancelled.
    const what = !old ? 'einen Termin mit Dir eingetragen' : now ? changed : ended
    const place = isElsewhere ? ` · ${now.location || 'ohne Ort'}` : ''
    const { title, recurrence } = event
    // For a series this names its next time, not the first one, which may be long past.
    const { when, href } = describeNext(event)
    notify(session, other.account.id, {
      kind: 'info',
      title: `${account.name} hat ${what}`,
      body: `${title}${recurrence === 'none' ? '' : ' (ganze Serie)'} · ${when}${place}`,
      href,
    })
  }
}

function selectionOf(c: Call): Selection {
  // Each bound has its own default, so a request may name just one of them. The check for usable
  // days must come before `daysBetween` reckons with them.
  const { from = usualDays().from, to = usualDays().to } = c.req.query()
  if (!isUsableDay(from) || !isUsableDay(to) || to < from) throw invalid('from', 'Der Zeitraum ist ungültig.')
  if (daysBetween(from, to) >= LONGEST_RANGE_DAYS) throw invalid('to', 'Der Zeitraum ist zu lang.')
  return { from, to, caseId: caseIdOf(c) }
}

function answerIcs(c: Context, session: Session, selection: Selection) {
  const name = `Vandrel – ${cases(session).get(selection.caseId)?.name ?? session.tenant.name}`
  // Who is away, and why, does not leave the firm with a file or a link.
  const items = calendarRange(session, selection).items.filter(({ kind }) => kind !== 'absence')
  // An item whose `refId` finds an event gains its place, status and alarm; others are written
  // from the item alone.
  const file = writeIcs(name, items, ({ refId }) => events(session).get(refId))
  return c.body(file, 200, { 'Content-Type': 'text/calendar; charset=utf-8', 'Cache-Control': 'no-store' })
}

export default {
  openRoutes(api, server) {
    api.get('/calendar/feeds/:token/vandrel.ics', (c) => {
      const { maker, caseId } = openFeed(server, c.req.param('token'))
      // The range is reckoned anew at each fetch, so a subscription moves along with the present.
      return answerIcs(c, maker, { ...usualDays(), caseId })
    })
  },

  routes(api) {
    api.get('/calendar', (c) => c.json(calendarRange(c.var.session, selectionOf(c))))
    api.get('/calendar/export.ics', (c) => answerIcs(c, c.var.session, selectionOf(c)))

    api.get('/calendar/free', () => {
      throw notHere('Freie Zeiten sucht dieser Server nicht.')
    })
    // Gives each series once, as stored, if any of its times touches the range. Unlike the
    // calendar view, it includes events that the person sees only through a project.
    api.get('/calendar/events', (c) => {
      const { from, to, caseId } = selectionOf(c)
      const chosen = events(c.var.session).list(
        (event) => (!caseId || event.caseId === caseId) && occurrences(event, from, to).length > 0,
      )
      return c.json(chosen.map(describeEvent))
    })
    api.post('/calendar/events', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      const event = events(session).add({
        ...readEvent(session, input),
        ownerId: session.account.id,
        status: 'confirmed',
      })
      tellOthers(session, null, event)
      // No Outlook call is made here: a wish for it is answered with "failed".
      return c.json({ ...describeEvent(event), outlook: input.values.outlook ? 'failed' : 'skipped' }, 201)
    })
    api.get('/calendar/events/:id', (c) =>
      c.json(describeEvent(events(c.var.session).require(c.req.param('id')))),
    )
    api.patch('/calendar/events/:id', async (c) => {
      const { session } = c.var
      const input = await readInput(c)
      // The former state is needed twice: `readEvent` lets an unchanged project stand, and
      // `tellOthers` compares against it.
      const before = events(session).require(c.req.param('id'))
      const { id, status } = before
      // This replaces the fields as a whole: attendees missing from the request become an empty
      // list. The status can stay or become "confirmed", so a proposal can be accepted but a
      // confirmed event can't go back.
      const changes = {
        ...readEvent(session, input, before),
        status: input.oneOf('status', ['confirmed', status], status),
      }
      const event = events(session).patch(id, changes)
      tellOthers(session, before, event)
      return c.json({ ...describeEvent(event), outlookSync: input.values.outlook ? 'failed' : 'skipped' })
    })
    api.delete('/calendar/events/:id', (c) => {
      const { session } = c.var
      // Fetched before removal, because the notices still need its title, time and attendees.
      const event = events(session).require(c.req.param('id'))
      events(session).remove(event.id)
      tellOthers(session, event, null)
      return c.json({ outlookSync: 'skipped' })
    })

    api.get('/calendar/feed', (c) => c.json(describeFeed(c.var.session, caseIdOf(c))))
    api.post('/calendar/feed', (c) => {
      const [{ session }, caseId] = [c.var, caseIdOf(c)]
      // Every call makes a new token and ends the former link. Only the token's hash is stored, so
      // this answer is the one place where the address can be given out.
      const url = new URL(`/api/calendar/feeds/${renewFeed(session, caseId)}/vandrel.ics`, c.req.url).href
      const webcalUrl = url.replace(/^https?/, 'webcal')
      return c.json({ ...describeFeed(session, caseId), url, webcalUrl } satisfies CalendarFeedLink, 201)
    })
    api.delete('/calendar/feed', (c) => {
      // The link must end first, so that the answer describes it as inactive.
      endFeed(c.var.session, caseIdOf(c))
      return c.json(describeFeed(c.var.session, caseIdOf(c)))
    })
  },
  guestsMayWrite: ['/calendar/feed'],

  resume: (server) => everyMinute(server, remindOfEvents),

  demoAfter: ['cases'],
  addDemo: addDemoEvents,
} satisfies Subject
