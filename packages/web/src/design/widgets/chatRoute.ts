import type { LocationQueryRaw, Router, RouteLocationRaw } from 'vue-router'

const MAX_QUESTION = 2000

/** Where the assistant's chat stands in this app's router. */
export function chatRoute(router: Router, query?: LocationQueryRaw): RouteLocationRaw {
  const name = ['chat', 'fragen'].find((candidate) => router.hasRoute(candidate))
  if (!query) return name ? { name } : '/'
  return name ? { name, query } : { path: '/', query }
}

/** The chat, asking this text at once. */
export const chatRouteWithText = (router: Router, text: string) =>
  chatRoute(router, { q: text.trim().slice(0, MAX_QUESTION) })
