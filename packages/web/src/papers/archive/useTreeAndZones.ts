import { computed, ref, watch, type WatchSource } from 'vue'
import { useFoldersStore } from '@/stores/folders'
import { useOfflineStore } from '@/stores/offline'

/** Loads the folders and zones around the results, and tells while their first answer is out. */
export function useTreeAndZones(zoneListShows: WatchSource<boolean>[]) {
  const folders = useFoldersStore()
  const offline = useOfflineStore()

  const awaitsZones = ref(!folders.zonesLoaded)
  void folders.loadTree()
  void folders.loadZones().then(() => (awaitsZones.value = false))

  watch(zoneListShows, (shows) => shows.includes(true) && void folders.loadZones())
  // On a phone nothing else would bring them back after a start without network.
  watch(
    () => offline.online,
    (online) => online && void Promise.all([folders.loadTree(), folders.loadZones()]),
  )
  // A zone names its folder and counts its documents: what has changed the tree has changed it, too.
  watch(
    () => folders.tree,
    (tree, former) => tree && former && void folders.loadZones({ force: true }),
  )

  return { awaitsTree: computed(() => folders.treeLoading && !folders.tree), awaitsZones }
}
