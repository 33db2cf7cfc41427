/*
 * Seeds the demo firm's calendar by writing events straight into each person's table. Days are
 * reckoned from today or from this week's Monday, so the entries stay close to the present
 * whenever the demo is set up. It needs the demo cases first, since two of them are looked up by
 * name and linked to events.
 */
import { addDays, todayIso } from '@vandrel/shared'
import { caseNamed } from '../cases/cases'
import type { Session } from '../core/session'
import type { Demo } from '../core/subject'
import { events, type StoredEvent } from './events'

/**
 * An empty `hours` makes an all-day event. `details` is spread last and so wins over the defaults,
 * as with the `end` of a fair that lasts several days.
 */
function addEvent(
  session: Session,
  title: string,
  day: string,
  hours: string,
  details: Partial<StoredEvent> = {},
) {
  // The separator is an en dash; with a plain hyphen `end` would be undefined.
  const [start, end] = hours.split('–')
  events(session).add({
    ownerId: session.account.id,
    title,
    allDay: !hours,
    start: hours ? `${day}T${start}` : day,
    end: hours ? `${day}T${end}` : day,
    location: null,
    caseId: null,
    attendees: [],
    reminderMinutes: null,
    recurrence: 'none',
    recurrenceUntil: null,
    status: 'confirmed',
    ...details,
  })
}

export function addDemoEvents({ owner, admin, member }: Demo) {
  const today = todayIso()
  // getUTCDay counts from Sunday as 0. Adding 6 modulo 7 gives the days since Monday: Wednesday 3
  // becomes 2, Sunday 0 becomes 6.
  const monday = addDays(today, -((new Date(today).getUTCDay() + 6) % 7))
  /** Counted from this week's Monday, so that the work falls on working days. */
  const day = (days: number) => addDays(monday, days)
  const [hofer, lindner] = ['Küche Hofer', 'Praxis Lindner'].map((name) => caseNamed(owner, name)?.id ?? null)

  for (const person of [owner, admin, member])
    addEvent(person, 'Wochenplanung', day(-56), '07:30–08:30', {
      recurrence: 'weekly',
      location: 'Werkstatt',
    })

  addEvent(owner, 'Aufmaß Praxis Lindner', today, '09:30–11:00', {
    location: 'Marktstraße 3',
    caseId: lindner,
    attendees: ['Jonas', 'Dr. Lindner'],
  })
  addEvent(owner, 'Rückruf Glas Mayr', today, '15:00–15:30')
  addEvent(owner, 'Bemusterung Fronten Hofer', day(0), '11:30–13:00', {
    location: 'Ausstellung',
    caseId: hofer,
  })
  addEvent(owner, 'Lieferung Vogt', day(1), '13:00–13:30')
  addEvent(owner, 'Vorstellung Azubi', day(1), '14:30–16:00', { location: 'Büro' })
  addEvent(owner, 'Wartung Absaugung', day(2), '13:00–15:00', { location: 'Halle 2' })
  addEvent(owner, 'Innungsabend', day(-26), '17:00–19:00', { recurrence: 'monthly', location: 'Heilbronn' })
  addEvent(owner, 'Küchenmontage Hofer', day(3), '12:00–17:00', { caseId: hofer })
  addEvent(owner, 'Banktermin', day(4), '13:00–14:00', { location: 'Volksbank' })
  addEvent(owner, 'Abnahme Weingut Eberle', day(-4), '10:00–11:30')
  addEvent(owner, 'Inspektion Bus', day(-12), '08:00–09:00', { location: 'Autohaus Remstal' })
  addEvent(owner, 'Jahresgespräch Steuerbüro Ott', day(8), '14:00–15:30', { status: 'proposed' })
  // The stored `end` is the last day itself, so this one covers three days.
  addEvent(owner, 'Holzmesse', day(16), '', { end: day(18), location: 'Nürnberg' })

  addEvent(admin, 'Lohnabrechnung vorbereiten', today, '10:00–11:30')
  addEvent(member, 'Bus beladen', today, '07:00–07:30')
  addEvent(member, 'Einbauschrank Kanzlei Maurer', day(1), '08:00–12:00', { location: 'Bahnhofstraße 12' })
}
