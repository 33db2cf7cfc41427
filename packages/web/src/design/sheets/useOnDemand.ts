import { ref, shallowRef, watch, type Component } from 'vue'
import { loadOnDemand } from './lazySheet'

/** A component whose code is fetched when it is first wanted, and kept. After a failure the next wish tries again. */
export function useOnDemand<Loaded extends Component>(
  load: () => Promise<{ default: Loaded }>,
  isWanted: () => boolean,
  /** Takes the wish back when the code could not be had. */
  giveUp?: () => void,
) {
  const component = shallowRef<Loaded>()
  const isLoading = ref(false)

  async function fetchComponent() {
    isLoading.value = true
    try {
      component.value = await loadOnDemand(load)
      if (!component.value) giveUp?.()
    } finally {
      isLoading.value = false
    }
  }
  watch(
    isWanted,
    (wanted) => (wanted && !component.value && !isLoading.value ? fetchComponent() : undefined),
    {
      immediate: true,
    },
  )

  return { component, isLoading }
}
