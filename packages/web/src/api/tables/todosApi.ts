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
import { post } from '../post'
import { isMadeFrom, sendOnce } from '../sendOnce'
import { usablePage, usableRecord } from '../usableAnswer'

export type TodosQuery = { scope?: 'mine' | 'all'; status?: TodoStatus; draftId?: string }

const UNDATED = { dueDate: null, remindAt: null, recurrence: null, noteId: null }

const list = (query: TodosQuery = {}, signal?: AbortSignal) =>
  apiRequest<{ items: Todo[] }>('GET', '/api/todos', { query, signal }).then(usablePage)

/** To-dos, whether they stand on a page of the notes or on their own. */
export const todosApi = {
  list,
  create: sendOnce(
    (body: NewTodo) => post<Todo>('/api/todos', body, 'same').then(usableRecord),
    async ({ assigneeId, ...body }) => {
      const wanted = { ...UNDATED, ...body, ...(assigneeId && { assigneeId }) }
      return (await list({ scope: 'mine', status: 'open' })).items.find(isMadeFrom(wanted))
    },
  ),
  patch: (id: string, body: TodoPatch) =>
    apiRequest<Todo>('PATCH', path`/api/todos/${id}`, { body }).then(usableRecord),
  batch: (body: TodoBatch) => post<TodoBatchResult>('/api/todos/batch', body, 'same').then(usableRecord),
}
