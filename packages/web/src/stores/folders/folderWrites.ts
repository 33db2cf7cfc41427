import type {
  Folder,
  FolderField,
  FolderFieldInput,
  FolderInput,
  FolderNode,
} from '@vandrel/shared/wire/folders'
import { overtakenBy } from '@/api/changes'
import { ablageApi } from '@/api/tables/ablageApi'
import { optimistic } from '@/api/optimistic'
import type { TableState } from './tables'
import type { TreeState } from './tree'

/** Changes to folders and their fields. `reloadAll` follows those by which documents change their place. */
export function useFolderWrites(
  { nodes, node, loadTree }: TreeState,
  { folders, tablesOf, invalidateTables, forgetFolder }: TableState,
  reloadAll: () => Promise<unknown>,
) {
  function keep(folder: Folder) {
    folders.value[folder.id] = folder
    for (const table of tablesOf(folder.id)) table.folder = folder
    return folder
  }

  async function loadFolder(
    id: string,
    { force = false, signal }: { force?: boolean; signal?: AbortSignal } = {},
  ) {
    return (!force && folders.value[id]) || keep(await ablageApi.folders.get(id, signal))
  }

  async function createFolder(input: FolderInput) {
    const folder = keep(await ablageApi.folders.create(input))
    await loadTree({ force: true })
    return folder
  }

  async function updateFolder(id: string, changes: Partial<FolderInput>) {
    const { name, icon, color } = changes
    const shown = node(id)
    const folder = await optimistic(
      (set) => {
        if (!shown) return
        if (name !== undefined) set(shown, { name: name.trim() })
        if (icon !== undefined) set(shown, { icon })
        if (color !== undefined) set(shown, { color })
      },
      () => ablageApi.folders.patch(id, changes),
    )
    keep(folder)
    if (['parentId', 'kind', 'smartQuery'].some((field) => field in changes)) {
      invalidateTables() // a table shows what lies in subfolders, too
      await loadTree({ force: true })
    }
    return folder
  }

  /**
   * Gives where it lay before, which the tree may not know yet. With `from`, it moves only if it still lies there, or came
   * back with a lost answer: an undo must leave alone where somebody has put it since.
   */
  async function moveFolder(id: string, parentId: string | null, from?: string | null) {
    const { parentId: former } = await loadFolder(id, { force: true })
    if (from !== undefined && ![from, parentId].includes(former))
      throw overtakenBy(`/api/folders/${id}`, 'Der Ordner liegt inzwischen woanders.')
    await updateFolder(id, { parentId })
    return former
  }

  /** Swaps a folder with its neighbour. False when there is none, or when one of them is the inbox. */
  async function reorderFolder(id: string, step: -1 | 1) {
    const moved = node(id)
    if (!moved) return false
    const siblings = node(moved.parentId)?.children ?? nodes.value
    const other = siblings[siblings.indexOf(moved) + step]
    if (!other || moved.isInbox || other.isInbox) return false

    function swap(one: FolderNode, another: FolderNode) {
      const [first, second] = [siblings.indexOf(one), siblings.indexOf(another)]
      siblings[first] = another
      siblings[second] = one
    }
    await optimistic(
      () => {
        swap(moved, other)
        return () => swap(moved, other)
      },
      () =>
        ablageApi.folders.reorder({
          parentId: moved.parentId,
          orderedIds: siblings.map((sibling) => sibling.id),
        }),
    )
    return true
  }

  async function deleteFolder(id: string) {
    const answer = await ablageApi.folders.remove(id)
    forgetFolder(id)
    await reloadAll()
    return answer
  }

  async function refile() {
    const { moved } = await ablageApi.refile()
    await reloadAll()
    return moved
  }

  const heldFields = (folderId: string) =>
    folders.value[folderId]?.fields ?? tablesOf(folderId)[0]?.columns ?? []

  /** Takes a field out of every copy of the folder's fields, and puts `field` in its place. */
  function replaceField(folderId: string, fieldId: string, field?: FolderField) {
    const tables = tablesOf(folderId)
    const fields = [
      ...heldFields(folderId).filter(({ id }) => id !== fieldId),
      ...(field ? [field] : []),
    ].sort((one, other) => one.order - other.order)
    for (const folder of [folders.value[folderId], ...tables.map((table) => table.folder)]) {
      if (folder) folder.fields = fields
    }
    for (const table of tables) table.columns = fields
    invalidateTables(folderId)
  }

  async function addField(folderId: string, input: FolderFieldInput) {
    const field = await ablageApi.folders.fields.create(folderId, input, heldFields(folderId))
    replaceField(folderId, field.id, field)
    return field
  }

  async function updateField(folderId: string, fieldId: string, changes: Partial<FolderFieldInput>) {
    const field = await ablageApi.folders.fields.patch(folderId, fieldId, changes)
    replaceField(folderId, fieldId, field)
    return field
  }

  async function removeField(folderId: string, fieldId: string) {
    await ablageApi.folders.fields.remove(folderId, fieldId)
    replaceField(folderId, fieldId)
  }

  return {
    loadFolder,
    createFolder,
    updateFolder,
    moveFolder,
    reorderFolder,
    deleteFolder,
    refile,
    addField,
    updateField,
    removeField,
  }
}
