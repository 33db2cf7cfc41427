/*
 * Supplies everything the folder menu, dragging a folder and its move and edit sheets need, in one
 * composable. openMenu puts the chosen node into menuNode, and reordering, deleting, backfilling a
 * folder and picking a parent read it from there, doing nothing while it is null. dropFolder takes
 * its ids directly, and pickFolderParent ends in it too, so both ways of moving share one set of
 * checks. Deleting also holds the shared busy flag, while moves and reorderings go through attempt
 * alone.
 */
import type { BackfillRequest, FolderNode } from '@vandrel/shared/wire/folders'
import { computed, ref, shallowRef, type Ref } from 'vue'
import { shareLinksApi } from '@/api/tables/shareLinksApi'
import { undoBy } from '@/design/feedback/undoBy'
import { confirm } from '@/stores/confirm'
import { useFoldersStore } from '@/stores/folders'
import { canMoveFolder, subtreeIds } from '@/stores/folders/folderTree'
import { useToast } from '@/stores/toasts'
import { attempt } from '@/design/states/useAction'
import { mayBeSeenThere } from '../widgets/folders/mayBeSeenThere'
import { activeRecipients } from '../widgets/share/linkWords'
import { attemptWhile } from './whileBusy'
import { useFolderEditor, type FolderNavigation } from './useFolderEditor'

interface FolderSources extends FolderNavigation {
  folderId: Readonly<Ref<string | null>>
  busy: Ref<boolean>
}

/** Asks when somebody outside is still to send papers into it. */
async function mayEndLinks({ id, name, kind }: FolderNode): Promise<boolean> {
  // A smart folder skips the request and counts as having no recipients. An empty string makes the
  // || below answer true before confirm is reached, so the question appears only when somebody
  // would lose a link.
  const recipients = kind === 'smart' ? '' : activeRecipients(await shareLinksApi.list('folder', id))
  return (
    !recipients ||
    confirm({
      title: `„${name}“ löschen?`,
      text: `Damit endet der Upload-Link für ${recipients}.`,
      confirmLabel: 'Ja, löschen',
      danger: true,
    })
  )
}

/** What can be done with a folder: from its menu, by dragging it, and in the sheet that edits it. */
export function useFolderActions({ folderId, busy, selectFolder, closeOverlays }: FolderSources) {
  const folders = useFoldersStore()
  const toast = useToast()

  const menuOpen = ref(false)
  const menuNode = shallowRef<FolderNode | null>(null)
  const menuAnchor = shallowRef<HTMLElement | null>(null)

  function openMenu(node: FolderNode, anchor: HTMLElement | null = null) {
    closeOverlays()
    menuNode.value = node
    menuAnchor.value = anchor
    menuOpen.value = true
  }

  /** The sibling a step away. The inbox never moves. */
  function neighbour(step: -1 | 1) {
    const node = menuNode.value
    if (!node || node.isInbox) return undefined
    // Siblings are looked up in the store each time, because menuNode is a snapshot from when the
    // menu opened and says nothing of a later reordering. A parent that is gone gives an empty
    // list, hence no position.
    const siblings = node.parentId ? (folders.node(node.parentId)?.children ?? []) : folders.nodes
    const position = siblings.findIndex(({ id }) => id === node.id)
    // At the ends the index leaves the array, as in 0 - 1 = -1, and the answer is undefined.
    return position < 0 ? undefined : siblings[position + step]
  }
  // Comparing with false refuses two cases at once: a neighbour that is the inbox, and no
  // neighbour, where the chain gives undefined.
  const canUp = computed(() => neighbour(-1)?.isInbox === false)
  const canDown = computed(() => neighbour(1) !== undefined)

  async function reorder(step: -1 | 1) {
    const node = menuNode.value
    if (node) await attempt(() => folders.reorderFolder(node.id, step))
  }

  async function removeFolder() {
    const node = menuNode.value
    if (!node) return
    await attemptWhile(busy, async () => {
      if (!(await mayEndLinks(node))) return
      const { movedDocuments, movedFolders, movedTo } = await folders.deleteFolder(node.id)
      toast.success(
        movedTo && movedDocuments + movedFolders > 0
          ? `„${node.name}“ gelöscht – der Inhalt liegt jetzt in „${movedTo.name}“.`
          : `„${node.name}“ gelöscht.`,
      )
      // Read only after the deletion, as the selection may have changed during the waits. The
      // shown folder can also have vanished without being the deleted one, which only the updated
      // store can tell.
      const shown = folderId.value
      if (shown && (shown === node.id || !folders.node(shown))) selectFolder(movedTo?.id ?? null)
    })
  }

  const backfillOpen = ref(false)
  const backfillReq = shallowRef<BackfillRequest | null>(null)
  const backfillTitle = ref('')

  function openBackfill(request: BackfillRequest, title: string) {
    backfillReq.value = request
    backfillTitle.value = title
    backfillOpen.value = true
  }
  const refile = () => openBackfill({ scope: 'inbox' }, 'Eingang neu einsortieren')
  function backfillFolder() {
    const node = menuNode.value
    if (node)
      openBackfill({ scope: 'folder', folderId: node.id }, `Regeln und Felder auf „${node.name}“ anwenden`)
  }

  async function dropFolder(id: string, newParentId: string | null) {
    const node = folders.node(id)
    if (!node || !canMoveFolder(folders.nodes, id, newParentId)) return
    const { name } = node
    await attempt(async () => {
      if (!(await mayBeSeenThere(node, newParentId))) return
      // The move answers with the parent the folder had before, and the undo needs it to put the
      // folder back.
      const formerParentId = await folders.moveFolder(id, newParentId)
      toast.success(
        newParentId
          ? `„${name}“ liegt jetzt in „${folders.node(newParentId)?.name ?? 'Ordner'}“.`
          : `„${name}“ liegt jetzt in der obersten Ebene.`,
        undoBy(() => folders.moveFolder(id, formerParentId, newParentId)),
      )
    })
  }

  const folderMoveOpen = ref(false)
  // A folder moved into its own subtree would cut that branch off from the root, so these ids are
  // not offered as targets.
  const folderMoveBlocked = computed(() => (menuNode.value ? [...subtreeIds(menuNode.value)] : []))
  async function pickFolderParent(parentId: string | null) {
    if (menuNode.value) await dropFolder(menuNode.value.id, parentId)
  }

  return {
    ...useFolderEditor({ selectFolder, closeOverlays }),
    menuOpen,
    menuNode,
    menuAnchor,
    canUp,
    canDown,
    openMenu,
    reorder,
    removeFolder,
    backfillOpen,
    backfillReq,
    backfillTitle,
    refile,
    backfillFolder,
    dropFolder,
    folderMoveOpen,
    folderMoveBlocked,
    pickFolderParent,
  }
}
