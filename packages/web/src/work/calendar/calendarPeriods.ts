/*
 * Turns a view and its anchor day into the days shown, the next anchor after a step, a label and
 * the day for a new event. The functions for views answer for `team` and `tag` themselves and hand
 * the other views to the period functions. Days are ISO date strings, and today is passed in by
 * the caller, so results don't depend on a clock read here.
 */
import {
  calendarDateText,
  calendarDayHeading,
  calendarRangeText,
  calendarWeekStart,
  isoWeekNumber,
  nearDayName,
} from '@/design/dates/calendarDays'
import { formatMonthLabel } from '@/design/dates/dateLabels'
import { addDaysIso, addMonthsIso, monthOfIso } from '@/design/dates/isoDates'
import type { DayRange } from '@/stores/calendar/entryDays'

/* Which days a view shows around its anchor day, how it steps, and what it is called. */

export const CALENDAR_VIEWS = ['tag', 'woche', 'monat', 'agenda', 'team'] as const

export type CalendarViewId = (typeof CALENDAR_VIEWS)[number]

export const CALENDAR_VIEW_LABELS: Readonly<Record<CalendarViewId, string>> = {
  tag: 'Tag',
  woche: 'Woche',
  monat: 'Monat',
  agenda: 'Agenda',
  team: 'Team',
}

export const TEAM_DAYS = { desktop: 28, phone: 14 } as const
const AGENDA_DAYS = 14
const MONTH_GRID_DAYS = 42

/**
 * Both ends are included, hence the minus one: 7 days from 2026-03-02 end on 2026-03-08.
 */
const stretch = (from: string, days: number): DayRange => ({ from, to: addDaysIso(from, days - 1) })
const firstOfMonth = (day: string) => `${monthOfIso(day)}-01`

/**
 * `tag` and `team` would fall through to the agenda's 14 days, so viewRange has to catch them
 * before it calls this.
 */
export function calendarPeriodRange(view: CalendarViewId, anchor: string): DayRange {
  if (view === 'woche') return stretch(calendarWeekStart(anchor), 7)
  if (view === 'monat') return stretch(calendarWeekStart(firstOfMonth(anchor)), MONTH_GRID_DAYS)
  return stretch(anchor, AGENDA_DAYS)
}

export function shiftCalendarPeriod(view: CalendarViewId, anchor: string, steps: number): string {
  // Goes to the first before stepping, because the 29th to 31st don't exist in every month:
  // 2026-01-31 plus one step gives 2026-02-01.
  if (view === 'monat') return addMonthsIso(firstOfMonth(anchor), steps)
  return addDaysIso(anchor, steps * (view === 'woche' ? 7 : AGENDA_DAYS))
}

export function calendarPeriodLabel(view: CalendarViewId, anchor: string): string {
  if (view === 'monat') return formatMonthLabel(monthOfIso(anchor))
  const { from, to } = calendarPeriodRange(view, anchor)
  const days = calendarRangeText(from, to)
  return view === 'woche' ? `KW ${isoWeekNumber(from)} · ${days}` : days
}

export function viewRange(
  view: CalendarViewId,
  anchor: string,
  teamDays: number = TEAM_DAYS.desktop,
): DayRange {
  if (view === 'team') return stretch(calendarWeekStart(anchor), teamDays)
  return view === 'tag' ? stretch(anchor, 1) : calendarPeriodRange(view, anchor)
}

export function shiftViewAnchor(
  view: CalendarViewId,
  anchor: string,
  steps: number,
  teamDays: number = TEAM_DAYS.desktop,
): string {
  // Counts from the Monday that viewRange also starts at, so neighbouring team ranges join without
  // gap or overlap as long as both get the same `teamDays`.
  if (view === 'team') return addDaysIso(calendarWeekStart(anchor), steps * teamDays)
  return view === 'tag' ? addDaysIso(anchor, steps) : shiftCalendarPeriod(view, anchor, steps)
}

export function calendarViewLabel(
  view: CalendarViewId,
  anchor: string,
  today: string,
  teamDays?: number,
): string {
  if (view === 'team') {
    const { from, to } = viewRange(view, anchor, teamDays)
    return `Team · ${calendarRangeText(from, to)}`
  }
  if (view !== 'tag') return calendarPeriodLabel(view, anchor)
  const near = nearDayName(anchor, today)
  // The heading of a day that has no near name comes without a year, so the year is cut from the
  // anchor.
  return near
    ? `${near} · ${calendarDateText(anchor)}`
    : `${calendarDayHeading(anchor, today)} ${anchor.slice(0, 4)}`
}

export function viewShowsToday(
  view: CalendarViewId,
  anchor: string,
  today: string,
  teamDays?: number,
): boolean {
  // The six weeks of the grid also hold days of neighbouring months, so the range would say yes
  // too often.
  if (view === 'monat') return monthOfIso(anchor) === monthOfIso(today)
  const { from, to } = viewRange(view, anchor, teamDays)
  // ISO dates compare as text in calendar order.
  return from <= today && today <= to
}

/** The day of an event that is begun with the plus button. */
export function newEventDay(view: CalendarViewId, anchor: string, today: string): string {
  // A single day is taken as chosen, even when it is past.
  if (view === 'tag') return anchor
  return view === 'woche' && !viewShowsToday(view, anchor, today) ? calendarWeekStart(anchor) : today
}
