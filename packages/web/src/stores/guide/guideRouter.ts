import { isChatPath } from '@/platform/links'

/** The guide's way to the router, which lies above the stores. */
export interface GuideRouter {
  path: () => string
  /** Never fails. */
  navigate: (route: string) => Promise<unknown>
}

let bridge: GuideRouter | null = null

export function setGuideRouter(next: GuideRouter | null) {
  bridge = next
}

export const guideRouter = () => bridge

/** Leads to a route, unless the user is there already. Every conversation counts as `/`. */
export async function goToRoute(route: string | undefined): Promise<void> {
  if (!route || !bridge) return
  const isReached = route === '/' ? isChatPath(bridge.path()) : bridge.path() === route
  if (!isReached) await bridge.navigate(route)
}
