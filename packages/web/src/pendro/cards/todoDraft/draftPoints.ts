import type { TodoDraftItem, TodoInput } from '@vandrel/shared/wire/notes'
import { safeHref } from '@/platform/links'
import { reminderDay, toDateTimeLocal, toIsoOrNull } from '@/work/notes/todos/todoLabels'

/** A proposed to-do as the user edits it. */
export interface DraftPoint extends TodoDraftItem {
  /** Of the reminder, HH:MM. */
  time: string | null
  /** The due day that the assistant proposed. */
  proposedDay: string | null
}

const timeOf = (remindAt: string | null | undefined) => toDateTimeLocal(remindAt).slice(11)

export const pointFrom = (item: TodoDraftItem): DraftPoint => ({
  ...item,
  time: timeOf(item.remindAt),
  proposedDay: item.dueDate || null,
})

export const newPoint = (dueDate: string | null | undefined) =>
  pointFrom({ id: Math.random().toString(36).slice(2, 10).padEnd(8, '0'), title: '', dueDate })

/** A proposed reminder may lie on another day than the due day: it holds as long as nobody touches either. */
function reminderOf({ time, dueDate, remindAt, proposedDay }: DraftPoint, now: Date) {
  if (!time) return null
  if (remindAt && time === timeOf(remindAt) && (dueDate || null) === proposedDay) return remindAt
  return toIsoOrNull(`${reminderDay(time, dueDate || null, now)}T${time}`)
}

export const todoInputsOf = (points: readonly DraftPoint[], now = new Date()): TodoInput[] =>
  points
    .filter(({ title }) => title.trim())
    .map((point) => ({
      title: point.title.trim(),
      dueDate: point.dueDate || null,
      remindAt: reminderOf(point, now),
      recurrence: point.recurrence || null,
      assigneeId: point.assigneeId || null,
    }))

/** The path to the source, at that page; null when the address leads out of the app. */
export function sourcePath(href: unknown, page?: number | null): string | null {
  const path = safeHref(href)
  if (!path || !page) return path
  const [, before = '', query = '', hash = ''] = /^([^?#]*)(\?[^#]*)?(.*)$/s.exec(path) ?? []
  const params = new URLSearchParams(query)
  params.set('page', String(page))
  return `${before}?${params}${hash}`
}
