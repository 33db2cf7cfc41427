import { flushPromises } from '@vue/test-utils'
import type { Todo, TodoStatus } from '@vandrel/shared/wire/notes'
import type { DelegatedTask } from '@vandrel/shared/wire/tasks'
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, ref, type Ref } from 'vue'
import { ApiError } from '@/api/errors'
import { setSessionOwner } from '@/api/session'
import { todosApi } from '@/api/tables/todosApi'
import { notingReplaced } from '@/design/states/useUnfinishedChanges'
import { useToast } from '@/stores/toasts'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { mountAt } from '@/testing/mountAt'
import { flushNoteQueue, keepNoteOp, waitingNoteOps } from '../sync/noteSync'
import { useDroppedNotice } from '../sync/useDroppedNotice'
import { changeTodo } from './changeTodo'
import { delegatedLine } from './delegatedTexts'
import { groupTodosByDue, toDateTimeLocal, todoDueChip, todoReminderFact, toIsoOrNull } from './todoLabels'
import { useMyTodos } from './useMyTodos'

afterEach(() => vi.restoreAllMocks())

/** The to-dos of somebody as their screen shows them, until the test ends. */
function todosOf(userId: string, tab: Ref<TodoStatus> = ref('open')) {
  // There is no component here to end the watchers of `useMyTodos`, so a scope of its own does it
  // when the test finishes, also when it fails.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  return scope.run(() =>
    useMyTodos(
      () => userId,
      () => tab.value,
    ),
  )!
}

// Today is fixed as Monday, 2025-03-10. Chip and group must agree on each day, and a to-do without
// one has no chip but still a group.
it.each([
  ['2025-03-09', 'Überfällig', 'Überfällig'],
  ['2025-03-10', 'Heute', 'Heute'],
  ['2025-03-11', 'Morgen', 'Demnächst'],
  ['2025-03-17', 'Mo., 17.03.', 'Demnächst'],
  [null, undefined, 'Ohne Datum'],
])('a to-do due %s reads %s, under %s', (dueDate, chip, group) => {
  expect(todoDueChip(dueDate, '2025-03-10')?.text).toBe(chip)
  expect(groupTodosByDue([{ dueDate } as Todo], '2025-03-10').map(({ label }) => label)).toEqual([group])
})

// The reminder rings on the 12th. Only a due day of the 12th lets the time stand alone; without a
// due day it is compared with today, the 10th.
it.each([
  ['2025-03-12', '07:30 Uhr'],
  ['2025-03-13', 'Mi., 12.03. 07:30 Uhr'],
  [null, 'Mi., 12.03. 07:30 Uhr'],
])('names the day of a reminder that rings on another day than the due one: %s', (dueDate, text) => {
  // Built from local parts, so that 07:30 is expected in whatever time zone the test runs.
  const remindAt = new Date(2025, 2, 12, 7, 30).toISOString()
  expect(todoReminderFact({ remindAt, dueDate } as Todo, '2025-03-10')).toBe(text)
})

it('shows moments in local time, also shortly after midnight', () => {
  // Half past midnight is the telling case: ahead of UTC, the ISO string still carries the day
  // before, and cutting the date out of it would show July 1st.
  const moment = new Date(2025, 6, 2, 0, 30).toISOString()
  expect(toDateTimeLocal(moment)).toBe('2025-07-02T00:30')
  expect(toIsoOrNull('2025-07-02T00:30')).toBe(moment)
  const task = { assignee: { name: 'Henrik' }, dueDate: '2025-06-30', overdue: true, followupAt: moment }
  expect(delegatedLine(task as DelegatedTask)).toBe(
    'bei Henrik · überfällig seit 30.06.2025 · nachgefragt 02.07.2025, 00:30 Uhr',
  )
})

