import type { FolderNode } from '@vandrel/shared/wire/folders'
import { findFolder } from '@/stores/folders/folderTree'

/** A folder and its ancestors, the top-level one first; empty when the tree lacks it. */
export function folderPath(nodes: FolderNode[], id: string | null): FolderNode[] {
  const node = id ? findFolder(nodes, id) : null
  return node ? [...folderPath(nodes, node.parentId), node] : []
}
