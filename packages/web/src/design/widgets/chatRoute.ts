import type { Router, RouteLocationRaw } from 'vue-router'

/** Where the assistant's chat stands in this app's router. */
export function chatRoute(router: Router): RouteLocationRaw {
  const name = ['chat', 'fragen'].find((candidate) => router.hasRoute(candidate))
  return name ? { name } : '/'
}
