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
import { positionsForSave, positionsFromData, type PositionsStore } from '../model/positions'
import { sanitizeEditorDoc } from '../model/sanitize'
import { blockLock } from '../schema/blockLock'
import { editorExtensions } from '../schema/extensions'
import { FieldsStep, type PageFields } from '../schema/fieldsStep'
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
    changed: () => noteFields(),
    remove: removePositions,
  })
  /** False before a document is in, and when it couldn't be read: the empty page must never be saved over it. */
  const isReadable = ref(false)

  const editor = new Editor({
    extensions: [...editorExtensions({ positions }), blockLock],
    content: emptyDoc(),
    editable: false,
    editorProps: {
      ...handlers,
      attributes: TEXT_ATTRIBUTES,
      // Whoever undoes a price looks at the price, and the caret may stand a page further on.
      handleScrollToSelection: (view) => !view.hasFocus(),
    },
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

  const fieldsNow = () => {
    const { rows, vatRate } = positions
    return JSON.stringify({ meta, rows, vatRate } satisfies PageFields)
  }
  let notedFields = fieldsNow()

  /** To be called after each change beside the text, so that it is saved and can be undone. */
  function noteFields(tr = editor.state.tr) {
    const before = notedFields
    notedFields = fieldsNow()
    if (notedFields !== before) tr.step(new FieldsStep(before, notedFields))
    if (tr.docChanged) editor.view.dispatch(tr)
    onEdit()
  }

  function showFields(fields: PageFields) {
    for (const key of Object.keys(meta)) delete meta[key]
    Object.assign(meta, fields.meta)
    positions.rows = fields.rows
    positions.vatRate = fields.vatRate
    notedFields = fieldsNow()
  }

  function apply(shown: { content: unknown; meta: EditorDocMeta }): boolean {
    const fields = deepCopy(shown.meta)
    withdrawUndoOffer()
    const rows = positionsFromData(fields.positions)
    // The field that is being filled in keeps the focus.
    for (const [at, row] of rows.entries())
      if (positions.rows[at]?.description === row.description) row.key = positions.rows[at].key
    // They come before the text: the former rows would bring their block back.
    showFields({ meta: fields, rows, vatRate: sanitizeVatRate(fields.vatRate) })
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

  /** Where the removed positions stood. */
  let removedFrom = 0

  function removePositions() {
    if (!positions.editable) return
    const removed = positions.rows
    const { tr } = editor.state
    const block = positionsBlockIn(tr.doc)
    removedFrom = block?.pos ?? tr.doc.content.size
    if (block) tr.delete(block.pos, block.pos + 1)
    positions.rows = [] // while there are rows, the block comes back after every deletion
    meta.positions = []
    noteFields(tr)
    // The pressed button is gone, and Ctrl+Z works in the text. On a phone that would call up the keyboard.
    if (matchMedia('(hover: hover)').matches) focusEditor(editor)

    function putBack() {
      if (!positions.editable) return
      const { tr } = editor.state
      if (!positionsBlockIn(tr.doc)) tr.insert(removedFrom, editor.schema.nodes[POSITIONS_NODE]!.create())
      positions.rows = removed
      noteFields(tr)
    }
    withdrawUndoOffer()
    undoOffer = toast.info('Positionen entfernt.', { action: { label: 'Rückgängig', onClick: putBack } })
  }

  editor.on('transaction', ({ transaction }) => {
    removedFrom = transaction.mapping.map(removedFrom)
    const change = transaction.steps.findLast((step) => step instanceof FieldsStep)
    if (!change || !isHistoryTransaction(transaction)) return
    withdrawUndoOffer()
    showFields(change.fields)
    onEdit()
  })

  return { editor, meta, comments, positions, isReadable, snapshot, apply, noteFields: () => noteFields() }
}
