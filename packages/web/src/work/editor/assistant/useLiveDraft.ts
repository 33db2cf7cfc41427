import type { Editor } from '@tiptap/core'
import { closeHistory } from '@tiptap/pm/history'
import type { RichTextNode } from '@vandrel/shared'
import { computed, shallowRef, watch, type Ref } from 'vue'
import { useToast } from '@/stores/toasts'
import { nonEmptyBlocks } from '../model/docText'
import { markdownToDoc } from '../model/sanitize'
import { caretNear, contentOf, showContent } from '../pane/editorContent'

const SHOW_EVERY_MS = 90

/**
 * Shows the assistant's draft in the document while it streams. Only the finished text is an edit, so that one undo
 * takes it back. It also keeps the editor's own flag in step with `editable`, since it locks the text meanwhile.
 */
export function useLiveDraft(editor: Editor, editable: Readonly<Ref<boolean>>, recount: () => void) {
  /** The document as it was when drafting began. */
  const before = shallowRef<RichTextNode | null>(null)
  const live = computed(() => before.value !== null)
  let latestText = ''
  let timer: ReturnType<typeof setTimeout> | undefined

  watch(
    () => editable.value && !live.value,
    (isEditable) => editor.setEditable(isEditable, false),
    { immediate: true, flush: 'sync' },
  )

  function liveStart() {
    if (editor.isDestroyed || live.value) return
    latestText = ''
    before.value = contentOf(editor)
  }

  function liveText(text: string) {
    latestText = text
    if (live.value) timer ??= setTimeout(showLatest, SHOW_EVERY_MS)
  }

  function showLatest() {
    timer = undefined
    if (editor.isDestroyed) return
    showContent(editor, markdownToDoc(latestText, nonEmptyBlocks(before.value)))
    recount()
  }

  /** Without a text, the document is as it was. */
  function liveDone(text: string | null) {
    clearTimeout(timer)
    timer = undefined
    const original = before.value
    before.value = null
    if (!original || editor.isDestroyed) return

    showContent(editor, original)
    if (text) {
      editor
        .chain()
        .command(({ tr }) => Boolean(closeHistory(tr)))
        .setContent(markdownToDoc(text, nonEmptyBlocks(original)))
        .command(caretNear(0))
        .run()
      useToast().success('Entwurf fertig – jetzt prüfen und anpassen.')
    }
    recount()
  }

  return {
    live,
    before,
    liveStart,
    liveText,
    liveDone,
    settleLive: () => liveDone(latestText.trim() || null),
  }
}
