import type { EditorEvents } from '@tiptap/core'
import { onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { debounce } from '@/platform/debounce'
import type { MaybeEditor } from './runCommand'

const TYPING_PAUSE_MS = 150

/** Follows whichever editor is given, for as long as the scope lives. */
export function onTransaction(
  editor: MaybeRefOrGetter<MaybeEditor>,
  listener: (event: EditorEvents['transaction']) => void,
) {
  watch(
    () => toValue(editor),
    (current, _former, onCleanup) => {
      current?.on('transaction', listener)
      onCleanup(() => current?.off('transaction', listener))
    },
    { immediate: true },
  )
}

/** For work on the whole text, which must not run with every key. */
export function afterTyping(editor: MaybeRefOrGetter<MaybeEditor>, work: () => void) {
  const workSoon = debounce(work, TYPING_PAUSE_MS)
  onTransaction(editor, ({ transaction }) => {
    if (transaction.docChanged) workSoon()
  })
  onScopeDispose(workSoon.cancel)
}
