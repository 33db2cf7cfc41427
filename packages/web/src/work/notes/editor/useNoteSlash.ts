/*
 * Keeps the state of the "/" menu in step with the caret. Changes of text or selection run look,
 * which sets `typed`; the matching items and the menu's place derive from it. Keys move the choice
 * or pick an item, which removes the typed text before insert is called.
 */
import type { Editor } from '@tiptap/core'
import { computed, reactive, ref, shallowRef } from 'vue'
import {
  filterNoteSlashItems,
  noteSlashQuery,
  queryAtCaret,
  rectAt,
  type NoteSlashItem,
  type TypedQuery,
} from './typedQueries'

/** The menu of building blocks that a typed "/" opens. */
export function useNoteSlash(editor: Editor, insert: (id: NoteSlashItem['id']) => void) {
  const typed = shallowRef<TypedQuery | null>(null)
  const active = ref(0)
  const items = computed(() => (typed.value ? filterNoteSlashItems(typed.value.query) : []))
  let dismissedAt: number | null = null

  function look() {
    const found = editor.isFocused ? queryAtCaret(editor, noteSlashQuery) : null
    if (!found) dismissedAt = null
    if (found?.query !== typed.value?.query) active.value = 0
    // After Escape on "/ta" at position 8, typing "b" finds a query at 8 again, and the menu stays
    // closed. It can open there again once look has found no query in between.
    typed.value = found?.from === dismissedAt ? null : found
  }
  editor.on('update', look).on('selectionUpdate', look)
  editor.on('blur', () => (typed.value = null))

  function pick({ id }: NoteSlashItem) {
    if (!typed.value) return
    editor.chain().focus().deleteRange(typed.value).run()
    typed.value = null
    insert(id)
  }

  /** True when the key was the menu's. */
  function onKey({ key, isComposing }: KeyboardEvent): boolean {
    const count = items.value.length
    const chosen = items.value[active.value] ?? items.value[0]
    // Without a matching item, or while an input method is composing, the key is left to the
    // editor.
    if (!typed.value || !chosen || isComposing) return false
    // Both arrows wrap around. Adding count keeps the remainder from going negative: with 7 items,
    // up from 0 gives (0 + 7 - 1) % 7 = 6.
    if (key === 'ArrowDown') active.value = (active.value + 1) % count
    else if (key === 'ArrowUp') active.value = (active.value + count - 1) % count
    else if (key === 'Enter' || key === 'Tab') pick(chosen)
    else if (key === 'Escape') [dismissedAt, typed.value] = [typed.value.from, null]
    else return false
    return true
  }

  return reactive({ items, active, anchor: () => rectAt(editor, typed.value), pick, onKey })
}
