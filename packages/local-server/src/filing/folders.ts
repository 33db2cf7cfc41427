/*
 * Sorts a tenant's folders and follows their parent links, upwards for a path of names and
 * downwards for a set of ids.
 */
import type { Folder } from '../documents/document'
import type { Server } from '../server'

export function foldersOf({ records }: Server, tenantId: string): Folder[] {
  return records
    .list('folders', (folder) => folder.tenantId === tenantId)
    .sort((a, b) => a.order - b.order || a.name.localeCompare(b.name, 'de'))
}

/** The names from the top level down to the folder itself. */
export function folderPath({ records }: Server, folder: Folder): string[] {
  const path = [folder.name]
  let parentId = folder.parentId
  // The limit ends the walk should parents form a loop.
  while (parentId && path.length < 20) {
    const parent = records.get('folders', parentId)
    if (!parent) break
    path.unshift(parent.name)
    parentId = parent.parentId
  }
  return path
}

/** The folder and everything below it. */
export function folderIdsBelow(folders: readonly Folder[], id: string): Set<string> {
  const ids = new Set([id])
  // A Set also visits what is added while looping, so grandchildren are found; ids it already has
  // aren't repeated.
  for (const known of ids) {
    for (const folder of folders) if (folder.parentId === known) ids.add(folder.id)
  }
  return ids
}
