/*
 * Checks the way of an event through its sheet: from saved event to form, through edits that move
 * start and end together, to the input that is sent. The later cases cover saving over an event
 * that changed meanwhile, time zones, and events that end on a later day.
 */
import type { CalendarEvent } from '@vandrel/shared/wire/calendar'
import { expect, it, onTestFinished, vi } from 'vitest'
import {
  changedEvent,
  eventInputOf,
  eventProblems,
  formOfEvent,
  newEventForm,
  withAllDay,
  withStartDate,
  withStartTime,
  type EventForm,
} from './eventForm'

/**
 * A timed event on 3 March from 09:00 to 10:00, unless the details say otherwise.
 */
const formWith = (details: Partial<EventForm> = {}): EventForm => ({
  ...newEventForm({ day: '2026-03-03' }),
  title: 'Abnahme',
  ...details,
})

// An end still at its default, 10:00 for a start at 09:00, follows the start and stops at 23:45.
// The 12:00 differs from that default, so it counts as chosen and stays.
it.each([
  ['10:00', '10:30', '11:30'],
  ['10:00', '23:00', '23:45'],
  ['12:00', '10:30', '12:00'],
])('takes an end at %s, when the start moves from 09:00 to %s, to %s', (endTime, start, end) => {
  expect(withStartTime(formWith({ endTime }), start).endTime).toBe(end)
})

it('keeps the length of a survey that begins earlier or later, unless its end was changed, too', () => {
  const times = { start: '2026-03-03T09:30', end: '2026-03-03T11:00' }
  const saved: CalendarEvent = { ...eventInputOf(formWith()), ...times, id: 'a', status: 'confirmed' }
  const form = formOfEvent(saved)
  const earlier = withStartTime(form, '07:15', saved)
  // The saved event lasts 90 minutes, so 07:15 leads to 08:45. That end again matches start plus
  // length, which is why the next move to 14:00 still carries it along.
  expect(earlier.endTime).toBe('08:45')
  expect(withStartTime(earlier, '14:00', saved).endTime).toBe('15:30')
  expect(withStartTime({ ...form, endTime: '12:00' }, '10:00', saved).endTime).toBe('12:00')
})

// An end on the first day follows, and so does one that the new start would pass, keeping its
// distance: 3rd to 5th becomes 10th to 12th. An end that is still late enough stays.
it.each([
  ['2026-03-03', '2026-03-01', '2026-03-01'],
  ['2026-03-07', '2026-03-05', '2026-03-07'],
  ['2026-03-05', '2026-03-10', '2026-03-12'],
])('takes a last day %s, when the first moves from the 3rd to %s, to %s', (endDate, start, end) => {
  expect(withStartDate(formWith({ allDay: true, endDate }), start).endDate).toBe(end)
})

it.each<[Partial<EventForm>, string[]]>([
  [{ title: '  ', startDate: '' }, ['title', 'startDate']],
  [{ endTime: '09:00' }, ['endTime']],
  [{ startTime: '' }, ['startTime']],
  [{ allDay: true, endDate: '2026-03-02', endTime: '' }, ['endDate']],
  [{ allDay: true, endDate: '', until: '2026-03-01' }, []],
  [{ recurrence: 'weekly', until: '2026-03-01' }, ['until']],
])('finds in %j the problems %j', (details, fields) => {
  // The order of the names matters too: it is the order in which eventProblems adds its fields.
  expect(Object.keys(eventProblems(formWith(details)))).toEqual(fields)
})

// The end date counts only for all-day events and `until` only for repeated ones, so neither is
// sent here. A reminder of '0' must arrive as the number 0, since null means none.
it('sends wall times, single names, and nothing of hidden fields', () => {
  const form = formWith({
    attendees: 'Ida; Ben, ,Cem\nDora',
    reminder: '0',
    endDate: '2026-03-09',
    until: '2026-04-01',
  })
  expect(eventInputOf(form)).toMatchObject({
    start: '2026-03-03T09:00',
    end: '2026-03-03T10:00',
    attendees: ['Ida', 'Ben', 'Cem', 'Dora'],
    reminderMinutes: 0,
    location: null,
    recurrenceUntil: null,
  })
})

