import type { Editor } from '@tiptap/core'
import type { EditorProps, EditorView } from '@tiptap/pm/view'
import { useFilePicker } from '@/design/search/useFilePicker'
import { holdsText } from '@/platform/clipboard'
import { openExternal } from '@/platform/links'
import { toastError } from '@/stores/toasts'
import { EDITOR_COMMANDS } from '../tools/commands'
import { imageToDataUrl } from '../schema/imageToDataUrl'

const IMAGE_TYPES = 'image/png,image/jpeg,image/webp,image/gif,image/heic'

const imagesIn = (data: DataTransfer | null) =>
  [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'))

const linkAt = ({ target }: Event) => (target instanceof Element ? target.closest('a[href]') : null)

async function insertImages(editor: Editor, files: readonly File[]) {
  for (const file of files) {
    try {
      const source = await imageToDataUrl(file)
      if (editor.isDestroyed || !editor.isEditable) return
      EDITOR_COMMANDS.image(editor, source, file.name.replace(/\.[^.]*$/, ''))
    } catch (error) {
      toastError(error)
    }
  }
}

export async function pickImage(editor: Editor) {
  await insertImages(editor, await useFilePicker({ accept: IMAGE_TYPES }).open())
}

/** The frame would offer to file the picture, and its veil would stay, for it never hears of the drop. */
function keepPictureDrag(view: EditorView, event: DragEvent) {
  const items = [...(event.dataTransfer?.items ?? [])]
  if (view.editable && items.some(({ type }) => type.startsWith('image/'))) event.stopPropagation()
}

/** What the page does with pasted and dropped pictures, and with a click on a link. */
export const pageHandlers = (editor: () => Editor): EditorProps => ({
  handlePaste(view, event) {
    const images = imagesIn(event.clipboardData)
    if (images.length === 0 || !view.editable || holdsText(event.clipboardData)) return false
    void insertImages(editor(), images)
    return true
  },

  handleDrop(view, event, _slice, isMove) {
    const images = imagesIn(event.dataTransfer)
    if (images.length === 0 || isMove || !view.editable) return false
    const point = view.posAtCoords({ left: event.clientX, top: event.clientY })
    if (point) editor().commands.setTextSelection(point.pos)
    event.stopPropagation() // the frame would put the file into the archive, too
    void insertImages(editor(), images)
    return true
  },

  // With Ctrl the editor would select the link's whole paragraph, and the next key would replace it.
  handleClick: (_view, _pos, event) => (event.ctrlKey || event.metaKey) && linkAt(event) !== null,

  handleDOMEvents: {
    dragenter: keepPictureDrag,
    dragleave: keepPictureDrag,
    click(view, event) {
      const link = linkAt(event)
      if (!link) return false
      event.preventDefault() // in a text that can't be edited, the browser would follow it by itself
      const isWriting = view.editable && !event.ctrlKey && !event.metaKey
      return !isWriting && openExternal(link.getAttribute('href'))
    },
  },
})
