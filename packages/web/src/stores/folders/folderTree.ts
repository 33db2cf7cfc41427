/*
 * Holds the labels of folder colours and kinds, and the pure functions that search and flatten the
 * folder tree and decide where a folder may move. The walks are recursive and go depth first, and
 * canMoveFolder combines them: it finds both folders, then rules out the moved folder's own
 * subtree.
 */
import type { FolderColor, FolderKind, FolderNode } from '@vandrel/shared/wire/folders'

export const FOLDER_COLOR_LABELS: Readonly<Record<FolderColor, string>> = {
  yellow: 'Gelb',
  blue: 'Blau',
  teal: 'Türkis',
  violet: 'Violett',
  rose: 'Rose',
  gray: 'Grau',
}
export const FOLDER_COLORS = Object.keys(FOLDER_COLOR_LABELS) as readonly FolderColor[]
export const DEFAULT_FOLDER_COLOR: FolderColor = 'yellow'

export const FOLDER_KIND_LABELS: Readonly<Record<FolderKind, string>> = {
  folder: 'Ordner',
  project: 'Projekt-Ordner',
  smart: 'Intelligenter Ordner',
}

/**
 * 'green' is replaced before the lookup, so it becomes yellow whatever the fallback. Null and
 * unknown colours take the fallback.
 */
export function normalizeFolderColor(color?: string | null, fallback = DEFAULT_FOLDER_COLOR): FolderColor {
  if (color === 'green') return 'yellow'
  return FOLDER_COLORS.find((known) => known === color) ?? fallback
}

export const folderColorClass = (color?: string | null) => `fcol-${normalizeFolderColor(color)}`

export interface FlatFolder {
  node: FolderNode
  /** 0 at the top. */
  depth: number
  /** The names from the top down to the folder itself. */
  path: string[]
  parentId: string | null
}

/** Every folder before its children, in the order of the tree. */
export function flattenTree(nodes: readonly FolderNode[], parent?: FlatFolder): FlatFolder[] {
  return nodes.flatMap((node) => {
    const path = [...(parent?.path ?? []), node.name]
    // The entry is handed down as the parent, so depth and path grow by one name per level.
    const entry = { node, depth: path.length - 1, path, parentId: parent?.node.id ?? null }
    return [entry, ...flattenTree(node.children, entry)]
  })
}

export function findFolder(nodes: readonly FolderNode[], id: string | null | undefined): FolderNode | null {
  for (const node of nodes) {
    const found = node.id === id ? node : findFolder(node.children, id)
    if (found) return found
  }
  return null
}

export const subtreeIds = (node: FolderNode): string[] => [node.id, ...node.children.flatMap(subtreeIds)]

/** A smart folder is a saved search: nothing lies in it. */
export const isFileTarget = (node: Pick<FolderNode, 'kind'>) => node.kind !== 'smart'

export function canMoveFolder(nodes: readonly FolderNode[], id: string, newParentId: string | null): boolean {
  const folder = findFolder(nodes, id)
  if (!folder || folder.isInbox || (folder.parentId ?? null) === newParentId) return false
  if (newParentId === null) return true
  const parent = findFolder(nodes, newParentId)
  // Without the subtree check a folder could end up inside itself, cut off from the top. The list
  // includes the folder's own id, which covers a move into itself.
  return parent !== null && isFileTarget(parent) && !subtreeIds(folder).includes(newParentId)
}