it('ticks one turn of a recurring to-do, though the answer got lost', async () => {
  const monday = { id: 'a', status: 'open', recurrence: 'weekly', dueDate: '2025-06-30' } as Todo
  const next = { ...monday, dueDate: '2025-07-07' }
  // The first look finds the turn still open, the later ones find the next. So the patch that
  // seemed to fail had in fact arrived.
  vi.spyOn(todosApi, 'list')
    .mockResolvedValueOnce({ items: [monday] })
    .mockResolvedValue({ items: [next] })
  const patch = vi.spyOn(todosApi, 'patch').mockRejectedValue(noNetwork())
  await expect(todosApi.tick('a', 'done', monday)).rejects.toThrow()
  // The second try takes the moved due day as proof that its turn is done, and answers with the
  // next one. A second patch would tick off July 7th as well.
  expect(await todosApi.tick('a', 'done', monday)).toBe(next)
  expect(patch).toHaveBeenCalledOnce()
})

// A monthly turn of June 30th is followed by July 30th. July 3rd is no such step, so it is the
// same turn on another day and still has to be ticked; on July 30th, a tick would end the wrong
// turn.
it.each([
  ['was moved to', '2025-07-03', 1],
  ['a colleague has ended, as it was due', '2025-07-30', 0],
])('ticks off the turn that %s %s while there was no network', async (_case, dueDate, ticks) => {
  const turn = { id: 'a', status: 'open', recurrence: 'monthly', dueDate: '2025-06-30' } as Todo
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [{ ...turn, dueDate }] })
  const patch = vi.spyOn(todosApi, 'patch').mockResolvedValue(turn)
  await todosApi.tick('a', 'done', turn)
  expect(patch).toHaveBeenCalledTimes(ticks)
})

it('tells what a colleague had entered when a to-do is saved over it, but not the own try before', async () => {
  const opened = { id: 'a', status: 'open', title: 'Gerüst', dueDate: '2025-06-30' } as Todo
  // What each look at the server finds: first the colleague's title, then the title of the first
  // try, which had arrived although its answer was lost.
  vi.spyOn(todosApi, 'list')
    .mockResolvedValueOnce({ items: [{ ...opened, title: 'Gerüst Nord', dueDate: '2025-07-07' }] })
    .mockResolvedValueOnce({ items: [{ ...opened, title: 'Gerüst Süd', dueDate: '2025-07-07' }] })
  const patch = vi
    .spyOn(todosApi, 'patch')
    .mockRejectedValueOnce(noNetwork())
    .mockResolvedValueOnce({ ...opened, status: 'done' })
  // One instance serves both tries: it has to remember the colleague's title from the first and
  // recognise its own in the second.
  const noteReplaced = notingReplaced()
  // The to-do as opened lacks three of these fields. Null for a missing one is no change, so the
  // patch below carries the title alone.
  const unchanged = { dueDate: '2025-06-30', remindAt: null, recurrence: null, assigneeId: null }
  const save = (title: string) => changeTodo(opened, { ...unchanged, title }, noteReplaced)
  await expect(save('Gerüst Süd')).rejects.toThrow()
  await save('Gerüst Südseite')
  expect(patch).toHaveBeenLastCalledWith('a', { title: 'Gerüst Südseite' })
  // The colleague's new due day is not mentioned, as this save leaves that field alone.
  expect(useToast().toasts.map(({ text }) => text)).toEqual([
    'Inzwischen stand hier „Gerüst Nord“.',
    'Das To-do ist inzwischen abgehakt und steht unter „Erledigt“.',
  ])
})

