import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { debounce } from '@/platform/debounce'

/** A sheet's search field: it is empty and searches at every opening, and whenever the typing pauses. A blank text asks for all. */
export function useSheetSearch<Found>(
  isOpen: Ref<boolean>,
  search: (query: string | undefined, signal: AbortSignal) => Promise<Found>,
  pauseMs: number,
) {
  const text = ref('')
  const {
    data: found,
    loading,
    error,
    reload,
  } = useAsyncLoad((signal) => search(text.value.trim() || undefined, signal), { immediate: false })
  const searchSoon = debounce(reload, pauseMs)
  onScopeDispose(searchSoon.cancel)

  async function startAfresh() {
    text.value = ''
    searchSoon.cancel()
    await reload()
  }

  watch(text, () => searchSoon(), { flush: 'sync' })
  watch(isOpen, (open) => (open ? startAfresh() : undefined), { immediate: true })

  return { text, found, loading, error }
}
