import type { Editor } from '@tiptap/core'
import type { EditorComment } from '@vandrel/shared/wire/editor'
import { onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { useLeaveQuestion } from '@/design/widgets/useLeaveQuestion'
import { useUnfinished } from '@/offline/useUnfinished'
import { mergedText } from '@/platform/mergedText'
import { confirm } from '@/stores/confirm'
import { afterTyping } from '../tools/editorEvents'
import { warnIfHeld } from '../tools/heldPlaces'
import { runFocused } from '../tools/runCommand'
import { commentRanges, newCommentId, quoteOf, rangesByComment, removeCommentMark } from './commentMarks'

export interface CommentsHost {
  editor: Editor
  /** The pane's own list: it is changed in place. */
  comments: EditorComment[]
  author: { name: string; id: string | null }
  readonly?: boolean
}

const MAX_COMMENT_LENGTH = 2000
const REMOVAL = {
  title: 'Kommentar löschen?',
  text: 'Er lässt sich danach nicht zurückholen.',
  confirmLabel: 'Ja, löschen',
  danger: true,
}

/** Keeps the list of comments and their marks in the text in step. */
export function useComments(host: CommentsHost, changed: () => void) {
  const editingId = ref<string | null>(null)
  const draft = ref('')
  /** The comment as it was when its box opened: a colleague may add to it meanwhile. */
  let opened = ''
  const edited = () => host.comments.find(({ id }) => id === editingId.value)
  // Another version of the document may come without it. Its box stays, and with it what is being written.
  watch(edited, (there, before) => {
    if (there || !before || before.id !== editingId.value || host.readonly) return
    if (draft.value.trim() !== opened) host.comments.push({ ...before, text: '' })
  })

  const ranges = shallowRef(rangesByComment(host.editor.state.doc))
  const readRanges = () => (ranges.value = rangesByComment(host.editor.state.doc))
  afterTyping(() => host.editor, readRanges)
  const quote = ({ id }: EditorComment) => quoteOf(ranges.value.get(id) ?? [])

  function add() {
    const { editor, author } = host
    if (host.readonly || editor.state.selection.empty || warnIfHeld(editor, [editor.state.selection])) return
    save() // what is being written in another box is not lost
    const id = newCommentId()
    // Not a step of undo, which would take the mark and leave the comment.
    editor.chain().setMark('comment', { id }).setMeta('addToHistory', false).run()
    const at = new Date().toISOString()
    host.comments.push({ id, text: '', author: author.name, authorId: author.id, at, resolved: false })
    readRanges()
    editingId.value = id
    draft.value = opened = ''
    changed()
  }

  function edit(comment: EditorComment) {
    if (host.readonly) return
    save()
    editingId.value = comment.id
    draft.value = opened = comment.text
  }

  function save() {
    const comment = edited()
    const text = draft.value.trim().slice(0, MAX_COMMENT_LENGTH)
    if (!comment || !text) return cancel()
    const merged = mergedText(text, comment.text, opened, [])
    if (merged !== comment.text) comment.resolved = false // a colleague may have ticked it off meanwhile
    comment.text = merged
    editingId.value = null
    changed()
  }

  /** A comment that was never written goes with its mark. */
  function cancel() {
    const comment = edited()
    editingId.value = null
    if (comment && !comment.text) drop(comment)
  }

  /** Its mark would stay in the text for good. */
  const isHeld = ({ id }: EditorComment) => warnIfHeld(host.editor, commentRanges(host.editor, id))

  function resolve(comment: EditorComment) {
    if (isHeld(comment)) return
    removeCommentMark(host.editor, comment.id)
    comment.resolved = true
    changed()
  }

  /** No "Rückgängig" of the text brings it back. */
  async function remove(comment: EditorComment) {
    if (isHeld(comment) || !(await confirm(REMOVAL))) return
    const now = host.comments.find(({ id }) => id === comment.id) // loaded anew meanwhile, perhaps
    if (now) drop(now)
  }

  function drop(comment: EditorComment) {
    if (!host.editor.isDestroyed) removeCommentMark(host.editor, comment.id)
    host.comments.splice(host.comments.indexOf(comment), 1)
    changed()
  }

  function jumpTo({ id }: EditorComment) {
    const [first] = commentRanges(host.editor, id)
    if (first) runFocused(host.editor, (chain) => chain.setTextSelection(first).scrollIntoView())
  }

  // Leaving the panel saves it; closing the tab is too quick for that.
  onBeforeUnmount(save)
  const isWriting = () => !!edited() && draft.value.trim() !== opened
  useLeaveQuestion(isWriting, () => false)
  useUnfinished({
    place: () => editingId.value && `comment ${editingId.value}`,
    entered: () => (isWriting() ? [draft.value, opened] : null),
    restore(left: string | string[]) {
      const [text = '', before = opened] = [left].flat() // formerly the text alone was kept
      draft.value = text
      opened = before
    },
  })

  return { editingId, draft, quote, add, edit, save, cancel, resolve, remove, jumpTo }
}
