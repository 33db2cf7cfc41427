import type { FilingZone } from '@vandrel/shared/wire/folders'
import { computed, inject, onScopeDispose, provide, reactive, ref, watch, type InjectionKey } from 'vue'
import { isPrinting } from '@/design/states/nearScreen'
import { useBreakpoint } from '@/design/useBreakpoint'
import { useZoneEditor } from '@/papers/widgets/zones/useZoneEditor'
import { useAuthStore } from '@/stores/auth'
import { useCasesStore } from '@/stores/cases'
import { useFoldersStore } from '@/stores/folders'
import { isFileTarget } from '@/stores/folders/folderTree'
import { filtersToSmartQuery } from '@/stores/documents/smartQueries'
import { folderPath } from './folderPath'
import { useArchiveColumns } from './useArchiveColumns'
import { useArchiveContent } from './useArchiveContent'
import { useArchiveRoute } from './useArchiveRoute'
import { useArchiveSelection } from './useArchiveSelection'
import { useArchiveUploads } from './useArchiveUploads'
import { useArchiveViewMode } from './useArchiveViewMode'
import { useFolderActions } from './useFolderActions'
import { useTreeAndZones } from './useTreeAndZones'

const archiveKey: InjectionKey<ReturnType<typeof createArchive>> = Symbol('archive')

/** Sets up the state of the archive screen. `showTop` scrolls to its beginning. */
export function provideArchive(showTop: () => void) {
  const archive = createArchive(showTop)
  provide(archiveKey, archive)
  return archive
}

/** That state, for the regions of the screen. Each reads what it shows, so a change draws only its own region anew. */
export const useArchive = () => inject(archiveKey)!

function createArchive(showTop: () => void) {
  const auth = useAuthStore()
  const folders = useFoldersStore()
  const { isDesktop } = useBreakpoint()

  const route = useArchiveRoute(isDesktop)
  const content = useArchiveContent(route)
  const { folderId, selectedId } = route
  const { isFolderMode, loadContent } = content
  /** Paper is narrower than the window, and gets the view that was shown there. */
  const suitsTable = computed<boolean>((before) =>
    isPrinting.value && before !== undefined ? before : isDesktop.value && isFolderMode.value,
  )

  const path = computed(() => (isFolderMode.value ? folderPath(folders.nodes, folderId.value) : []))
  const node = computed(() => path.value.at(-1) ?? null)
  const fileTarget = computed(() => (node.value && isFileTarget(node.value) ? node.value : null))
  const hasTree = computed(() => !!folders.tree && !folders.unavailable)

  /** One bulk action or deletion of a folder at a time. */
  const busy = ref(false)
  const newMenuOpen = ref(false)
  const treeSheetOpen = ref(false)

  function closeOverlays() {
    newMenuOpen.value = false
    treeSheetOpen.value = false
  }

  let isShown = true
  onScopeDispose(() => (isShown = false))

  async function selectFolder(id: string | null) {
    if (!isShown) return // a slow answer must not call the user back from another screen
    treeSheetOpen.value = false
    await route.goToFolder(id)
    showTop()
  }

  const folderActions = useFolderActions({ folderId, busy, selectFolder, closeOverlays })
  // The open folder's search may have been changed; the store then holds its table to be stale.
  watch(folderActions.editBusy, (isSaving) => isSaving || void loadContent())
  const zoneEditor = useZoneEditor()

  void useCasesStore().fetchList()
  const { awaitsTree, awaitsZones } = useTreeAndZones([isDesktop, treeSheetOpen])

  return {
    route: reactive(route),
    content: reactive(content),
    columns: reactive(
      useArchiveColumns({
        ...route,
        isFolderMode,
        tableColumns: computed(() => content.table.value?.columns),
        hasNode: computed(() => node.value !== null),
        loadContent,
      }),
    ),
    selection: reactive(useArchiveSelection({ ...content, folderId, selectedId, busy })),
    folderActions: reactive(folderActions),
    uploads: reactive(useArchiveUploads(fileTarget, content.reloadAll)),
    zoneEditor: reactive(zoneEditor),
    viewMode: useArchiveViewMode(suitsTable),
    canWrite: computed(() => auth.canWrite),
    path,
    node,
    fileTarget,
    hasTree,
    awaitsTree,
    awaitsZones,
    /** The firm has no folders of its own yet. */
    invitesToPacks: computed(
      () => hasTree.value && auth.canWrite && folders.nodes.every(({ isInbox }) => isInbox),
    ),
    busy,
    newMenuOpen,
    treeSheetOpen,
    selectFolder,
    createSmartFolder: () =>
      folderActions.startCreate(
        'smart',
        null,
        route.anyFilter.value ? filtersToSmartQuery(route.filters.value) : null,
      ),
    editZone(zone: FilingZone | null) {
      closeOverlays()
      zoneEditor.edit(zone)
    },
  }
}
