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
import { usablePage, usableRecord } from '../usableAnswer'

export type TodosQuery = { scope?: 'mine' | 'all'; status?: TodoStatus; draftId?: string }

/** To-dos, whether they stand on a page of the notes or on their own. */
export const todosApi = {
  list: (query: TodosQuery = {}, signal?: AbortSignal) =>
    apiRequest<{ items: Todo[] }>('GET', '/api/todos', { query, signal }).then(usablePage),
  create: (body: NewTodo) => apiRequest<Todo>('POST', '/api/todos', { body }).then(usableRecord),
  patch: (id: string, body: TodoPatch) =>
    apiRequest<Todo>('PATCH', path`/api/todos/${id}`, { body }).then(usableRecord),
  batch: (body: TodoBatch) =>
    apiRequest<TodoBatchResult>('POST', '/api/todos/batch', { body }).then(usableRecord),
}
