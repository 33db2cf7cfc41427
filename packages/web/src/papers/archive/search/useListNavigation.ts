import { computed, nextTick, ref, toValue, type MaybeRefOrGetter } from 'vue'

interface ListNavigationOptions {
  count: MaybeRefOrGetter<number>
  itemId: (index: number) => string
  container: MaybeRefOrGetter<HTMLElement | null | undefined>
  /** Both tell whether they have acted; if not, the key is left to the field. */
  onEnter: (index: number) => boolean
  onEscape: () => boolean
}

/** Steers a list from a text field, which keeps the focus. */
export function useListNavigation({ count, itemId, container, onEnter, onEscape }: ListNavigationOptions) {
  /** -1: none. */
  const active = ref(-1)
  const activeId = computed(() =>
    active.value >= 0 && active.value < toValue(count) ? itemId(active.value) : undefined,
  )

  async function move(step: number) {
    active.value = Math.min(toValue(count) - 1, Math.max(0, active.value + step))
    await nextTick()
    if (activeId.value)
      toValue(container)?.querySelector(`#${activeId.value}`)?.scrollIntoView({ block: 'nearest' })
  }

  function actOn(key: string) {
    if (key === 'Enter') return onEnter(active.value)
    if (key === 'Escape') return onEscape()
    if (key !== 'ArrowDown' && key !== 'ArrowUp') return false
    void move(key === 'ArrowDown' ? 1 : -1)
    return true
  }

  function onKeydown(event: KeyboardEvent) {
    if (!event.isComposing && actOn(event.key)) event.preventDefault()
  }

  return { active, activeId, move, onKeydown }
}
