import type { StoragePool, TenantStorage } from '@vandrel/shared/wire/storagePool'
import { computed, ref, shallowRef } from 'vue'
import { errorMessage, isAbortError, isKnownFailure } from '@/api/errors'
import { poll } from '@/api/poll'
import { storagePoolApi } from '@/api/tables/storagePoolApi'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'

const POLL_MS = 2000

export const isMoveRunning = ({ move }: TenantStorage) =>
  move?.state === 'queued' || move?.state === 'copying'

/** The storage locations and the firms in them. While a firm is on the move its numbers follow. */
export function useStoragePool() {
  const pool = shallowRef<StoragePool | null>(null)
  const tenants = shallowRef<TenantStorage[]>([])
  const loading = ref(true)
  const loadError = ref<string | null>(null)
  const loads = latest()

  async function load() {
    const run = loads.start()
    loadError.value = null
    try {
      const [locations, firms] = await Promise.all([
        storagePoolApi.pool(run.signal),
        storagePoolApi.tenants(0, run.signal),
      ])
      if (!run.isCurrent()) return
      pool.value = locations
      tenants.value = firms
      schedulePoll() // an older answer on its way must not undo this one
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      if (run.isCurrent() && !isAbortError(failure)) loadError.value = errorMessage(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  const hasRunningMove = computed(() => tenants.value.some(isMoveRunning))
  const moves = poll(
    async (signal) => {
      if (!hasRunningMove.value) return null
      try {
        const firms = await storagePoolApi.tenants(0, signal)
        if (!signal.aborted) tenants.value = firms
      } catch (failure) {
        reportUnless(failure, isKnownFailure) // the next answer will tell
      }
      return hasRunningMove.value ? POLL_MS : null
    },
    { immediate: false },
  )
  /** At most one timer runs, and none without a running move. */
  const schedulePoll = () => (hasRunningMove.value ? moves.start(POLL_MS) : moves.stop())

  const bucketName = (id: string) => pool.value?.buckets.find((bucket) => bucket.id === id)?.name ?? id
  const presetLabel = (id: string) => pool.value?.presets.find((preset) => preset.id === id)?.label ?? id

  void load()
  return { pool, tenants, loading, loadError, load, bucketName, presetLabel, schedulePoll }
}
