/*
 * Words and sorts to-dos by their days, and converts reminders between ISO moments and the
 * device's local time. Days are ISO strings such as "2025-03-10", whose order as text is their
 * order in time, so plain comparisons are enough. Functions that depend on the present take it as
 * their last parameter, which lets a caller fix it.
 */
import {
  addDays,
  formatComingDay,
  GERMAN_WEEKDAYS,
  localDayOf,
  RECURRENCE_LABELS,
  todayIso,
  weekdayOf,
  type Tone,
} from '@vandrel/shared'
import type { Todo, TodoRecurrence, TodoStatus } from '@vandrel/shared/wire/notes'
import { formatClock } from '@/platform/time'

export interface TodoDueGroup {
  key: string
  label: string
  items: Todo[]
}

const shortDay = (day: string, today: string) =>
  `${GERMAN_WEEKDAYS[weekdayOf(day)]?.slice(0, 2)}., ${formatComingDay(day, today)}`

export function todoDueChip(dueDate: string | null, today = todayIso()): { text: string; tone: Tone } | null {
  // A day for which no weekday name is found gets no chip, rather than a label with a gap in it.
  if (!dueDate || !GERMAN_WEEKDAYS[weekdayOf(dueDate)]) return null
  if (dueDate < today) return { text: 'Überfällig', tone: 'rose' }
  if (dueDate === today) return { text: 'Heute', tone: 'yellow' }
  const isTomorrow = dueDate === addDays(today, 1)
  return { text: isTomorrow ? 'Morgen' : shortDay(dueDate, today), tone: 'gray' }
}

export const todoReminderLabel = (remindAt: string | null) =>
  remindAt ? `${formatClock(remindAt)} Uhr` : null

/** Beside the due day, a time alone would be taken for one of that day. */
export function todoReminderFact({ remindAt, dueDate }: Todo, today = todayIso()): string | null {
  // A reminder without a due day is measured against today: it shows its day unless it rings
  // today.
  const day = remindAt && localDayOf(remindAt)
  const time = todoReminderLabel(remindAt)
  return !day || day === (dueDate ?? today) ? time : `${shortDay(day, today)} ${time}`
}

export const recurrenceLabel = (value: TodoRecurrence | null | undefined): string | null | undefined =>
  value ? RECURRENCE_LABELS[value] : null

export function groupTodosByDue(todos: readonly Todo[], today = todayIso()): TodoDueGroup[] {
  // Each group keeps the order of the list passed in. The three tests exclude each other, so a
  // dated to-do stands in one group.
  const due = (test: (day: string) => boolean) => todos.filter(({ dueDate }) => dueDate && test(dueDate))
  return [
    { key: 'over', label: 'Überfällig', items: due((day) => day < today) },
    { key: 'today', label: 'Heute', items: due((day) => day === today) },
    { key: 'soon', label: 'Demnächst', items: due((day) => day > today) },
    { key: 'none', label: 'Ohne Datum', items: todos.filter(({ dueDate }) => !dueDate) },
  ].filter(({ items }) => items.length > 0)
}

export const openTodosLabel = (open: number) => (open > 0 ? `${open} offen` : 'Alles erledigt')

export const toggledStatus = ({ status }: Todo): TodoStatus => (status === 'done' ? 'open' : 'done')

export const withTodo = (todos: readonly Todo[], changed: Todo) =>
  todos.map((todo) => (todo.id === changed.id ? changed : todo))

/** The day that a time alone means: the due day, unless that is over. In the evening, 6:30 is tomorrow's. */
export function reminderDay(time: string, dueDate: string | null, now = new Date()): string {
  const today = todayIso(now)
  // At 20:00 on 2025-03-10, "06:30" has passed and gives 2025-03-11. A due day of 2025-03-14 is
  // later and wins; one of 2025-03-10 does not.
  const next = time < formatClock(now) ? addDays(today, 1) : today
  return dueDate && dueDate > next ? dueDate : next
}

/** "2026-03-10T07:30", in the device's time. */
export function toDateTimeLocal(iso: string | null | undefined): string {
  // `new Date(null)` would be a valid moment in 1970; NaN makes an empty value invalid instead.
  const moment = new Date(iso || Number.NaN)
  if (Number.isNaN(moment.getTime())) return ''
  // `toISOString` writes UTC, so the moment is first moved by the offset: two hours ahead of UTC
  // that is -120 minutes, and subtracting it adds the two hours.
  return new Date(moment.getTime() - moment.getTimezoneOffset() * 60_000).toISOString().slice(0, 16)
}

export function toIsoOrNull(value: string | null | undefined): string | null {
  // A date with a time but no zone is read as local time, which makes this the way back from
  // `toDateTimeLocal`.
  const moment = new Date(value || Number.NaN)
  return Number.isNaN(moment.getTime()) ? null : moment.toISOString()
}