it('shows each tab its own list: never a late answer of another, and its copy without network', async () => {
  const [open, done] = [
    { id: 'a', status: 'open' },
    { id: 'b', status: 'done' },
  ] as [Todo, Todo]
  const late = lateAnswer<{ items: Todo[] }>()
  // In order: the open tab, answered late; the done tab, answered at once; then no network for
  // whatever follows.
  vi.spyOn(todosApi, 'list')
    .mockReturnValueOnce(late.promise)
    .mockResolvedValueOnce({ items: [done] })
    .mockRejectedValue(noNetwork())
  const tab = ref<TodoStatus>('open')
  const mine = todosOf('miriam', tab)
  const show = async (status: TodoStatus) => {
    tab.value = status
    await flushPromises()
    // The list, whether it is a copy from before, and whether there is an error to show.
    return [mine.todos.value, mine.offline.value, !!mine.error.value]
  }

  await show('done')
  // The open tab's answer comes in while the done tab is shown, and must not replace its list.
  late.give({ items: [open] })
  expect(await show('done')).toEqual([[done], false, false])
  // The late answer was not kept as a copy either, so without network this tab has an error and
  // nothing to show. The done tab has its copy, and therefore no error.
  expect(await show('open')).toEqual([[], false, true])
  expect(await show('done')).toEqual([[done], true, false])
})

it('takes away what was handed on to a colleague, as far as the server does', async () => {
  const [given, other] = [
    { id: 'a', status: 'open', assigneeId: 'leyla' },
    { id: 'b', status: 'open' },
  ] as Todo[]
  // From the second request on, the server leaves out what was handed on.
  vi.spyOn(todosApi, 'list')
    .mockResolvedValueOnce({ items: [given!, other!] })
    .mockResolvedValue({ items: [other!] })
  const mine = todosOf('leyla')
  await vi.waitFor(() => expect(mine.todos.value).toEqual([given, other]))
  await mine.save(given!, async () => ({ ...given!, assigneeId: 'emma' }))
  // Waits, since the list need not be up to date at the moment in which `save` resolves.
  await vi.waitFor(() => expect(mine.todos.value).toEqual([other]))
})

it('puts a new to-do, and one whose day was changed, where its day belongs', async () => {
  const due = (id: string, dueDate: string | null) => ({ id, status: 'open', dueDate }) as Todo
  // Dated ones come first and those without a day last, in the server's order. The mocked list
  // never holds "hops", so its place has to come from the saved to-do itself.
  const items = [due('label', '2025-03-20'), due('call', null), due('sweep', null)]
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items })
  const mine = todosOf('miriam')
  await vi.waitFor(() => expect(mine.loading.value).toBe(false))
  const save = async (todo: Todo) => {
    await mine.save(todo, async () => todo)
    return mine.todos.value.map(({ id }) => id).join(' ')
  }
  expect(await save(due('hops', '2025-03-10'))).toBe('hops label call sweep')
  // Saved without a new day, "call" keeps its place before "sweep" instead of moving to the end.
  expect(await save(due('call', null))).toBe('hops label call sweep')
  // April 1st lies after "label" on March 20th, but still before those without a day.
  expect(await save(due('hops', '2025-04-01'))).toBe('label hops call sweep')
})

it('keeps away what was ticked here and has not arrived, but shows the next turn of a recurring one', async () => {
  const turn = { dueDate: '2025-06-30', recurrence: 'weekly' } as const
  // The keys are the ids of the to-dos. "once" is ticked without a turn, the other two for the
  // turn of June 30th.
  for (const [todoId, ticked] of Object.entries({ once: undefined, weekly: turn, moved: turn }))
    await keepNoteOp('henrik', { kind: 'todo', todoId, body: { status: 'done' }, turn: ticked })
  // The server is already at July 7th here, so the waiting tick belongs to a turn that is over and
  // must not hide this one.
  const next = { id: 'moved', status: 'open', ...turn, dueDate: '2025-07-07' } as Todo
  const items = [{ id: 'once', status: 'open' }, { id: 'weekly', status: 'open', ...turn }, next] as Todo[]
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items })
  const mine = todosOf('henrik')
  await vi.waitFor(() => expect(mine.loading.value).toBe(false))
  expect(mine.todos.value).toEqual([next])
})

