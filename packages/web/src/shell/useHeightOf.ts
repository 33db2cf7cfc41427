import { onScopeDispose, ref, watch, type Ref } from 'vue'

/** The height of an element in px, for as long as the component lives. */
export function useHeightOf(element: Readonly<Ref<HTMLElement | null>>): Readonly<Ref<number>> {
  const height = ref(0)
  const observer = new ResizeObserver(() => void (height.value = element.value?.offsetHeight ?? 0))
  watch(element, (now, before) => {
    if (before) observer.unobserve(before)
    if (now) observer.observe(now)
  })
  onScopeDispose(() => observer.disconnect())
  return height
}
