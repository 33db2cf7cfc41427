import { ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { onSessionEnd } from '@/api/session'
import { latest } from '@/platform/latest'
import { loadFailure } from './pagedLists'

/**
 * Loads a list once, and again only when forced. A call during a load sends nothing. A failure keeps what is shown and
 * gives the sentence for it. `reset` empties what `take` has filled, when the session ends.
 */
export function listLoad<Answer>(
  ask: (signal: AbortSignal) => Promise<Answer>,
  take: (answer: Answer) => void,
  reset: () => void,
) {
  const loading = ref(false)
  const loaded = ref(false)
  const error = ref<string | null>(null)
  const loads = latest()
  let isOutdated = false

  async function load(force = false) {
    onOvertaken(lookAgain)
    if (loading.value || (loaded.value && !force)) return
    const run = loads.start()
    loading.value = true
    error.value = null
    try {
      let answer: Answer
      do {
        isOutdated = false
        answer = await ask(run.signal)
      } while (isOutdated && run.isCurrent())
      if (!run.isCurrent()) return
      take(answer)
      loaded.value = true
    } catch (failure) {
      if (run.isCurrent()) error.value = loadFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  function lookAgain() {
    outdate()
    return load(true)
  }

  /** Call it after each write: the answer of a load that began earlier would show the old state, so it asks again. */
  function outdate() {
    isOutdated = true
  }

  onSessionEnd(() => {
    loads.cancel()
    loading.value = loaded.value = false
    error.value = null
    reset()
  })

  return { loading, loaded, error, load, outdate }
}
