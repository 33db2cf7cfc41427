import type { RouteRecordNormalized, RouteLocationRaw, Router } from 'vue-router'

type ScreenLoader = () => Promise<unknown>

/** A component may be a function, too; it then carries a mark that a plain loader lacks. */
const isLoader = (component: unknown): component is ScreenLoader =>
  typeof component === 'function' && !['displayName', 'props', '__vccOpts'].some((mark) => mark in component)

/** The lazily loaded screens of these routes, each once. */
export function lazyRouteComponents(
  records: readonly Pick<RouteRecordNormalized, 'components'>[],
): ScreenLoader[] {
  return [...new Set(records.flatMap((record) => Object.values(record.components ?? {})).filter(isLoader))]
}

const started = new Set<ScreenLoader>()

/** Starts loading the code of a target's screen; gives how many loads it started. */
export function prefetchRoute(router: Router, target: RouteLocationRaw): number {
  let records: readonly RouteRecordNormalized[]
  try {
    records = router.resolve(target).matched
  } catch {
    return 0
  }
  const fresh = lazyRouteComponents(records).filter((load) => !started.has(load))
  for (const load of fresh) {
    started.add(load)
    // A failed load may be tried again by the next hover or by the navigation itself.
    void Promise.resolve()
      .then(load)
      .catch(() => started.delete(load))
  }
  return fresh.length
}

/** For `v-on`: the code of a screen is on its way before the finger has lifted. */
export function prefetchHandlers(router: Router, target: RouteLocationRaw) {
  const prefetch = () => void prefetchRoute(router, target)
  return { pointerenter: prefetch, focus: prefetch, touchstartPassive: prefetch }
}
