/*
 * Loads the filing zones when the menu opens and puts picked or photographed files into the chosen
 * one. On native or touch devices a tap only stores the zone in `zoneChooser`, and `chooseZone`
 * goes on once a source is picked; elsewhere the file picker opens at once. Both ways end in
 * `fileInto`, which marks the zone as busy while the files are being filed.
 */
import type { FilingZone } from '@vandrel/shared/wire/folders'
import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { onSessionEnd, watchSession } from '@/api/session'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { isCoarsePointer, isNative } from '@/platform/environment'
import { pickFiles } from '@/platform/files'
import { capturePhotos } from '@/platform/photos'
import { useAuthStore } from '@/stores/auth'
import { fileEach } from '../screen/deliverScan'

export type ZoneSource = 'camera' | 'upload'

/**
 * The API module is imported on demand. A zone without an order counts as 0, and equal ones keep
 * the sequence they came in.
 */
async function fetchZones(signal: AbortSignal) {
  const { ablageApi } = await import('@/api/tables/ablageApi')
  return (await ablageApi.dropzones.choices(signal)).toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
}

/** The filing zones of the plus menu: files that are put into one are filed by its rules, without a question. */
export function useComposerZones(menuOpen: Ref<boolean>) {
  const auth = useAuthStore()

  const list = useAsyncLoad(fetchZones, { immediate: false, key: () => [auth.user?.id, auth.tenant?.id] })
  const zones = computed(() => list.data.value ?? [])
  /** The zone for which the user is choosing between camera and files. */
  const zoneChooser = shallowRef<FilingZone | null>(null)
  const zoneBusy = ref<string | null>(null)

  watch(menuOpen, (isOpen) => {
    // A load that left no data is tried again at the next opening, but never while one is under
    // way.
    if (isOpen && auth.canWrite && !list.data.value && !list.loading.value) void list.reload()
  })
  onScopeDispose(onSessionEnd(() => (zoneChooser.value = null)))

  async function fileInto({ id, name }: FilingZone, source: ZoneSource) {
    // Taken before the picker opens: if the session changes while the user is choosing, the files
    // are dropped rather than filed under another one.
    const isSameSession = watchSession()
    const files = await (source === 'camera' ? capturePhotos() : pickFiles())
    if (files.length === 0 || !isSameSession()) return

    zoneBusy.value = id
    await fileEach(files, { kind: 'dropzone', id, name }, source).finally(() => (zoneBusy.value = null))
  }

  async function tapZone(zone: FilingZone) {
    menuOpen.value = false
    if (isNative || isCoarsePointer()) zoneChooser.value = zone
    else await fileInto(zone, 'upload')
  }

  async function chooseZone(source: ZoneSource) {
    const zone = zoneChooser.value
    zoneChooser.value = null
    if (zone) await fileInto(zone, source)
  }

  return { zones, zoneChooser, zoneBusy, tapZone, chooseZone }
}
