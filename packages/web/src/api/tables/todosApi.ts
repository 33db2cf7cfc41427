import { daysBetween } from '@vandrel/shared'
import type {
  NewTodo,
  Todo,
  TodoBatch,
  TodoBatchResult,
  TodoPatch,
  TodoStatus,
} from '@vandrel/shared/wire/notes'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { keptCall } from '../unsureCalls'
import { usablePage, usableRecord } from '../usableAnswer'

export type TodosQuery = { scope?: 'mine' | 'all'; status?: TodoStatus; draftId?: string }

/** What tells the turns of a recurring to-do apart. */
export type TodoTurn = Pick<Todo, 'dueDate' | 'recurrence'>

/** In days, from one turn to the next. */
const SHORTEST_TURN = { daily: 1, weekdays: 1, weekly: 7, monthly: 28 }

/** Whether a turn is over, as after a colleague's tick. By less than a turn, only its day was moved. */
const isOver = ({ dueDate, recurrence }: TodoTurn, dueNow: string | null) =>
  !dueDate || (!!dueNow && !!recurrence && daysBetween(dueDate, dueNow) >= SHORTEST_TURN[recurrence])

const UNDATED = { dueDate: null, remindAt: null, recurrence: null, noteId: null }

/** The note on this device that a turn is being ticked off. What is left of it got no answer: the tick may have arrived. */
export const keptTick = (id: string, { dueDate }: TodoTurn) => keptCall(`tick ${id} ${dueDate}`)

const list = (query: TodosQuery = {}, signal?: AbortSignal) =>
  apiRequest<{ items: Todo[] }>('GET', '/api/todos', { query, signal }).then(usablePage)

/** To-dos, whether they stand on a page of the notes or on their own. */
export const todosApi = {
  list,
  /** `known` are the user's open to-dos so far: one that looks the same is another. */
  create(body: NewTodo, known: readonly Todo[]) {
    const wanted = { ...UNDATED, ...body, assigneeId: undefined } // their stand-in may have got it
    return post<Todo>(
      '/api/todos',
      body,
      inList(() => list({ scope: 'mine', status: 'open' }), wanted, known),
    ).then(usableRecord)
  },
  patch: (id: string, body: TodoPatch, timeoutMs?: number) =>
    apiRequest<Todo>('PATCH', path`/api/todos/${id}`, { body, timeoutMs }).then(usableRecord),
  /** Ticks or reopens one. A recurring one may have moved on when an answer got lost: another tick would skip a turn. */
  async tick(id: string, status: TodoStatus, turn?: TodoTurn, timeoutMs?: number) {
    const patch = () => todosApi.patch(id, { status }, timeoutMs)
    if (!turn?.recurrence || status !== 'done') return patch()
    const { items } = await todosApi.list({ scope: 'all', status: 'open' })
    const now = items.find((todo) => todo.id === id)
    const kept = keptTick(id, turn)
    const hasMovedOn = now && now.dueDate !== turn.dueDate && (kept.isKept || isOver(turn, now.dueDate))
    kept.keep()
    const ticked = hasMovedOn ? now : await patch()
    kept.forget()
    return ticked
  },
  batch: (body: TodoBatch) => post<TodoBatchResult>('/api/todos/batch', body, 'same').then(usableRecord),
}
