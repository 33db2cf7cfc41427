import { makeCard } from '@vandrel/shared'
import type { FilingZone } from '@vandrel/shared/wire/folders'
import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { onSessionEnd, watchSession } from '@/api/session'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { isCoarsePointer, isNative } from '@/platform/environment'
import { pickFiles } from '@/platform/files'
import { capturePhotos } from '@/platform/photos'
import { captureLocation } from '@/platform/position'
import { useAuthStore } from '@/stores/auth'
import { useChatStore } from '@/stores/chat'
import { useOfflineStore } from '@/stores/offline'
import { toastError, useToast } from '@/stores/toasts'

export type ZoneSource = 'camera' | 'upload'

const POSITION_WAIT_MS = 2000

async function fetchZones(signal: AbortSignal) {
  const { ablageApi } = await import('@/api/tables/ablageApi')
  return (await ablageApi.dropzones.list(signal)).toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
}

/** The filing zones of the plus menu: files that are put into one are filed by its rules, without a question. */
export function useComposerZones(menuOpen: Ref<boolean>) {
  const auth = useAuthStore()
  const chat = useChatStore()
  const offline = useOfflineStore()

  const list = useAsyncLoad(fetchZones, { immediate: false, key: () => [auth.user?.id, auth.tenant?.id] })
  const zones = computed(() => list.data.value ?? [])
  /** The zone for which the user is choosing between camera and files. */
  const zoneChooser = shallowRef<FilingZone | null>(null)
  const zoneBusy = ref<string | null>(null)

  watch(menuOpen, (isOpen) => {
    if (isOpen && auth.canWrite && !list.data.value && !list.loading.value) void list.reload()
  })
  onScopeDispose(onSessionEnd(() => (zoneChooser.value = null)))

  function report({ name }: FilingZone, documentIds: string[], queuedCount: number) {
    if (documentIds.length > 0) {
      const card = makeCard('documents', { title: name, documentIds })
      chat.pushLocal(`In die Ablagezone „${name}“ gelegt – ich sortiere nach ihren Regeln.`, [card])
    }
    if (queuedCount > 0)
      useToast().info(
        `${queuedCount} offline gespeichert – sobald Netz da ist, kommen sie in die Zone „${name}“.`,
      )
  }

  async function fileInto(zone: FilingZone, source: ZoneSource) {
    const isSameSession = watchSession()
    const files = await (source === 'camera' ? capturePhotos() : pickFiles())
    if (files.length === 0) return

    zoneBusy.value = zone.id
    const position = source === 'camera' ? await captureLocation(POSITION_WAIT_MS) : null
    const fields = { source, zoneId: zone.id, ...(position && { geo: JSON.stringify(position) }) }
    const documentIds: string[] = []
    let queuedCount = 0
    for (const file of files) {
      if (!isSameSession()) break
      try {
        const stamped = { ...fields, capturedAt: new Date().toISOString() }
        const outcome = await offline.capture(file, stamped, { fileName: file.name })
        if (outcome.kind === 'uploaded') documentIds.push(outcome.response.document.id)
        else queuedCount += 1
      } catch (failure) {
        toastError(failure)
        if (source === 'upload') break // files can be chosen again; photos just taken exist nowhere else
      }
    }
    zoneBusy.value = null
    if (isSameSession()) report(zone, documentIds, queuedCount)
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
