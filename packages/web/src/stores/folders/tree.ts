/*
 * Keeps the last folder tree the server gave and derives from it a flat list and an index by id,
 * which the lookups of paths, ancestors and projects use. A load replaces the tree only if its run
 * is still the current one, and a failed load leaves the old tree in place. The time of the last
 * load decides whether the next call needs a request.
 */
import type { FolderNode, FolderTreeResponse } from '@vandrel/shared/wire/folders'
import { computed, ref } from 'vue'
import { hasChangedSince, onOvertaken } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { latest } from '@/platform/latest'
import { flattenTree } from './folderTree'
import { loadFailure } from '../pagedLists'

export const FOLDER_TREE_FRESH_MS = 20_000

export type TreeState = ReturnType<typeof useTreeState>

/** The tree of folders with their counts. */
export function useTreeState() {
  const tree = ref<FolderTreeResponse | null>(null)
  const treeLoading = ref(false)
  const treeError = ref<string | null>(null)
  /** The server has no folders at all. */
  const unavailable = ref(false)

  const nodes = computed(() => tree.value?.items ?? [])
  const flat = computed(() => flattenTree(nodes.value))
  const byId = computed(() => new Map(flat.value.map((entry) => [entry.node.id, entry])))

  // Gives null for a missing id as well as for one the tree does not hold, so the walks up the
  // parents end there.
  const node = (id: string | null | undefined): FolderNode | null => (id && byId.value.get(id)?.node) || null
  const pathOf = (id: string) => byId.value.get(id)?.path ?? []

  /** A folder lies inside itself, too. */
  function isInside(id: string | null, ancestorId: string): boolean {
    // Climbs parent by parent: for c in b in a, isInside(c, a) looks at c, b and then a. An id not
    // in the tree is inside nothing, not even itself.
    const found = node(id)
    return !!found && (found.id === ancestorId || isInside(found.parentId, ancestorId))
  }

  /** The project that a folder belongs to. */
  function caseOf(id: string | null): string | null {
    // The nearest folder with a caseId of its own wins; without one up to the top, the result is
    // null.
    const found = node(id)
    return found && (found.caseId ?? caseOf(found.parentId))
  }

  // The check on caseId keeps null from matching a project folder whose own caseId is null.
  const projectFolder = (caseId: string | null): FolderNode | null =>
    flat.value.find(({ node: one }) => caseId && one.kind === 'project' && one.caseId === caseId)?.node ??
    null

  const loads = latest()
  // Zero means the next call must ask, as the age is then far above the limit.
  let loadedAt = 0

  /** Never fails: the tree held so far stays. */
  async function loadTree({ force = false } = {}) {
    onOvertaken(loadTree)
    const isFresh = Date.now() - loadedAt < FOLDER_TREE_FRESH_MS && !hasChangedSince(loadedAt)
    if (!force && isFresh) return tree.value
    const run = loads.start()
    // Taken before the request, since a change made while it runs may be missing from the answer.
    // Such an answer is shown, but loadedAt becomes 0 and the next call loads again.
    const askedAt = Date.now()
    treeLoading.value = true
    treeError.value = null
    try {
      const answer = await ablageApi.folders.tree(run.signal)
      // An overtaken run leaves treeLoading alone, because the flag now belongs to the newer run.
      if (!run.isCurrent()) return tree.value
      tree.value = answer
      loadedAt = hasChangedSince(askedAt) ? 0 : Date.now()
      unavailable.value = false
    } catch (failure) {
      if (!run.isCurrent()) return tree.value
      if (isApiError(failure) && failure.status === 404) unavailable.value = true
      else treeError.value = loadFailure(failure)
    }
    treeLoading.value = false
    return tree.value
  }

  // Without setting loadedAt back, a call within 20 seconds of the last load could take the
  // emptied tree for fresh and return null.
  function resetTree() {
    loads.cancel()
    tree.value = treeError.value = null
    treeLoading.value = unavailable.value = false
    loadedAt = 0
  }

  return {
    tree,
    treeLoading,
    treeError,
    unavailable,
    nodes,
    flat,
    inboxId: computed(() => tree.value?.inboxId ?? null),
    smartFolders: computed(() =>
      flat.value.map((entry) => entry.node).filter(({ kind }) => kind === 'smart'),
    ),
    /** Where documents can be filed. */
    targets: computed(() => flat.value.filter((entry) => entry.node.kind !== 'smart')),
    node,
    pathOf,
    isInside,
    caseOf,
    projectFolder,
    loadTree,
    resetTree,
  }
}