it('offers the way back to a ticked turn, unless the next one is that of the colleague one stood in for', async () => {
  const todo = { id: 'a', title: 'Tonne', status: 'open', dueDate: '2027-01-04', assigneeId: 'jonas' } as Todo
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [todo] })
  const tick = vi.spyOn(todosApi, 'tick')
  const mine = todosOf('jonas')
  for (const assigneeId of ['jonas', 'leyla']) {
    // The answer to a tick is the next turn. Once it belongs to the user, once to the colleague,
    // and only the first may be undone from here.
    tick.mockResolvedValueOnce({ ...todo, dueDate: '2027-01-11', assigneeId })
    await mine.toggle(todo)
    expect(useToast().toasts.at(-1)?.action?.label).toBe(assigneeId === 'jonas' ? 'Rückgängig' : undefined)
  }
})

it('says that a to-do which was given away has ended for the colleague, and opens it again', async () => {
  const todo = { id: 'a', title: 'Holz', status: 'open', assigneeId: 'jonas', assigneeName: 'Jonas' } as Todo
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [todo] })
  // Without a next turn the tick ends the to-do, for the colleague to whom it is assigned too.
  vi.spyOn(todosApi, 'tick').mockResolvedValue({ ...todo, status: 'done' })
  const patch = vi.spyOn(todosApi, 'patch').mockResolvedValue(todo)
  const mine = todosOf('miriam')
  await vi.waitFor(() => expect(mine.todos.value).toEqual([todo]))
  await mine.toggle(todo)
  expect(mine.todos.value).toEqual([])
  const told = useToast().toasts.at(-1)!
  expect(told.text).toBe('Erledigt – auch bei Jonas.')
  // Presses the button of the toast, which has to reopen the to-do on the server and put it back
  // in the list.
  await told.action?.onClick()
  expect(patch).toHaveBeenCalledExactlyOnceWith('a', { status: 'open' })
  expect(mine.todos.value).toEqual([todo])
})

it('takes back the turn that was ticked without network: its tick never goes', async () => {
  const turn = { dueDate: '2027-01-04', remindAt: null }
  const todo = { id: 'a', title: 'Tonne', status: 'open', recurrence: 'weekly', ...turn } as Todo
  vi.spyOn(todosApi, 'list').mockResolvedValue({ items: [todo] })
  vi.spyOn(todosApi, 'tick').mockRejectedValue(noNetwork())
  const mine = todosOf('emma')
  await vi.waitFor(() => expect(mine.todos.value).toEqual([todo]))
  await mine.toggle(todo)
  expect(mine.todos.value).toEqual([])
  await useToast().toasts.at(-1)?.action?.onClick()
  expect(mine.todos.value).toEqual([todo])
  // Only the way back is left waiting, with the day and reminder of the turn it restores. A "done"
  // still in the queue would tick the to-do once the network is there again.
  expect(await waitingNoteOps('emma')).toEqual([
    { kind: 'todo', todoId: 'a', title: 'Tonne', body: { status: 'open', ...turn } },
  ])
})

it('names each to-do that a colleague has got before its tick went out', async () => {
  setSessionOwner({ userId: 'svenja', tenantId: 'kessler' })
  vi.spyOn(todosApi, 'patch').mockRejectedValue(new ApiError(404, 'not_found', 'Gibt es nicht mehr.'))
  // These ticks carry no turn, so a 404 is not taken as a sign that they were done, and the queue
  // gives them up. The title makes each message differ; equal ones would be told as one.
  for (const title of ['Seile messen', 'Kette schmieren'])
    await keepNoteOp('svenja', { kind: 'todo', todoId: title, title, body: { status: 'done' } })
  await flushNoteQueue()
  // Opened only after the flush: the notice also has to tell of what was dropped before, and does
  // so in a single toast.
  await mountAt('aufgaben', '', () => useDroppedNotice(() => 'svenja'))
  await vi.waitFor(() =>
    expect(useToast().toasts.at(-1)?.text).toBe(
      'Eine Änderung konnte nicht gespeichert werden: „Seile messen“ – Gibt es nicht mehr. „Kette schmieren“ – Gibt es nicht mehr.',
    ),
  )
})
