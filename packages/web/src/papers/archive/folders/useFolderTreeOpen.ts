import type { FolderNode } from '@vandrel/shared/wire/folders'
import { ref, watch } from 'vue'
import { readLocalJson, writeLocalJson } from '@/platform/localText'
import { findFolder } from '@/stores/folders/folderTree'

const OPEN_KEY = 'zandro.ablage.open'
const KEPT_MAX = 200

function storedIds(): string[] {
  const stored = readLocalJson(OPEN_KEY)
  return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []
}

/** Which folders of the tree are unfolded. The device remembers it, and the way to the selected one is always open. */
export function useFolderTreeOpen(nodes: () => readonly FolderNode[], selectedId: () => string | null) {
  const open = ref(new Set(storedIds()))

  function toggle(id: string) {
    if (!open.value.delete(id)) open.value.add(id)
    writeLocalJson(OPEN_KEY, [...open.value].slice(-KEPT_MAX))
  }

  watch(
    [nodes, selectedId],
    ([tree, id]) => {
      let parentId = findFolder(tree, id)?.parentId
      while (parentId) {
        open.value.add(parentId)
        parentId = findFolder(tree, parentId)?.parentId
      }
    },
    { immediate: true },
  )

  return { open, toggle }
}
