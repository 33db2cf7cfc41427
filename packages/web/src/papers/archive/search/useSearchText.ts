import { ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { SEARCH_TEXT_MAX } from '@/stores/documents/archiveFilters'

/** The text of the search field, which the address carries as `q`. */
export function useSearchText() {
  const route = useRoute()
  const router = useRouter()

  const inRoute = () => (typeof route.query.q === 'string' ? route.query.q : '')
  const text = ref(inRoute().slice(0, SEARCH_TEXT_MAX))
  /** Arrives a moment later, when the user may have typed on. */
  let written: string | null = null

  function writeToRoute() {
    if (route.name !== 'suche' || text.value === inRoute()) return
    written = text.value
    void router.replace({ name: 'suche', query: written ? { q: written } : {} })
  }

  watch(inRoute, (q) => {
    if (route.name === 'suche' && q !== written) text.value = q.slice(0, SEARCH_TEXT_MAX)
    written = null
  })

  return { text, writeToRoute }
}
