import { getCurrentScope, onScopeDispose, ref, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { isAbortError, isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'

interface AsyncLoadOptions {
  /** Start at once. */
  immediate?: boolean
  /** Keep what is shown while new data comes. */
  keepStale?: boolean
  /** What the data belongs to: an id, or a list of them. A change empties the data and, if `immediate`, loads anew. */
  key?: MaybeRefOrGetter<unknown>
}

/** Loads data of which only the latest run counts, in whatever order the answers arrive. */
export function useAsyncLoad<T>(
  loader: (signal: AbortSignal) => Promise<T>,
  { immediate = true, keepStale = true, key }: AsyncLoadOptions = {},
) {
  const data = shallowRef<T | null>(null)
  const loading = ref(false)
  const error = shallowRef<unknown>(null)
  const runs = latest()

  /** The new data, or null when the run failed or a later one took its place. */
  async function reload(): Promise<T | null> {
    const run = runs.start()
    loading.value = true
    error.value = null
    if (!keepStale) data.value = null
    try {
      const answer = await loader(run.signal)
      if (!run.isCurrent()) return null
      data.value = answer
      return answer
    } catch (failure) {
      if (run.isCurrent() && !isAbortError(failure)) error.value = failure
      reportUnless(failure, isKnownFailure)
      return null
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  function abort() {
    runs.cancel()
    loading.value = false
  }

  if (key !== undefined) {
    watch(
      () => JSON.stringify(toValue(key)),
      () => {
        abort()
        data.value = error.value = null
        if (immediate) void reload()
      },
    )
  }
  if (getCurrentScope()) onScopeDispose(abort)
  if (immediate) void reload()

  return { data, loading, error, reload, abort }
}
