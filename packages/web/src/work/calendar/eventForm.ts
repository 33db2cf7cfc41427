import { daysBetween, localDayOf } from '@vandrel/shared'
import type { CalendarEvent, CalendarEventInput, EventRecurrence } from '@vandrel/shared/wire/calendar'
import { addDaysIso, isIsoDate } from '@/design/dates/isoDates'
import { isTimeValue, minutesToTime, timeToMinutes } from '@/design/dates/timesOfDay'
import { changedChoice, changedFields } from '@/platform/changedFields'
import { formatClock } from '@/platform/time'

/** An event as its sheet holds it. What is not filled in is the empty text. */
export interface EventForm {
  title: string
  allDay: boolean
  startDate: string
  /** Counts only for an all-day event. */
  endDate: string
  /** How many days after its first one a timed event ends: a fair, or a night shift. */
  extraDays: number
  startTime: string
  endTime: string
  location: string
  caseId: string
  attendees: string
  /** `none`, or the minutes. */
  reminder: string
  recurrence: EventRecurrence
  until: string
  /** Also in Outlook. */
  mirror: boolean
}

const REMINDERS = [
  { value: 'none', label: 'Keine' },
  { value: '0', label: 'Zum Beginn' },
  { value: '10', label: '10 Minuten vorher' },
  { value: '30', label: '30 Minuten vorher' },
  { value: '60', label: '1 Stunde vorher' },
  { value: '1440', label: '1 Tag vorher' },
]

/** The usual choices, and the event's own when it is none of them. */
export function reminderOptions(minutes: number | null | undefined) {
  const isUsual = minutes == null || REMINDERS.some(({ value }) => value === String(minutes))
  return isUsual ? REMINDERS : [...REMINDERS, { value: String(minutes), label: `${minutes} Minuten vorher` }]
}

export const RECURRENCE_OPTIONS: readonly { value: EventRecurrence; label: string }[] = [
  { value: 'none', label: 'Nicht wiederholen' },
  { value: 'daily', label: 'Täglich' },
  { value: 'weekly', label: 'Wöchentlich' },
  { value: 'monthly', label: 'Monatlich' },
  { value: 'yearly', label: 'Jährlich' },
]

const LATEST_END = timeToMinutes('23:45')

/** An hour later, or as long as the event lasts, but on the same day. */
export const defaultEndTime = (start: string, lasts = 60) =>
  isTimeValue(start) ? minutesToTime(Math.min(timeToMinutes(start) + lasts, LATEST_END)) : ''

interface Preset {
  day: string
  time?: string | null
  allDay?: boolean
  caseId?: string | null
}

export function newEventForm({ day, time, allDay = false, caseId }: Preset): EventForm {
  const startTime = time || '09:00'
  return {
    title: '',
    allDay,
    startDate: day,
    endDate: day,
    extraDays: 0,
    startTime,
    endTime: defaultEndTime(startTime),
    location: '',
    caseId: caseId ?? '',
    attendees: '',
    reminder: 'none',
    recurrence: 'none',
    until: '',
    mirror: false,
  }
}

export function formOfEvent(event: CalendarEvent): EventForm {
  const { title, allDay, start, end, recurrence } = event
  const [day, endDate] = [localDayOf(start), localDayOf(end)]
  return {
    ...newEventForm({ day, allDay, caseId: event.caseId }),
    endDate,
    ...(!allDay && {
      extraDays: daysBetween(day, endDate),
      startTime: formatClock(start),
      endTime: formatClock(end),
    }),
    title,
    location: event.location ?? '',
    attendees: event.attendees.join(', '),
    reminder: String(event.reminderMinutes ?? 'none'),
    recurrence,
    until: event.recurrenceUntil ?? '',
    mirror: !!event.outlookId,
  }
}

/* An end that the user has not chosen follows the start. */

export function withAllDay(form: EventForm, allDay: boolean): EventForm {
  const { startDate, endDate, extraDays } = form
  // A hearing of two days that gets its hours keeps the second day.
  return allDay
    ? { ...form, allDay, endDate: addDaysIso(startDate, extraDays) }
    : { ...form, allDay, extraDays: Math.max(daysBetween(startDate, endDate), 0) || 0 }
}

