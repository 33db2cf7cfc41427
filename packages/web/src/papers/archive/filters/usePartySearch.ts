/*
 * Searches parties by name while the user types. `search` waits for a rest in typing, `startOver`
 * loads the full list at once, and both end in the same `reload`, which reads `text` when it runs.
 */
import { computed, onScopeDispose, ref } from 'vue'
import { errorMessage } from '@/api/errors'
import { api } from '@/api/tables/api'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { debounce } from '@/platform/debounce'

const TYPING_REST_MS = 220

/** The parties that a list can be narrowed to, those with the most documents first. */
export function usePartySearch() {
  const text = ref('')
  const { data, loading, error, reload } = useAsyncLoad(
    (signal) => api.parties.list(text.value.trim() || undefined, signal),
    { immediate: false },
  )
  const reloadAfterRest = debounce(() => void reload(), TYPING_REST_MS)
  // Drops a waiting search when the owner goes away, so that no request starts afterwards.
  onScopeDispose(reloadAfterRest.cancel)

  function search(typed: string) {
    text.value = typed
    reloadAfterRest()
  }

  function startOver() {
    text.value = ''
    // Without this, a search still waiting would load the same list a second time.
    reloadAfterRest.cancel()
    void reload()
  }

  // Equal counts are ordered by name; sorting a copy leaves `data` untouched.
  const parties = computed(() =>
    (data.value ?? []).toSorted(
      (one, other) => other.documentCount - one.documentCount || one.name.localeCompare(other.name, 'de'),
    ),
  )
  const failure = computed(() => (error.value ? errorMessage(error.value) : null))

  return { text, parties, loading, failure, search, startOver }
}
