import { formatIsoDate } from '@vandrel/shared'
import type { Todo } from '@vandrel/shared/wire/notes'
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
 * The same for a due to-do that stands among the tasks, under its own id. To be called before the action, as only the next
 * turn is known after it; gives what tells of the action.
 */
export function tellingOfTurn({ id, document }: Task, actionId: string, take: () => unknown) {
  const { success } = useToast()
  if (actionId !== 'done' || document) return success
  const open = () =>
    todosApi
      .list({ scope: 'mine', status: 'open' })
      .then(({ items }) => items.find((todo) => todo.id === id), ignoring(isKnownFailure))
  const asked = open()
  return async (text: string) => {
    const before = await asked
    const now = before?.recurrence ? await open() : undefined
    // After a lost answer, the first look may have met the next turn already.
    if (before && now && before.dueDate !== now.dueDate) success(...tickedOff(before, now, take))
    else success(text)
  }
}
