/*
 * Decides what may be dropped on which row of the folder tree, and hands each drop to the callback
 * for its kind. Dragging over an accepted row marks it in `overId` and may start a timer that
 * unfolds it; leaving, dropping or disposal clears both through `mark`. A drop is checked anew
 * before its payload is read.
 */
import type { FolderNode } from '@vandrel/shared/wire/folders'
import { onScopeDispose, readonly, ref, type Ref } from 'vue'
import {
  draggedDocIds,
  draggedFolderId,
  dragKind,
  droppedFiles,
  endDrag,
  hasLeftTarget,
  startFolderDrag,
  takeDrag,
} from '@/papers/widgets/zones/dragPayload'
import { canMoveFolder, isFileTarget } from '@/stores/folders/folderTree'

const UNFOLD_AFTER_MS = 650

interface FolderTreeDropOptions {
  nodes: () => readonly FolderNode[]
  canWrite: () => boolean
  open: Ref<Set<string>>
  toggle: (folderId: string) => void
  onDocs: (folderId: string, documentIds: string[]) => void
  onFolder: (folderId: string, newParentId: string | null) => void
  onFiles: (folderId: string | null, files: File[]) => void
}

/** The tree as a place to drop documents, folders and files. A target without a node is the top of the tree. */
export function useFolderTreeDrop({
  nodes,
  canWrite,
  open,
  toggle,
  onDocs,
  onFolder,
  onFiles,
}: FolderTreeDropOptions) {
  const overId = ref<string | null>(null)
  let unfoldTimer: ReturnType<typeof setTimeout> | undefined

  // The timer belongs to the marked row, so moving the mark cancels it.
  function mark(key: string | null) {
    overId.value = key
    clearTimeout(unfoldTimer)
  }
  onScopeDispose(() => mark(null))

  // Files and folders may land on the top of the tree, documents only on a node.
  function accepts(event: DragEvent, node: FolderNode | null): boolean {
    const kind = dragKind(event)
    if (kind === 'files') return !node || isFileTarget(node)
    if (!kind || !canWrite()) return false
    if (kind === 'docs') return node !== null && isFileTarget(node)
    const folderId = draggedFolderId(event)
    return folderId !== null && canMoveFolder(nodes(), folderId, node?.id ?? null)
  }

  function onDragOver(event: DragEvent, node: FolderNode | null, key: string) {
    if (!accepts(event, node)) return
    // Done even while the mark stays, because browsers ask with every dragover anew whether a drop
    // is allowed.
    takeDrag(event)
    // Dragover keeps firing over a resting pointer; marking again would restart the timer each
    // time, and the folder would not unfold.
    if (overId.value === key) return
    mark(key)
    // Only closed folders get a timer, as `toggle` would fold an open one.
    if (node?.children.length && !open.value.has(node.id)) {
      unfoldTimer = setTimeout(() => toggle(node.id), UNFOLD_AFTER_MS)
    }
  }

  // The next row is entered before this one is left, so its mark and its timer must stay.
  function onDragLeave(event: DragEvent, key: string) {
    if (hasLeftTarget(event) && overId.value === key) mark(null)
  }

  function onDrop(event: DragEvent, node: FolderNode | null) {
    // Comes before the check, so a refused drop leaves no row marked.
    mark(null)
    if (!accepts(event, node)) return
    takeDrag(event)
    const kind = dragKind(event)
    if (kind === 'files') {
      const files = droppedFiles(event)
      if (files.length > 0) onFiles(node?.id ?? null, files)
    } else if (kind === 'docs') {
      const ids = draggedDocIds(event)
      if (node && ids.length > 0) onDocs(node.id, ids)
    } else {
      const folderId = draggedFolderId(event)
      if (folderId) onFolder(folderId, node?.id ?? null)
    }
    endDrag()
  }

  function onFolderDragStart(event: DragEvent, node: FolderNode) {
    // The inbox stays where it is; preventing dragstart cancels the drag.
    if (canWrite() && !node.isInbox) startFolderDrag(event, node.id, node.name)
    else event.preventDefault()
  }

  return { overId: readonly(overId), onDragOver, onDragLeave, onDrop, onFolderDragStart }
}
