import type { Todo } from '@vandrel/shared/wire/notes'
import { afterEach, expect, it, vi } from 'vitest'
import { todosApi } from '@/api/tables/todosApi'
import { useToast } from '@/stores/toasts'
import { taskOf } from '@/testing/tasks'
import { tellingOfTurn } from './turnBack'

afterEach(() => vi.restoreAllMocks())

it.each([
  ['ended by this press', '2027-01-04', 'Rückgängig'],
  ['ended by an earlier one, whose answer got lost', '2027-01-11', undefined],
])('offers the way back only to a turn that it knows: %s', async (_case, dueBefore, offered) => {
  const todo = { id: 'bin', title: 'Tonne', status: 'open', recurrence: 'weekly' } as Todo
  vi.spyOn(todosApi, 'list')
    .mockResolvedValueOnce({ items: [{ ...todo, dueDate: dueBefore }] })
    .mockResolvedValueOnce({ items: [{ ...todo, dueDate: '2027-01-11' }] })
  const tell = tellingOfTurn(taskOf('bin', { dueDate: '2027-01-04' }), 'done', () => {})
  await tell('Erledigt.')
  expect(useToast().toasts.at(-1)?.action?.label).toBe(offered)
})
