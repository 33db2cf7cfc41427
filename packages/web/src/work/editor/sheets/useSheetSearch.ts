import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { debounce } from '@/platform/debounce'

/** A sheet's search field: it searches at every opening, and whenever the typing pauses. A blank text asks for all. */
export function useSheetSearch<Found>(
  isOpen: Ref<boolean>,
  search: (query: string | undefined, signal: AbortSignal) => Promise<Found[]>,
  pauseMs: number,
) {
  const text = ref('')
  const {
    data: found,
    error,
    reload,
  } = useAsyncLoad((signal) => search(text.value.trim() || undefined, signal), { immediate: false })
  const searchSoon = debounce(reload, pauseMs)
  onScopeDispose(searchSoon.cancel)

  watch(text, () => searchSoon())
  watch(isOpen, (open) => (open ? reload() : undefined), { immediate: true })

  return { text, found, error }
}
