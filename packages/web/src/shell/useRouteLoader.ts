import { onScopeDispose, readonly, ref, type Ref } from 'vue'
import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'

/** Whether a navigation takes so long that the user should see something move. */
export function useRouteLoader(
  router: Router,
  delay = 280,
): { pending: Readonly<Ref<boolean>>; stop: () => void } {
  const pending = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  const settle = () => {
    clearTimeout(timer)
    pending.value = false
  }
  const releases = [
    router.beforeEach(() => {
      settle()
      timer = setTimeout(() => void (pending.value = true), delay)
    }),
    router.afterEach((_to, _from, failure) => {
      // One that gave way to a newer navigation must not hide the newer one's loader.
      if (!isNavigationFailure(failure, NavigationFailureType.cancelled)) settle()
    }),
    router.onError(settle),
  ]
  const stop = () => {
    settle()
    for (const release of releases) release()
  }
  return { pending: readonly(pending), stop }
}

/** The same for a component: it ends with it. */
export function useRoutePending(router: Router) {
  const { pending, stop } = useRouteLoader(router)
  onScopeDispose(stop)
  return pending
}