export function withStartDate(form: EventForm, startDate: string): EventForm {
  const follows = form.endDate === form.startDate || form.endDate < startDate
  const length = Math.max(daysBetween(form.startDate, form.endDate), 0) || 0 // a fair that is moved keeps its days
  return { ...form, startDate, endDate: follows ? addDaysIso(startDate, length) : form.endDate }
}

/** An event that was `saved` keeps its length. */
export function withStartTime(form: EventForm, startTime: string, saved?: CalendarEvent | null): EventForm {
  const lasts = saved ? minutesOf(formOfEvent(saved)) : undefined
  const follows = form.endTime === defaultEndTime(form.startTime, lasts)
  return { ...form, startTime, endTime: follows ? defaultEndTime(startTime, lasts) : form.endTime }
}

const minutesOf = ({ extraDays, startTime, endTime }: EventForm) =>
  extraDays ? undefined : timeToMinutes(endTime) - timeToMinutes(startTime)

export function eventProblems(form: EventForm): Partial<Record<keyof EventForm, string>> {
  const { allDay, startDate, endDate, extraDays, startTime, endTime, recurrence, until } = form
  return {
    ...(!form.title.trim() && { title: 'Worum geht es?' }),
    ...(!isIsoDate(startDate) && { startDate: 'Bitte ein Datum wählen.' }),
    ...(allDay && endDate !== '' && endDate < startDate && { endDate: 'Das Ende liegt vor dem Beginn.' }),
    ...(!allDay && !isTimeValue(startTime) && { startTime: 'Bitte eine Uhrzeit wählen.' }),
    ...(!allDay &&
      !extraDays &&
      endTime <= startTime && { endTime: 'Das Ende muss nach dem Beginn liegen.' }),
    ...(recurrence !== 'none' &&
      until !== '' &&
      until < startDate && { until: 'Das liegt vor dem ersten Termin.' }),
  }
}

/** Half of one time and half of another would end before it begins. */
export const TIMES = [
  'allDay',
  'startDate',
  'endDate',
  'extraDays',
  'startTime',
  'endTime',
  'recurrence',
  'until',
] as const satisfies (keyof EventForm)[]

/** As the server reads times without a zone: by the clock in Germany, also those of a phone that is abroad. */
const onGermanClock = (localTime: string) =>
  new Date(localTime).toLocaleString('sv-SE', { timeZone: 'Europe/Berlin' }).slice(0, 16).replace(' ', 'T')

/** Events are saved as a whole: what was changed in the sheet is laid over the event as it is `now`. */
export function changedEvent(opened: CalendarEvent, form: EventForm, now: CalendarEvent) {
  const input = eventInputOf({ ...formOfEvent(now), ...changedFields(formOfEvent(opened), form, TIMES) })
  const wasShownLocally = /(?:Z|[+-]\d\d:\d\d)$/.test(now.start)
  return {
    ...input,
    ...(wasShownLocally &&
      !input.allDay && { start: onGermanClock(input.start), end: onGermanClock(input.end) }),
    attendees: changedChoice(opened.attendees, eventInputOf(form).attendees, now.attendees),
  }
}

export function eventInputOf(form: EventForm): CalendarEventInput {
  const { allDay, startDate, endDate, recurrence } = form
  return {
    title: form.title.trim(),
    allDay,
    ...(allDay
      ? { start: startDate, end: endDate > startDate ? endDate : startDate }
      : {
          start: `${startDate}T${form.startTime}`,
          end: `${addDaysIso(startDate, form.extraDays)}T${form.endTime}`,
        }),
    location: form.location.trim() || null,
    caseId: form.caseId || null,
    attendees: form.attendees
      .split(/[,;\r\n]/)
      .map((name) => name.trim())
      .filter(Boolean),
    reminderMinutes: form.reminder === 'none' ? null : Number(form.reminder),
    recurrence,
    recurrenceUntil: (recurrence !== 'none' && form.until) || null,
  }
}
