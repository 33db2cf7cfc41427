import { listSearch, searchableText, type MentionKind } from '@vandrel/shared'
import { computed, onScopeDispose, ref, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { isApiError } from '@/api/errors'
import { reportUnless } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { toMentionGroups, type MentionCandidate, type MentionGroup } from './mentionCandidates'
import type { MentionItem } from '@vandrel/shared/wire/mentions'
import { mentionsApi } from '@/api/tables/mentionsApi'

export interface MentionSearchOptions {
  /** Null while nothing is being written. */
  query: MaybeRefOrGetter<string | null | undefined>
  kinds?: readonly MentionKind[]
  /** Leaves out what it is true for. */
  skip?: (item: MentionItem) => boolean
  delayMs?: number
  /** Groups of the host, shown before those of the server. */
  local?: (query: string) => MentionGroup[]
}

/** What stays until the next answer: a quick Enter must not link a hit that no longer fits what is typed. */
function stillFitting(groups: readonly MentionGroup[], text: string): MentionGroup[] {
  const isMeant = listSearch(text)
  return groups
    .map((group) => ({
      ...group,
      items: group.items.filter(({ label, hint }) => isMeant(searchableText(`${label} ${hint ?? ''}`))),
    }))
    .filter(({ items }) => items.length > 0)
}

/** Finds what can be mentioned while the user writes, and moves among the candidates by keys. */
export function useMentionSearch({ query, kinds, skip, delayMs = 160, local }: MentionSearchOptions) {
  const found = shallowRef<MentionGroup[]>([])
  const loading = ref(false)
  const active = ref(0)
  let held: (() => void) | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const searches = latest()

  function cancel() {
    clearTimeout(timer)
    searches.cancel()
  }

  async function search(text: string) {
    const run = searches.start()
    let groups: MentionGroup[] = []
    try {
      groups = toMentionGroups((await mentionsApi.search(text, kinds, run.signal)).groups, skip)
    } catch (error) {
      reportUnless(error, isApiError) // nothing found then; the host's own candidates stay.
    }
    if (!run.isCurrent()) return
    // What was moved to stays chosen; else Enter would take whatever has come into its place.
    const chosen = active.value > 0 && current.value?.key
    found.value = groups
    const place = flat.value.findIndex(({ key }) => key === chosen)
    active.value = Math.max(0, place)
    loading.value = false
    held?.()
  }

  watch(
    () => toValue(query) ?? null,
    (text) => {
      active.value = 0
      held = undefined
      cancel()
      loading.value = text !== null
      found.value = text === null ? [] : stillFitting(found.value, text)
      if (text !== null) timer = setTimeout(() => void search(text.trim()), delayMs)
    },
    { immediate: true },
  )
  onScopeDispose(cancel)

  const groups = computed(() => {
    const text = toValue(query)
    if (text == null) return []
    return [...(local?.(text).filter((group) => group.items.length > 0) ?? []), ...found.value]
  })
  const flat = computed(() => groups.value.flatMap((group) => group.items))
  const open = computed(() => toValue(query) != null && (flat.value.length > 0 || loading.value))
  const activeIndex = () => Math.min(active.value, flat.value.length - 1)
  const current = computed(() => flat.value[activeIndex()])

  /** True when the key was one of the picker's own. */
  function onKey(event: KeyboardEvent, pick: (candidate: MentionCandidate) => void, close: () => void) {
    if (toValue(query) == null || event.isComposing) return false
    const { key } = event
    const count = flat.value.length
    if ((key === 'ArrowDown' || key === 'ArrowUp') && count > 0) {
      active.value = (activeIndex() + (key === 'ArrowDown' ? 1 : -1) + count) % count
    } else if ((key === 'Enter' || key === 'Tab') && current.value) {
      pick(current.value)
    } else if (key === 'Escape') {
      event.stopPropagation() // the sheet around the field stays open
      close()
    } else {
      return false
    }
    event.preventDefault()
    return true
  }

  /**
   * Keeps an Enter until the hits are there: it may be meant for them, and would send half a sentence. A second one, and
   * one behind further words, is meant for the text.
   */
  function holdEnter(press: () => void) {
    const isForHits = !held && loading.value && !/\s/.test(toValue(query) ?? '')
    held = isForHits ? press : undefined
    return isForHits
  }

  return { groups, flat, open, loading, active, current, onKey, holdEnter }
}
