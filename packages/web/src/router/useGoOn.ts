import { onScopeDispose } from 'vue'
import { useRouter, type RouteLocationRaw } from 'vue-router'

/** Opens what a work that took its time has made, unless the person has left the place meanwhile. */
export function useGoOn(): (to: RouteLocationRaw) => Promise<void> {
  const router = useRouter()
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))
  return async (to) => {
    if (!hasLeft) await router.push(to)
  }
}
