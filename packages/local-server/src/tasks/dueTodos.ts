import { todayIso } from '@vandrel/shared'
import type { Session } from '../core/session'
import { invalid } from '../http/refusal'
import { changeTodo, describeTodo, doerOf, todos, type StoredTodo } from '../notes/todos'
import { leaveTasks } from './leaveRequests'
import { openTasks, type StoredTask } from './tasks'

/* The today screen knows only tasks. From its due day on, a to-do stands among them under its own id. */

const dueTodos = (session: Session) =>
  todos(session)
    .where('status', 'open')
    .filter((todo) => doerOf(todo) === session.account.id && !!todo.dueDate && todo.dueDate <= todayIso())

function asTask(session: Session, todo: StoredTodo): StoredTask {
  const { id, title, dueDate, noteTitle } = describeTodo(session, todo)
  return {
    ...{ id, title, dueDate, kind: 'custom', status: 'open', isTodo: true },
    detail: noteTitle ? `To-do aus „${noteTitle}“` : 'To-do',
    assigneeId: session.account.id,
    insteadOf: todo.insteadOf,
    documentId: null,
    snoozedUntil: null,
    // It comes to be a task on that day.
    createdAt: new Date(`${dueDate}T00:00`).toISOString(),
  }
}

const todoTasks = (session: Session) => dueTodos(session).map((todo) => asTask(session, todo))

/** What needs the person now and is no task of its own. */
export const standInTasks = (session: Session) => [...leaveTasks(session), ...todoTasks(session)]

/** Papers to look at come last, the others by their day. */
const urgency = ({ kind, dueDate }: StoredTask) => (kind === 'review' ? '~~' : (dueDate ?? '~'))

/** All that needs the person now. Lists are cut, and a year's pile of papers must not hide what is due today. */
export const openWork = (session: Session) =>
  [...openTasks(session), ...standInTasks(session)].sort((one, other) =>
    urgency(one) < urgency(other) ? -1 : Number(urgency(one) > urgency(other)),
  )

/** Nothing when the id is not that of a to-do with a day. */
export function actOnTodo(session: Session, id: string, actionId: string): StoredTask | undefined {
  const todo = todos(session).get(id)
  if (!todo?.dueDate || doerOf(todo) !== session.account.id) return undefined
  if (actionId !== 'done') throw invalid('actionId', 'Das geht bei dieser Aufgabe nicht.')
  // Sent again when the answer got lost, a recurring one already stands at its next turn.
  const isDone = todo.status === 'done' || (todo.recurrence !== null && todo.dueDate > todayIso())
  if (!isDone) changeTodo(session, todo, { status: 'done' })
  return { ...asTask(session, todo), status: 'done' }
}
