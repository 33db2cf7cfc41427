import type { FolderNode } from '@vandrel/shared/wire/folders'

const rankOf = ({ isInbox, kind }: FolderNode) => (isInbox ? 0 : kind === 'smart' ? 2 : 1)

/** The inbox first, smart folders last. */
export const inChipOrder = (nodes: readonly FolderNode[]) =>
  nodes.toSorted((one, other) => rankOf(one) - rankOf(other))

/**
 * The second row for the folder at the end of `path`: its subfolders, or else its siblings. `up` is where the way back
 * leads.
 */
export function subfolderRow(path: readonly FolderNode[]) {
  const open = path.at(-1)
  const up = path.at(-2)
  const owner = open?.children.length ? open : up
  return owner ? { owner, up } : null
}
