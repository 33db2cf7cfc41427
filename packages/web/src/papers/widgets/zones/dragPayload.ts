import { droppedFiles, isFileDrag } from '@/design/files/useFileDrop'
import { documentCountText } from '../rows/docLines'

export { droppedFiles }

export type DragKind = 'docs' | 'folder' | 'files'

const DOCS_TYPE = 'application/x-zandro-docs'
const FOLDER_TYPE = 'application/x-zandro-folder'

/** Browsers hand out a drag's data only at the drop; what began in this window is known from here before. */
let inApp: { kind: 'docs'; ids: string[] } | { kind: 'folder'; id: string } | undefined

function load(transfer: DataTransfer, type: string, data: string, label: string) {
  transfer.effectAllowed = 'move'
  transfer.setData(type, data)
  transfer.setData('text/plain', label)
}

export function startDocsDrag({ dataTransfer }: DragEvent, ids: readonly string[], label?: string) {
  if (!dataTransfer || ids.length === 0) return
  inApp = { kind: 'docs', ids: [...ids] }
  load(dataTransfer, DOCS_TYPE, JSON.stringify(ids), label || documentCountText(ids.length))
}

export function startFolderDrag({ dataTransfer }: DragEvent, id: string, name: string) {
  if (!dataTransfer) return
  inApp = { kind: 'folder', id }
  load(dataTransfer, FOLDER_TYPE, id, name)
}

export function endDrag() {
  inApp = undefined
}

export function dragKind(event: DragEvent): DragKind | null {
  const types = event.dataTransfer?.types ?? []
  if (types.includes(DOCS_TYPE)) return 'docs'
  if (types.includes(FOLDER_TYPE)) return 'folder'
  return isFileDrag(event) ? 'files' : (inApp?.kind ?? null)
}

function parsePayload(text = ''): unknown {
  try {
    return JSON.parse(text)
  } catch (error) {
    if (error instanceof SyntaxError) return null
    throw error
  }
}

/** All of them: whoever moves them tells how many were too many. */
export function draggedDocIds({ dataTransfer }: DragEvent): string[] {
  const payload = parsePayload(dataTransfer?.getData(DOCS_TYPE))
  const ids: unknown[] = Array.isArray(payload) ? payload : inApp?.kind === 'docs' ? inApp.ids : []
  return ids.filter((id) => typeof id === 'string')
}

export const draggedFolderId = ({ dataTransfer }: DragEvent): string | null =>
  dataTransfer?.getData(FOLDER_TYPE) || (inApp?.kind === 'folder' ? inApp.id : null)

/** Tells the browser, and no drop target further out, that the drag may be dropped here. */
export function takeDrag(event: DragEvent) {
  event.preventDefault()
  event.stopPropagation()
  if (event.dataTransfer) event.dataTransfer.dropEffect = dragKind(event) === 'files' ? 'copy' : 'move'
}

/** A `dragleave` also comes when the pointer only moves on to a child. */
export const hasLeftTarget = ({ currentTarget, relatedTarget }: DragEvent) =>
  !(currentTarget instanceof Node && relatedTarget instanceof Node && currentTarget.contains(relatedTarget))
