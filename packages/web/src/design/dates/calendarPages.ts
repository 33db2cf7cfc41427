import { formatIsoLong, formatMonthLabel, MONTH_NAMES } from './dateLabels'
import {
  addDaysIso,
  addMonthsIso,
  inDateBounds,
  isIsoDate,
  monthGridIso,
  monthOfIso,
  weekEndIso,
  weekStartIso,
} from './isoDates'

/** What the cells of a page are. The cursor is always a day; each page is the one that it lies on. */
export type CalendarView = 'days' | 'months' | 'years'

const YEARS_ON_PAGE = 12
const COLUMNS: Record<CalendarView, number> = { days: 7, months: 3, years: 3 }
/** Length of the key that names a cell: YYYY-MM-DD, YYYY-MM or YYYY. */
const KEY_LENGTH: Record<CalendarView, number> = { days: 10, months: 7, years: 4 }
/** What one step to the next page is, in months. */
export const PAGE_MONTHS: Record<CalendarView, number> = { days: 1, months: 12, years: 12 * YEARS_ON_PAGE }

const yearText = (year: number) => String(year).padStart(4, '0')

function yearsOf(cursor: string): string[] {
  const year = Number(cursor.slice(0, 4))
  const first = year - (year % YEARS_ON_PAGE)
  return Array.from({ length: YEARS_ON_PAGE }, (_, index) => yearText(first + index))
}

export interface CalendarPage {
  /** Sorts in time among the pages of a view. */
  key: string
  title: string
}

export function pageOf(view: CalendarView, cursor: string): CalendarPage {
  if (view === 'days') return { key: monthOfIso(cursor), title: formatMonthLabel(monthOfIso(cursor)) }
  const year = cursor.slice(0, 4)
  if (view === 'months') return { key: year, title: String(Number(year)) }
  const years = yearsOf(cursor)
  return { key: years[0]!, title: `${Number(years[0])} – ${Number(years.at(-1))}` }
}

export interface CalendarMarks {
  value?: string | null
  min?: string | null
  max?: string | null
  today: string
  rangeStart?: string | null
  rangeEnd?: string | null
}

export interface CalendarCell {
  /** The day, month or year that the cell stands for. */
  key: string
  label: string
  /** What screen readers say. */
  name: string
  isCursor: boolean
  /** Of the month before or after. */
  isMuted: boolean
  isDisabled: boolean
  isSelected: boolean
  isCurrent: boolean
  isInRange: boolean
  isRangeStart: boolean
  isRangeEnd: boolean
}

/** The cells of the page that the cursor lies on, row by row. */
export function calendarRows(view: CalendarView, cursor: string, marks: CalendarMarks): CalendarCell[][] {
  const cells = keysOf(view, cursor).map((key) => cellOf(view, key, cursor, marks))
  const columns = COLUMNS[view]
  return Array.from({ length: cells.length / columns }, (_, row) =>
    cells.slice(row * columns, (row + 1) * columns),
  )
}

function keysOf(view: CalendarView, cursor: string): string[] {
  const [year = '', month = ''] = cursor.split('-')
  if (view === 'days') return monthGridIso(Number(year), Number(month))
  if (view === 'years') return yearsOf(cursor)
  return MONTH_NAMES.map((_, index) => `${year}-${String(index + 1).padStart(2, '0')}`)
}

function cellOf(view: CalendarView, key: string, cursor: string, marks: CalendarMarks): CalendarCell {
  const { value, min, max, today, rangeStart, rangeEnd } = marks
  const isSame = (other: string | null | undefined) => !!other && other.slice(0, KEY_LENGTH[view]) === key
  const hasRange = view === 'days' && !!rangeStart && !!rangeEnd
  const exists = view === 'days' ? isIsoDate(key) : Number(key.slice(0, 4)) >= 1
  return {
    key,
    ...cellNames(view, key),
    isCursor: isSame(cursor),
    isMuted: view === 'days' && monthOfIso(key) !== monthOfIso(cursor),
    isDisabled: !exists || !inDateBounds(key, min, max),
    isSelected: isSame(value),
    isCurrent: isSame(today),
    isInRange: hasRange && key > rangeStart && key < rangeEnd,
    isRangeStart: hasRange && key === rangeStart,
    isRangeEnd: hasRange && key === rangeEnd,
  }
}

function cellNames(view: CalendarView, key: string): Pick<CalendarCell, 'label' | 'name'> {
  if (view === 'days') return { label: String(Number(key.slice(-2))), name: formatIsoLong(key) }
  if (view === 'years') return { label: String(Number(key)), name: String(Number(key)) }
  const name = formatMonthLabel(key)
  return { label: name.slice(0, 3), name }
}

/** Where a key takes the cursor; null for keys that don't move it. */
export function moveCursor(view: CalendarView, cursor: string, key: string, shift = false): string | null {
  const pageStep = PAGE_MONTHS[view] * (view === 'days' && shift ? 12 : 1)
  if (key === 'PageUp') return addMonthsIso(cursor, -pageStep)
  if (key === 'PageDown') return addMonthsIso(cursor, pageStep)
  if (key === 'Home') return firstOfRow(view, cursor)
  if (key === 'End') return lastOfRow(view, cursor)
  const steps: Record<string, number> = {
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -COLUMNS[view],
    ArrowDown: COLUMNS[view],
  }
  const step = Object.hasOwn(steps, key) ? steps[key] : undefined
  if (step === undefined) return null
  return view === 'days' ? addDaysIso(cursor, step) : addMonthsIso(cursor, step * (view === 'years' ? 12 : 1))
}

const firstOfRow = (view: CalendarView, cursor: string) =>
  view === 'days' ? weekStartIso(cursor) : moveTo(cursor, keysOf(view, cursor)[0]!)

const lastOfRow = (view: CalendarView, cursor: string) =>
  view === 'days' ? weekEndIso(cursor) : moveTo(cursor, keysOf(view, cursor).at(-1)!)

/** The cursor's day in another month (YYYY-MM) or year (YYYY), or the last one of a shorter month. */
export function moveTo(cursor: string, key: string): string {
  const [year = 0, month = 0] = cursor.split('-').map(Number)
  const [newYear = year, newMonth = month] = key.split('-').map(Number)
  return addMonthsIso(cursor, (newYear - year) * 12 + newMonth - month)
}
