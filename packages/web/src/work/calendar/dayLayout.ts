import { localDayOf } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { minutesToTime } from '@/design/dates/timesOfDay'
import { isTimedItem, itemStartDay } from '@/stores/calendar/entryDays'
import { compareTitles, endTimeOf, lastWholeDay } from './calendarEntries'

/* The time grid counts in minutes on the device's wall clock, so a day on which the clocks change looks like any other. */

export const SLOT_MINUTES = 30
export const SLOT_HEIGHT_PX = 26
export const MIN_BLOCK_MINUTES = 20

const GRID_START = 6 * 60
const GRID_END = 22 * 60
const MIDNIGHT = 24 * 60
export const SLOT_COUNT = (GRID_END - GRID_START) / SLOT_MINUTES

export interface TimedBlock {
  item: CalendarItem
  /** Minutes after the grid's first hour. */
  top: number
  /** In minutes. */
  height: number
  col: number
  /** How many columns the blocks share that overlap with this one, or with each other. */
  cols: number
  clippedStart: boolean
  clippedEnd: boolean
}

export interface DayColumnLayout {
  date: string
  allDay: CalendarItem[]
  timed: TimedBlock[]
}

export const gridSlotLabel = (slot: number) => minutesToTime(GRID_START + slot * SLOT_MINUTES)

export function localMinutes(time: string | Date): number {
  const moment = new Date(time)
  return moment.getHours() * 60 + moment.getMinutes()
}

/** Where the present lies in the grid; null at night. */
export function nowGridOffset(now = new Date()): number | null {
  const minutes = localMinutes(now)
  return minutes < GRID_START || minutes > GRID_END ? null : minutes - GRID_START
}

/**
 * What the grid shows at its upper edge when it opens: an hour and a half before the present, else 08:00, or the first
 * appointment when that is earlier and still comes. Today's next one stays in view of the `shownMinutes`.
 */
export function firstShownMinute(
  columns: readonly DayColumnLayout[],
  today: string,
  nowOffset: number | null,
  shownMinutes = Infinity,
): number {
  const firstOf = (days: readonly DayColumnLayout[]) =>
    Math.min(
      ...days.flatMap(({ date, timed }) =>
        timed.filter(({ item }) => itemStartDay(item) === date).map(({ top }) => top),
      ),
    )
  if (nowOffset === null) return Math.min(120, firstOf(columns))

  const next = columns.find(({ date }) => date === today)?.timed.find(({ top }) => top >= nowOffset)
  const first = firstOf(columns.filter(({ date }) => date > today))
  const lowest = next ? next.top + SLOT_MINUTES - shownMinutes : 0
  return Math.max(0, Math.min(nowOffset - 90, Math.max(first, lowest)))
}

export function layoutDayColumns(items: readonly CalendarItem[], date: string): DayColumnLayout {
  const allDay = items.filter(
    (item) => !isTimedItem(item) && itemStartDay(item) <= date && date <= lastWholeDay(item),
  )
  const timed = items
    .filter(isTimedItem)
    .flatMap((item) => blockOn(date, item) ?? [])
    .sort((a, b) => a.top - b.top || b.height - a.height || compareTitles(a.item.title, b.item.title))
  shareColumns(timed)
  return { date, allDay, timed }
}

/** From which minute of the day to which the entry runs; null when it doesn't touch the day. */
function minutesOn(date: string, item: CalendarItem) {
  const endTime = endTimeOf(item)
  const firstDay = itemStartDay(item)
  const lastDay = endTime ? localDayOf(endTime) : firstDay
  if (date < firstDay || date > lastDay) return null

  const start = date === firstDay ? localMinutes(item.start) : 0
  const end = date < lastDay ? MIDNIGHT : endTime ? localMinutes(endTime) : start
  const endedAtMidnight = date !== firstDay && end === 0
  if (endedAtMidnight || Number.isNaN(start)) return null
  return { start, end: end > start ? end : start + SLOT_MINUTES }
}

function blockOn(date: string, item: CalendarItem): TimedBlock | null {
  const minutes = minutesOn(date, item)
  if (!minutes) return null
  const start = Math.min(Math.max(minutes.start, GRID_START), GRID_END - SLOT_MINUTES)
  const end = Math.max(Math.min(minutes.end, GRID_END), start + MIN_BLOCK_MINUTES)
  return {
    item,
    top: start - GRID_START,
    height: end - start,
    col: 0,
    cols: 1,
    clippedStart: minutes.start < GRID_START,
    clippedEnd: minutes.end > GRID_END,
  }
}

/** Each block takes the first free column; a group ends where nothing runs any more. */
function shareColumns(sorted: readonly TimedBlock[]) {
  let group: TimedBlock[] = []
  let columnEnds: number[] = []

  function closeGroup() {
    for (const member of group) member.cols = columnEnds.length
    group = []
    columnEnds = []
  }

  for (const block of sorted) {
    if (columnEnds.every((end) => end <= block.top)) closeGroup()
    const free = columnEnds.findIndex((end) => end <= block.top)
    block.col = free === -1 ? columnEnds.length : free
    columnEnds[block.col] = block.top + block.height
    group.push(block)
  }
  closeGroup()
}
