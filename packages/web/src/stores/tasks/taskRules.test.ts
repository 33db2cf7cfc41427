/*
 * Checks which buttons a task offers and what one press on them does to the day's list. The first
 * table calls the pure rule alone; the second drives the store with mocked endpoints, so the early
 * removal, the server's verdict, the count and the toast are checked together.
 */
import type { Task } from '@vandrel/shared/wire/tasks'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { taskActionsFor } from './taskRules'
import { useToast } from '../toasts'
import { useTodayStore } from './today'

const task = (id: string, kind = 'custom', actionIds: string[] = []) =>
  ({
    id,
    kind,
    status: 'open',
    actions: actionIds.map((one) => ({ id: one, label: one, primary: true })),
  }) as Task

afterEach(() => vi.restoreAllMocks())

// The helper uses each id as its label, so only a relabelled button differs: without `reject`,
// `dismiss` turns into "Ablehnen"; beside `reject` it is dropped.
it.each([
  ['approve', ['approve', 'dismiss', 'done'], ['approve', 'Ablehnen']],
  ['approve', ['approve', 'reject', 'dismiss'], ['approve', 'reject']],
  ['review', ['confirm', 'dismiss'], ['confirm', 'dismiss']],
])('shows of a task to %s with %j the buttons %j', (kind, offered, labels) => {
  expect(taskActionsFor(task('t', kind, offered)).map(({ label }) => label)).toEqual(labels)
})

it.each([
  ['done', () => Promise.resolve({ ...task('b'), status: 'done' }), ['a', 'c'], 'success'],
  [
    'decided elsewhere',
    () => Promise.reject(new ApiError(409, 'done', 'Schon erledigt.')),
    ['a', 'c'],
    'info',
  ],
  ['refused', () => Promise.reject(new ApiError(500, 'x', 'Das ging nicht.')), ['a', 'b', 'c'], 'error'],
])('takes a task from the day at once, and settles it when it is %s', async (_case, answer, left, tone) => {
  setActivePinia(createPinia())
  const today = useTodayStore()
  // The second overview never arrives, so the refresh after the action can't repair a wrong list.
  vi.spyOn(api.today, 'get')
    .mockResolvedValueOnce({ needsYou: [task('a'), task('b'), task('c')], stats: { needsYou: 3 } } as never)
    .mockReturnValue(new Promise(() => {}))
  const send = vi.spyOn(api.tasks, 'action').mockImplementation(answer)
  await today.refresh()

  const presses = [today.runTaskAction('b', 'done'), today.runTaskAction('b', 'done')]
  expect(today.tasks).toHaveLength(2)
  await Promise.all(presses)
  expect(send).toHaveBeenCalledOnce()
  // A 409 finds the task already out and must not count it down twice: 3 becomes 2, not 1.
  expect([today.tasks.map(({ id }) => id), today.data?.stats.needsYou]).toEqual([left, left.length])
  expect([useToast().toasts.at(-1)?.tone, today.busy]).toEqual([tone, {}])
})
