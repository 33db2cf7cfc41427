/*
 * Sends only the fields that differ from the to-do as it was opened, after a fresh look at the
 * server's list to learn what the save is about to replace.
 */
import type { Todo, TodoInput } from '@vandrel/shared/wire/notes'
import { todosApi } from '@/api/tables/todosApi'
import type { notingReplaced } from '@/design/states/useUnfinishedChanges'
import { changedFields, sendChanges } from '@/platform/changedFields'
import { useToast } from '@/stores/toasts'

const DONE_MEANWHILE = 'Das To-do ist inzwischen abgehakt und steht unter „Erledigt“.'

export type NoteReplaced = ReturnType<typeof notingReplaced>

/** Saves what was changed in a to-do's sheet, and tells what it replaces. */
export async function changeTodo(opened: Todo, input: TodoInput, noteReplaced: NoteReplaced) {
  const changes = changedFields(opened, input)
  const { items } = await todosApi.list({ scope: 'all', status: opened.status })
  // A to-do that is missing from this list, say because it has left that status, counts as it was
  // opened.
  const now = items.find(({ id }) => id === opened.id) ?? opened
  const tellReplaced = noteReplaced(opened, changes, now)
  const saved = await sendChanges(opened, changes, (changed) => todosApi.patch(opened.id, changed))
  // A save that fails throws before this, so nothing is told as replaced for it.
  tellReplaced()
  if (saved.status === 'done' && opened.status !== 'done') useToast().info(DONE_MEANWHILE)
  return saved
}
