import type { BauDefect } from '@vandrel/shared/wire/construction'
import { ref, shallowRef, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { isAbortError, isApiError, isUnreached } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { rethrowUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { toastError } from '@/stores/toasts'
import { bauCache } from '../offline/bauCache'

/** A project's defects; without an answer of the server, as it last told them. */
export function useDefects(caseId: () => string) {
  /** Null while nothing is known of them. */
  const defects = shallowRef<BauDefect[] | null>(null)
  const loading = ref(false)
  const isLastState = ref(false)
  /** Why nothing is known of the project's defects. */
  const error = shallowRef<unknown>(null)
  const loads = latest()

  async function load() {
    const id = caseId()
    const run = loads.start()
    loading.value = true
    error.value = null
    try {
      const { items } = await withCopyMeanwhile(
        bauApi.defects(id, run.signal),
        () => bauCache.defects.load(id),
        (cached) => run.isCurrent() && (defects.value ??= cached),
      )
      if (!run.isCurrent()) return
      defects.value = items
      isLastState.value = false
      bauCache.defects.save(items, id)
    } catch (failure) {
      rethrowUnless(failure, isApiError)
      if (run.isCurrent() && !isAbortError(failure)) showLastState(id, failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  function showLastState(id: string, failure: unknown) {
    const cached = bauCache.defects.load(id)
    if (cached) defects.value = cached
    isLastState.value = cached !== null || isUnreached(failure)
    if (isLastState.value) return
    if (defects.value) toastError(failure)
    else error.value = failure
  }

  /** Shows a defect as the server has it now; a new one comes on top. */
  function put(defect: BauDefect) {
    const known = defects.value
    const present = known ?? []
    const isNew = !present.some(({ id }) => id === defect.id)
    defects.value = isNew ? [defect, ...present] : present.map((one) => (one.id === defect.id ? defect : one))
    if (known) bauCache.defects.save(defects.value, caseId()) // the last state, should the line fail now
    // What is on its way may be older, and colleagues may have entered others before a new one.
    if (loading.value || isNew) void load()
  }

  onOvertaken(load)
  watch(
    caseId,
    () => {
      defects.value = null
      void load()
    },
    { immediate: true },
  )

  return { defects, loading, error, isLastState, load, put }
}
