import { getCurrentScope, onScopeDispose, ref, shallowRef } from 'vue'
import { isAbortError } from '@/api/errors'

interface AsyncLoadOptions {
  /** Start at once. */
  immediate?: boolean
  /** Keep what is shown while new data comes. */
  keepStale?: boolean
}

/** Loads data of which only the latest run counts, in whatever order the answers arrive. */
export function useAsyncLoad<T>(
  loader: (signal: AbortSignal) => Promise<T>,
  { immediate = true, keepStale = true }: AsyncLoadOptions = {},
) {
  const data = shallowRef<T | null>(null)
  const loading = ref(false)
  const error = shallowRef<unknown>(null)
  let running: AbortController | undefined

  /** The new data, or null when the run failed or a later one took its place. */
  async function reload(): Promise<T | null> {
    running?.abort()
    const run = (running = new AbortController())
    loading.value = true
    error.value = null
    if (!keepStale) data.value = null
    try {
      const answer = await loader(run.signal)
      if (running !== run) return null
      data.value = answer
      return answer
    } catch (failure) {
      if (running === run && !run.signal.aborted && !isAbortError(failure)) error.value = failure
      return null
    } finally {
      if (running === run) {
        running = undefined
        loading.value = false
      }
    }
  }

  function abort() {
    running?.abort()
    running = undefined
    loading.value = false
  }

  if (getCurrentScope()) onScopeDispose(abort)
  if (immediate) void reload()

  return { data, loading, error, reload, abort }
}
