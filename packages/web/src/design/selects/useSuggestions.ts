import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { normalizeOptions, optionFilter, type SelectOption } from './selectOption'

export type Suggestions =
  | readonly (SelectOption | string)[]
  | ((text: string) => Promise<readonly SelectOption[]> | readonly SelectOption[])

export interface SuggestionSettings {
  text: string
  suggestions?: Suggestions
  minChars: number
  debounce: number
}

/** What fits a typed text: from a list at once, or from a search of which only the latest answer counts. */
export function useSuggestions(settings: () => SuggestionSettings) {
  const results = shallowRef<readonly SelectOption[]>([])
  const isLoading = ref(false)
  let latest = 0
  let searchedText: string | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const isTooShort = (text: string) => text.trim().length < settings().minChars

  const source = computed(() => settings().suggestions) // stays the same while the text changes
  const filterList = computed(() =>
    typeof source.value === 'function' ? null : optionFilter(normalizeOptions(source.value ?? [])),
  )

  const found = computed(() => {
    const { text } = settings()
    if (isTooShort(text)) return []
    if (!filterList.value) return results.value
    const fitting = filterList.value(text)
    return fitting.length === 1 && fitting[0]!.label === text ? [] : fitting
  })

  async function search(text: string) {
    timer = undefined
    const { suggestions } = settings()
    if (typeof suggestions !== 'function') return
    const own = ++latest
    searchedText = text
    isLoading.value = true
    let answer: readonly SelectOption[] = []
    try {
      answer = await suggestions(text)
    } catch (error) {
      reportUnless(error, isKnownFailure) // no suggestions then: the field can still be filled in
    }
    if (own !== latest) return
    results.value = answer
    // With the next search on its way, an empty answer must not close the list: that one could not open it again.
    isLoading.value = timer !== undefined
  }

  function searchSoon(text = settings().text) {
    clearTimeout(timer)
    timer = undefined
    const { suggestions, debounce } = settings()
    if (typeof suggestions !== 'function') return
    if (isTooShort(text)) {
      latest += 1 // what is on its way comes too late
      searchedText = undefined
      results.value = []
      isLoading.value = false
    } else {
      timer = setTimeout(() => void search(text), debounce)
    }
  }

  function searchIfNew() {
    if (settings().text !== searchedText) searchSoon()
  }

  onScopeDispose(() => {
    clearTimeout(timer)
    latest += 1
  })

  return { found, isLoading, searchSoon, searchIfNew }
}