it('keeps what a colleague has changed since the event was opened, but never half of their times', () => {
  const opened = { ...eventInputOf(formWith()), id: 'a', status: 'confirmed' as const }
  const times = { start: '2026-03-04T14:00', end: '2026-03-04T15:00' }
  const now = { ...opened, ...times, location: 'Werkstatt', attendees: ['Ida'] }
  const change = (details: Partial<EventForm>) =>
    changedEvent(opened, { ...formOfEvent(opened), ...details }, now)
  expect(change({ title: 'Übergabe' })).toEqual({ ...eventInputOf(formOfEvent(now)), title: 'Übergabe' })
  // Attendees are merged name by name: Ben was added in the sheet, Ida by the colleague, and both
  // stay.
  expect(change({ attendees: 'Ben' }).attendees).toEqual(['Ida', 'Ben'])
  // Changing the end alone brings the sheet's start along. Mixed with the colleague's start on 4
  // March, an end on 3 March would come first.
  expect(change({ endTime: '11:00' })).toMatchObject({
    location: 'Werkstatt',
    start: '2026-03-03T09:00',
    end: '2026-03-03T11:00',
  })
})

it.each([
  ['Europe/Berlin', '09:00'],
  ['Europe/Athens', '10:00'], // as the phone shows it there
])('leaves an appointment at its hour when its place is entered in %s', (zone, shown) => {
  // Must be set before formOfEvent runs, because the form takes its times from the device's zone.
  vi.stubEnv('TZ', zone)
  // Gives the zone back even when an expectation fails, so that later tests don't run in it.
  onTestFinished(() => void vi.unstubAllEnvs())
  const times = { start: '2026-07-10T07:00:00.000Z', end: '2026-07-10T08:30:00.000Z' }
  const event = { ...eventInputOf(formWith()), ...times, id: 'a', status: 'confirmed' as const }
  const form = formOfEvent(event)
  expect(form.startTime).toBe(shown)
  // The form in Athens says 10:00, but times without a zone are read by the German clock, so 09:00
  // has to be sent.
  expect(changedEvent(event, { ...form, location: 'Halle 3' }, event)).toMatchObject({
    start: '2026-07-10T09:00',
    end: '2026-07-10T10:30',
  })
})

it('keeps the last day of a fair or a night shift when only its place is entered, and moves it along', () => {
  const times = { allDay: false, start: '2026-12-30T22:00', end: '2027-01-01T06:00' }
  const event = { ...eventInputOf(formWith()), ...times, id: 'a', status: 'confirmed' as const }
  const form = formOfEvent(event)
  // 06:00 is earlier than 22:00 on the clock, but the two extra days lift the rule that the end
  // must be later.
  expect(eventProblems(form)).toEqual({})
  expect(changedEvent(event, { ...form, location: 'Köln' }, event)).toMatchObject(times)
  expect(eventInputOf(withStartDate(form, '2027-01-04'))).toMatchObject({
    start: '2027-01-04T22:00',
    end: '2027-01-06T06:00',
  })
})

// Switching to hours stores the distance between the days as extra days; an empty last day counts
// as none.
it.each([
  ['2026-03-04', '2026-03-04'],
  ['2026-03-03', '2026-03-03'],
  ['', '2026-03-03'],
])('keeps the last day %j of a hearing that gets its hours, and back', (endDate, last) => {
  const timed = withAllDay(formWith({ allDay: true, endDate }), false)
  expect(eventInputOf(timed)).toMatchObject({ start: '2026-03-03T09:00', end: `${last}T10:00` })
  const moved = withStartDate(timed, '2026-03-01')
  // The last day is worked out anew from the moved start: 1 March plus one extra day is 2 March,
  // although the form still held 4 March as its end date.
  expect(eventInputOf(withAllDay(moved, true))).toMatchObject({
    start: '2026-03-01',
    end: last === '2026-03-04' ? '2026-03-02' : '2026-03-01',
  })
})
