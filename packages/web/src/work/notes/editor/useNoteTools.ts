/*
 * Maps each tool's name to a change at the caret, shared by the callers of `useTool` and
 * `insertBlock`. Formatting runs at once on a focused command chain, whereas a picture or a file
 * waits for its picker and for conversion first. A picture goes into the text as a data URL; a
 * file is sent to the server and handed to `onFileAdded`. Editor and page may have changed during
 * such a wait, so both are looked at again after it.
 */
import type { Editor } from '@tiptap/core'
import type { NoteFile } from '@vandrel/shared/wire/notes'
import { notesApi } from '@/api/tables/notesApi'
import { useFilePicker } from '@/design/search/useFilePicker'
import { useAction } from '@/design/states/useAction'
import { NOTHING_UNDERSTOOD, useVoiceInput } from '@/pendro/voice/useVoiceInput'
import { fileToBase64 as blobToBase64 } from '@/platform/fileToBase64'
import { toastError, useToast } from '@/stores/toasts'
import { ImageError, imageToDataUrl } from '@/work/editor/schema/imageToDataUrl'
import { makeRoom } from '@/work/editor/schema/wholeBlocks'
import { EDITOR_COMMANDS } from '@/work/editor/tools/commands'
import type { NoteTool } from './typedQueries'

/** What the toolbar and the slash menu do. */
export function useNoteTools(editor: Editor, noteId: () => string, onFileAdded: (file: NoteFile) => void) {
  const toast = useToast()
  const pictures = useFilePicker({ accept: 'image/*', capture: 'environment' })
  const anyFile = useFilePicker({ accept: '' })
  const atCaret = () => editor.chain().focus()
  // `makeRoom` runs in the same chain as the insertion that follows, so both land in one
  // transaction.
  const putting = () => atCaret().command(makeRoom)

  async function addPicture() {
    if (pictures.picking.value) return // a double click would get the picture twice
    const [file] = await pictures.open()
    if (!file) return
    try {
      const attrs = { src: await imageToDataUrl(file), alt: file.name }
      if (editor.isDestroyed) return
      putting().insertContent({ type: 'image', attrs }).run()
      // A picture that stays selected would be replaced by the next key.
      if (!editor.state.selection.empty)
        editor.commands.insertContentAt(editor.state.selection.to, { type: 'paragraph' })
    } catch (failure) {
      // An `ImageError` is shown in its own words; other failures go through `toastError`.
      if (failure instanceof ImageError) toast.error(failure.message)
      else toastError(failure)
    }
  }

  const upload = useAction(async (file: File) => {
    // Browsers leave `type` empty for a kind of file they don't know.
    const mime = file.type || 'application/octet-stream'
    const id = noteId()
    const added = await notesApi.addFile(id, {
      fileName: file.name,
      mime,
      dataBase64: await blobToBase64(file),
    })
    // The file belongs to the page it was picked on. If another is open by now, that one's list
    // must not get it.
    if (id === noteId()) onFileAdded(added)
  })

  async function addFile() {
    // While an upload runs no picker opens: the empty array leaves `file` undefined, and nothing
    // is sent.
    const [file] = upload.busy.value ? [] : await anyFile.open()
    if (file) await upload.run(file)
  }

  // As a node: a plain string would be read as HTML.
  const type = (text: string) => putting().insertContent({ type: 'text', text }).run()

  const mic = useVoiceInput({
    onResult: (text) => EDITOR_COMMANDS.dictated(editor, text),
    onEmpty: () => toast.info(NOTHING_UNDERSTOOD),
    onError: toast.error,
  })

  /** Right after a word the sign would not count. */
  const beginMention = () =>
    type(/\S$/.test(editor.state.selection.$from.nodeBefore?.text ?? '') ? ' @' : '@')

  const tools: Record<NoteTool, () => unknown> = {
    heading: () => atCaret().toggleHeading({ level: 2 }).run(),
    bold: () => atCaret().toggleBold().run(),
    bullet: () => atCaret().toggleBulletList().run(),
    todo: () => atCaret().toggleTaskList().run(),
    table: () => putting().insertTable({ rows: 3, cols: 3, withHeaderRow: true }).run(),
    image: addPicture,
    file: addFile,
    mention: beginMention,
    dictate: () => mic.toggle(),
  }

  const useTool = (id: NoteTool) => tools[id]()
  // The tool toggles, which would turn an existing heading back into plain text. Inserting one
  // must end with a heading either way.
  const insertBlock = (id: NoteTool) =>
    id === 'heading' ? atCaret().setHeading({ level: 2 }).run() : useTool(id)

  return { useTool, insertBlock, uploading: upload.busy, mic }
}
