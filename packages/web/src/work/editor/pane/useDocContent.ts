import { isHistoryTransaction } from '@tiptap/pm/history'
import type { Node } from '@tiptap/pm/model'
import type { EditorProps } from '@tiptap/pm/view'
import { Editor, findChildren } from '@tiptap/vue-3'
import { emptyDoc, POSITIONS_NODE, sanitizeVatRate, type RichTextNode } from '@vandrel/shared'
import type { EditorComment, EditorDocMeta } from '@vandrel/shared/wire/editor'
import { onScopeDispose, reactive, ref } from 'vue'
import { deepCopy } from '@/platform/deepCopy'
import { useToast } from '@/stores/toasts'
import { sanitizeComments } from '../comments/commentMarks'
import {
  positionsForSave,
  positionsFromData,
  type PositionRow,
  type PositionsStore,
} from '../model/positions'
import { sanitizeEditorDoc } from '../model/sanitize'
import { blockLock } from '../schema/blockLock'
import { editorExtensions } from '../schema/extensions'
import { PositionRowStep } from '../schema/positionRowStep'
import { focusEditor } from '../tools/runCommand'
import { contentOf, forgetUndoSteps, showContent } from './editorContent'
import type { DocSnapshot } from './paneTypes'

const TEXT_ATTRIBUTES = {
  class: 'ed-prose',
  role: 'textbox',
  tabindex: '0', // also when it can't be changed: keys and tools need the focus
  'aria-multiline': 'true',
  'aria-label': 'Inhalt des Dokuments',
  spellcheck: 'true',
  lang: 'de',
}

const positionsBlockIn = (doc: Node) => findChildren(doc, ({ type }) => type.name === POSITIONS_NODE).at(0)

/** All that is edited on the page: the text, and beside it the fields, the positions and the comments. */
export function useDocContent(onEdit: () => void, handlers: EditorProps = {}) {
  const toast = useToast()
  const meta = reactive<EditorDocMeta>({})
  const comments = reactive<EditorComment[]>([])
  const positions = reactive<PositionsStore>({
    rows: [],
    vatRate: 19,
    editable: false,
    extras: meta,
    changed: onEdit,
    removeRow,
    undo: () => void editor.commands.undo(),
    remove: removePositions,
  })
  /** False before a document is in, and when it couldn't be read: the empty page must never be saved over it. */
  const isReadable = ref(false)

  const editor = new Editor({
    extensions: [...editorExtensions({ positions }), blockLock],
    content: emptyDoc(),
    editable: false,
    editorProps: { ...handlers, attributes: TEXT_ATTRIBUTES },
    onUpdate: onEdit,
  })

  function snapshot(content: RichTextNode = contentOf(editor)): DocSnapshot | null {
    if (!isReadable.value) return null
    const fields: EditorDocMeta = { ...meta }
    const hasRows = positions.rows.length > 0
    if (hasRows || 'positions' in meta) fields.positions = positionsForSave(positions.rows)
    if (hasRows || 'vatRate' in meta) fields.vatRate = positions.vatRate
    if (comments.length > 0 || 'comments' in meta) fields.comments = comments
    return { content, meta: deepCopy(fields) }
  }

  let removedRows: PositionRow[] = []
  /** Where their block stood. */
  let removedFrom = 0

  function apply(shown: { content: unknown; meta: EditorDocMeta }): boolean {
    const fields = deepCopy(shown.meta)
    withdrawUndoOffer()
    for (const key of Object.keys(meta)) delete meta[key]
    Object.assign(meta, fields)
    // The rows come first: the former ones would bring their block back.
    const shownRows = positions.rows
    positions.rows = positionsFromData(fields.positions)
    // The field that is being filled in keeps the focus.
    for (const [at, row] of positions.rows.entries())
      if (shownRows[at]?.description === row.description) row.key = shownRows[at].key
    removedRows = []
    positions.vatRate = sanitizeVatRate(fields.vatRate)
    comments.splice(0, comments.length, ...sanitizeComments(fields.comments))

    isReadable.value = showContent(editor, sanitizeEditorDoc(shown.content, fields))
    if (!isReadable.value) {
      showContent(editor, emptyDoc())
      toast.error('Ein Teil dieses Dokuments ließ sich nicht lesen.')
    }
    forgetUndoSteps(editor)
    return isReadable.value
  }

  let undoOffer: number | undefined

  /** The offer holds only for the version of the document in which the rows were removed. */
  function withdrawUndoOffer() {
    if (undoOffer !== undefined) toast.dismiss(undoOffer)
  }
  onScopeDispose(withdrawUndoOffer)

  function removePositions() {
    if (!positions.editable) return
    const removed = (removedRows = positions.rows)
    positions.rows = [] // while there are rows, the block comes back after every deletion
    meta.positions = []
    const block = positionsBlockIn(editor.state.doc)
    removedFrom = block?.pos ?? editor.state.doc.content.size
    if (block) editor.commands.deleteRange({ from: block.pos, to: block.pos + 1 })
    // The pressed button is gone, and Ctrl+Z works in the text. On a phone that would call up the keyboard.
    if (matchMedia('(hover: hover)').matches) focusEditor(editor)
    onEdit()

    function putBack() {
      if (!positions.editable) return
      positions.rows = removed
      if (!positionsBlockIn(editor.state.doc)) {
        editor.commands.insertContentAt(removedFrom, { type: POSITIONS_NODE })
      }
      onEdit()
    }
    withdrawUndoOffer()
    undoOffer = toast.info('Positionen entfernt.', { action: { label: 'Rückgängig', onClick: putBack } })
  }

  function removeRow(index: number) {
    const row = positions.rows[index]
    if (row && positions.editable)
      editor.view.dispatch(editor.state.tr.step(new PositionRowStep(row, index, false)))
  }

  editor.on('transaction', ({ transaction }) => {
    removedFrom = transaction.mapping.map(removedFrom)
    const changes = transaction.steps.filter((step) => step instanceof PositionRowStep)
    for (const { row, index, isThere } of changes) {
      const others = positions.rows.filter(({ key }) => key !== row.key)
      positions.rows = isThere ? others.toSpliced(index, 0, row) : others
    }
    if (changes.length > 0) onEdit()
  })

  // The text's own undo brings back only the block, which would stand there empty.
  editor.on('transaction', ({ transaction }) => {
    if (positions.rows.length > 0 || !isHistoryTransaction(transaction)) return
    if (positionsBlockIn(transaction.before) || !positionsBlockIn(transaction.doc)) return
    positions.rows = removedRows
    withdrawUndoOffer()
  })

  return { editor, meta, comments, positions, isReadable, snapshot, apply }
}
