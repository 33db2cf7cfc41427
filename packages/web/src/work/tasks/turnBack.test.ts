/*
 * Checks which way back the toast offers after a task was ended. `tellingOfTurn` looks at the open
 * to-dos when it is called, and the function it gives looks again for a recurring one. The order
 * of the mocked answers therefore stands for before and after the action.
 */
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
  // The first answer belongs to the look before the action, the second to the one after. In the
  // second row both say 2027-01-11, so this press has moved nothing and no undo is offered.
  vi.spyOn(todosApi, 'list')
    .mockResolvedValueOnce({ items: [{ ...todo, dueDate: dueBefore }] })
    .mockResolvedValueOnce({ items: [{ ...todo, dueDate: '2027-01-11' }] })
  const tell = tellingOfTurn(taskOf('bin', { dueDate: '2027-01-04' }), 'done', () => {})
  await tell('Erledigt.')
  expect(useToast().toasts.at(-1)?.action?.label).toBe(offered)
})

it('keeps a task that was ended by a slip as a to-do, and opens a to-do again', async () => {
  const todo = { id: 'bin', title: 'Tonne', status: 'open' } as Todo
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [todo] })
  const create = vi.spyOn(todosApi, 'create').mockResolvedValue(todo)
  const patch = vi.spyOn(todosApi, 'patch').mockResolvedValue(todo)
  const { toasts } = useToast()

  // 'call' is not among the open to-dos, so the toast offers to create one, and hands on the list
  // already loaded.
  await tellingOfTurn(taskOf('call', { title: 'Zurückrufen' }), 'done', () => {})('Erledigt.')
  await toasts.at(-1)?.action?.onClick()
  expect(create).toHaveBeenCalledWith({ title: 'Zurückrufen', dueDate: null }, [todo])

  // 'bin' is an open to-do without recurrence, so the undo only sets its status back.
  await tellingOfTurn(taskOf('bin'), 'done', () => {})('Erledigt.')
  await toasts.at(-1)?.action?.onClick()
  expect(patch).toHaveBeenCalledWith('bin', { status: 'open' })
})
