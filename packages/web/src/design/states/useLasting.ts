import { readonly, ref, watch, type Ref } from 'vue'

/** Whether a state has held for `ms`. One that is over sooner is not worth a word. */
export function useLasting(holds: () => boolean, ms: number): Readonly<Ref<boolean>> {
  const isLasting = ref(false)
  watch(
    holds,
    (isHolding, _former, onCleanup) => {
      isLasting.value = false
      if (!isHolding) return
      const timer = setTimeout(() => (isLasting.value = true), ms)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  return readonly(isLasting)
}
