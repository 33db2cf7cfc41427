import { getCurrentScope, onScopeDispose, ref, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { askAnew, hasChangedSince, onOvertaken } from '@/api/changes'
import { isAbortError, isApiError, isHiddenFromUser, isKnownFailure, isUnreached } from '@/api/errors'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'

interface AsyncLoadOptions<T> {
  /** Start at once. */
  immediate?: boolean
  /** Keep what is shown while new data comes. */
  keepStale?: boolean
  /** What the data belongs to: an id, or a list of them. A change empties the data and, if `immediate`, loads anew. */
  key?: MaybeRefOrGetter<unknown>
  /**
   * Follow a faster colleague. Not where the user's own work begins anew with the data, nor where it is asked for by a
   * POST: one that gets no answer makes all look again, and would be repeated for ever.
   */
  looksAgain?: boolean
  /** When it follows: at once, unless what is out of sight can wait. */
  lookWhen?: (look: () => unknown) => unknown
  /** What the device keeps of the data. It shows while nothing else does and the line keeps everybody waiting. */
  copy?: () => T | null | Promise<T | null>
}

/** A load that was only to see what a colleague has changed: without an answer, what is shown may still be true. */
const saysNothing = (failure: unknown) =>
  isUnreached(failure) || (isApiError(failure) && failure.status >= 500)

/**
 * Loads data of which only the latest run counts, in whatever order the answers arrive. When a write is refused since
 * somebody else was faster, what is shown loads anew by itself, in place.
 */
export function useAsyncLoad<T>(
  loader: (signal: AbortSignal) => Promise<T>,
  {
    immediate = true,
    keepStale = true,
    looksAgain = true,
    lookWhen = (look) => look(),
    key,
    copy,
  }: AsyncLoadOptions<T> = {},
) {
  const data = shallowRef<T | null>(null)
  const loading = ref(false)
  const error = shallowRef<unknown>(null)
  const runs = latest()
  /** When the load that is shown began, and the latest one; null while there is none. */
  let shownSince: number | null = null
  let askedSince: number | null = null
  /** The latest run for the record that is shown. The next record gets an object of its own. */
  let asked: { latest?: Promise<T | null> } = {}

  async function runOnce(isQuiet: boolean): Promise<T | null> {
    const run = runs.start()
    askedSince = Date.now()
    if (!isQuiet) {
      loading.value = true
      error.value = null
      if (!keepStale) data.value = null
    }
    try {
      const show = (kept: T) => run.isCurrent() && (data.value ??= kept)
      const { answer, since } = await askAnew(
        () => (copy ? withCopyMeanwhile(loader(run.signal), copy, show) : loader(run.signal)),
        () => looksAgain && run.isCurrent() && shownSince !== null,
      )
      if (!run.isCurrent()) return null
      data.value = answer
      error.value = null
      shownSince = since
      return answer
    } catch (failure) {
      const isNews = !isAbortError(failure) && !(isQuiet && saysNothing(failure))
      if (run.isCurrent() && isNews) error.value = failure
      if (run.isCurrent() && isHiddenFromUser(failure)) data.value = null // one's rights have changed meanwhile
      reportUnless(failure, isKnownFailure)
      return null
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  /** Whoever awaits a run whose place a later one takes gets the answer of that one. */
  async function load(isQuiet: boolean) {
    const own = asked
    let awaited = (own.latest = runOnce(isQuiet))
    let answer = await awaited
    while (own.latest !== awaited) answer = await (awaited = own.latest)
    return answer
  }

  /** The new data, or null when the latest run failed or was aborted. */
  const reload = () => load(false)

  /** The same unasked, from time to time: on a dead line, what is shown stays as it is. */
  const refresh = () => load(!loading.value)

  function abort() {
    runs.cancel()
    asked = {}
    loading.value = false
  }

  // Quietly: a skeleton in between would make the screen jump under the user's finger.
  function lookAgain() {
    // An answer on its way may be older, too, and a screen that was opened on a dead line has nothing yet.
    const since = loading.value || saysNothing(error.value) ? askedSince : shownSince
    return since !== null && hasChangedSince(since) ? refresh() : undefined
  }
  if (looksAgain) onOvertaken(() => lookWhen(lookAgain))

  if (key !== undefined) {
    watch(
      () => JSON.stringify(toValue(key)),
      () => {
        abort()
        data.value = error.value = shownSince = null
        if (immediate) void reload()
      },
    )
  }
  if (getCurrentScope()) onScopeDispose(abort)
  if (immediate) void reload()

  return { data, loading, error, reload, refresh, abort }
}
