import type { FilingZone, FilingZoneInput } from '@vandrel/shared/wire/folders'
import { ref } from 'vue'
import { isApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { loadCache, saveCache } from '@/offline/listCache'
import { latest } from '@/platform/latest'
import { useAuthStore } from '../auth'
import { loadFailure } from '../pagedLists'
import type { TreeState } from './tree'

const CACHE = 'zones'

export type ZoneState = ReturnType<typeof useZoneState>

/** The filing zones: places to drop files on, each with its rules. */
export function useZoneState({ caseOf }: Pick<TreeState, 'caseOf'>) {
  const auth = useAuthStore()
  const zones = ref<FilingZone[]>([])
  const zonesLoaded = ref(false)
  const zonesError = ref<string | null>(null)
  const loads = latest()

  /** Until the server answers, and without network. */
  async function showKept() {
    const kept = await loadCache<FilingZone[]>(CACHE, auth.user?.id)
    if (kept && !zonesLoaded.value) zones.value = kept.data
  }

  /** Never fails. A server without zones answers 404, which is no error. */
  async function loadZones({ force = false } = {}) {
    if (zonesLoaded.value && !force) return zones.value
    const run = loads.start()
    if (!zonesLoaded.value) void showKept()
    try {
      const answer = await ablageApi.dropzones.list(run.signal)
      if (!run.isCurrent()) return zones.value
      zones.value = answer
      zonesLoaded.value = true
      zonesError.value = null
      // On another day, what came in today would be untrue.
      void saveCache(
        CACHE,
        auth.user?.id,
        answer.map((zone) => ({ ...zone, today: 0, recent: [] })),
      )
    } catch (failure) {
      if (run.isCurrent() && !(isApiError(failure) && failure.status === 404))
        zonesError.value = loadFailure(failure)
    }
    return zones.value
  }

  async function createZone(input: FilingZoneInput) {
    const created = await ablageApi.dropzones.create(input)
    zones.value = [...zones.value.filter(({ id }) => id !== created.id), created]
    return created
  }

  async function updateZone(id: string, changes: Partial<FilingZoneInput>) {
    const changed = await ablageApi.dropzones.patch(id, changes)
    zones.value = zones.value.map((zone) => (zone.id === id ? changed : zone))
    return changed
  }

  async function removeZone(id: string) {
    await ablageApi.dropzones.remove(id)
    zones.value = zones.value.filter((zone) => zone.id !== id)
  }

  /**
   * What comes through a project's zone gets its project, and what comes through "Laborrechnungen" its cost: neither
   * takes the files that somebody only puts into the folder.
   */
  const zoneForFolder = (folderId: string) =>
    zones.value.find(
      (zone) =>
        zone.folderId === folderId &&
        !zone.isInbox &&
        (!zone.caseId || zone.caseId === caseOf(folderId)) &&
        Object.keys(zone.presets).length === 0,
    ) ?? null

  function resetZones() {
    loads.cancel()
    zones.value = []
    zonesLoaded.value = false
    zonesError.value = null
  }

  return {
    zones,
    zonesLoaded,
    zonesError,
    loadZones,
    createZone,
    updateZone,
    removeZone,
    zoneForFolder,
    resetZones,
  }
}
