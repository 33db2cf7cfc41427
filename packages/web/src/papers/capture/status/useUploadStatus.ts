/*
 * Feeds the store's live queue state through `uploadStatusModel` and decides by timers when the
 * result shows. Each flush takes the upload tick as its baseline, and the difference to it is the
 * number done. `current` is the status at this moment, while `shown`, which callers get, holds
 * back short flushes.
 */
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useOfflineStore } from '@/stores/offline'
import { uploadStatusModel, type UploadStatusModel } from './uploadStatusModel'

const DONE_MS = 3500
/** A flush that is over sooner would only flash. */
const SYNCING_DELAY_MS = 300

/** The state of the device's queue as it should show: it counts along with each flush. */
export function useUploadStatus() {
  const offline = useOfflineStore()
  const atStart = ref({ tick: offline.uploadedTick, total: 0 })
  const justUploaded = ref<number | null>(null)
  const done = computed(() => offline.uploadedTick - atStart.value.tick)
  let doneTimer: ReturnType<typeof setTimeout> | undefined
  let delayTimer: ReturnType<typeof setTimeout> | undefined

  function endFlush() {
    atStart.value.total = 0
    // No success message when nothing arrived or something is still queued.
    if (done.value <= 0 || offline.hasQueue) return
    justUploaded.value = done.value
    clearTimeout(doneTimer)
    doneTimer = setTimeout(() => (justUploaded.value = null), DONE_MS)
  }
  // Synchronous, so that the baseline is read at the very moment the flush begins; a batched
  // watcher could miss the first uploads.
  watch(
    () => offline.flushing,
    (flushing) =>
      flushing ? (atStart.value = { tick: offline.uploadedTick, total: offline.pendingCount }) : endFlush(),
    { flush: 'sync' },
  )
  watch(
    () => offline.hasQueue,
    (hasQueue) => hasQueue && (justUploaded.value = null),
  )

  const current = computed(() => {
    const { online, flushing, items } = offline
    return uploadStatusModel({
      online,
      flushing,
      items,
      done: done.value,
      total: atStart.value.total,
      justUploaded: justUploaded.value,
    })
  })
  const shown = shallowRef<UploadStatusModel | null>(null)

  function showCurrent() {
    clearTimeout(delayTimer)
    delayTimer = undefined
    shown.value = current.value
  }
  watch(
    current,
    (model) => {
      // `??=` keeps the first timer while the model changes with each upload, so the delay isn't
      // prolonged. Any other status cancels it through `showCurrent`.
      if (model?.mode === 'syncing' && !shown.value) delayTimer ??= setTimeout(showCurrent, SYNCING_DELAY_MS)
      else showCurrent()
    },
    { immediate: true },
  )

  onScopeDispose(() => {
    clearTimeout(doneTimer)
    clearTimeout(delayTimer)
  })

  return shown
}
