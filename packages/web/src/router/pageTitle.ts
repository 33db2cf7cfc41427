import { watch } from 'vue'
import { useRoute } from 'vue-router'

/** What sentences about the assistant call him. */
export const assistantName = 'Vandrel'

/** The title of the shown screen in the browser's tab and history. */
export function setPageTitle(title?: string | null) {
  document.title = title ? `${title} – Vandrel` : 'Vandrel'
}

/** For a screen whose title depends on what it shows. */
export function usePageTitle(title: () => string) {
  const route = useRoute()
  // The router sets the route's title after every navigation, also when only the query has changed.
  watch([title, () => route.fullPath], ([text]) => setPageTitle(text), { immediate: true, flush: 'post' })
}
