import { formatIsoDate } from '@vandrel/shared'
import type { NewTodo, Todo } from '@vandrel/shared/wire/notes'
import type { Task } from '@vandrel/shared/wire/tasks'
import { isKnownFailure } from '@/api/errors'
import { todosApi } from '@/api/tables/todosApi'
import { undoBy } from '@/design/feedback/undoBy'
import { ignoring } from '@/platform/failures'
import { useToast, type ToastOptions } from '@/stores/toasts'

/**
 * The words for a to-do that was ticked off. A turn of a recurring one stands nowhere under "Erledigt", where a slip could
 * be put right: they offer to bring it back. A stand-in has no say in the next one.
 */
export function tickedOff(before: Todo, now: Todo, take: (back: Todo) => unknown): [string, ToastOptions?] {
  if (now.status === 'done' || !now.dueDate) return ['Erledigt.']
  const { id, dueDate, remindAt, assigneeId } = before
  const text = `Erledigt – „${now.title}“ kommt am ${formatIsoDate(now.dueDate).slice(0, 6)} wieder.`
  if (now.assigneeId !== assigneeId) return [text]
  return [text, undoBy(() => todosApi.patch(id, { dueDate, remindAt }).then(take))]
}

/**
 * The same for what stands among the tasks: a due to-do under its own id, or a task. Nothing opens that again, so whoever
 * ended it by a slip can keep it as a to-do. To be called before the action, as only the next turn is known after it;
 * gives what tells of the action.
 */
export function tellingOfTurn({ id, title, dueDate, document }: Task, actionId: string, take: () => unknown) {
  const { success } = useToast()
  if (actionId !== 'done' || document) return success
  const open = () =>
    todosApi.list({ scope: 'mine', status: 'open' }).then(({ items }) => items, ignoring(isKnownFailure))
  const asked = open()
  return async (text: string) => {
    const todos = await asked
    const before = todos?.find((todo) => todo.id === id)
    if (!before) return success(text, todos && keepingAsTodo({ title, dueDate }, todos))
    if (!before.recurrence)
      return success(
        text,
        undoBy(() => todosApi.patch(id, { status: 'open' }).then(take)),
      )
    const now = (await open())?.find((todo) => todo.id === id)
    // After a lost answer, the first look may have met the next turn already.
    if (now && before.dueDate !== now.dueDate) success(...tickedOff(before, now, take))
    else success(text)
  }
}

function keepingAsTodo(todo: NewTodo, todos: readonly Todo[]): ToastOptions {
  const keep = () =>
    todosApi.create(todo, todos).then(() => useToast().success('Steht jetzt in „Meine Aufgaben“.'))
  return { action: { ...undoBy(keep).action, label: 'Als To-do behalten' } }
}
