/*
 * Builds tasks, deadlines and the overview of a day for tests. `details` comes last in each, so it
 * also beats values derived from the other arguments: with the action ids `['done', 'later']`
 * "done" is primary and "later" isn't, unless `details.actions` replaces both.
 */
import type { Deadline, Task } from '@vandrel/shared/wire/tasks'
import type { TodayOverview } from '@vandrel/shared/wire/today'

/** An open task; of the actions, named by their ids, the first is the recommended one. */
export const taskOf = (id: string, details: Partial<Task> = {}, actionIds = ['done']): Task => ({
  id,
  kind: 'custom',
  title: id,
  detail: '',
  status: 'open',
  dueDate: null,
  createdAt: '2026-03-01T08:00:00Z',
  document: null,
  actions: actionIds.map((actionId, at) => ({ id: actionId, label: actionId, primary: at === 0 })),
  ...details,
})

export const deadlineOf = (id: string, dueDate: string, details: Partial<Deadline> = {}): Deadline => ({
  id,
  title: id,
  kind: 'payment',
  dueDate,
  status: 'open',
  amount: null,
  document: null,
  ...details,
})

/**
 * The count in `stats` follows the list: two tasks give `needsYou` 2. A `stats` in `details`
 * replaces the whole object, so it has to bring both numbers.
 */
export const overviewOf = (needsYou: Task[], details: Partial<TodayOverview> = {}): TodayOverview => ({
  greeting: '',
  dateLabel: '',
  needsYou,
  deadlines: [],
  recent: [],
  stats: { needsYou: needsYou.length, filedSinceYesterday: 0 },
  processing: 0,
  ...details,
})
