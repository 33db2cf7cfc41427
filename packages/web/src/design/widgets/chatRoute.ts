import type { ChatContext } from '@vandrel/shared/wire/conversations'
import type { LocationQueryRaw, Router, RouteLocationRaw } from 'vue-router'

/** The longest question. The chat leaves one that is longer to its composer, for the user to shorten. */
export const ASK_PREFILL_MAX = 2000
/** How many documents a question can be about. */
export const MOST_CONTEXT_DOCUMENTS = 10

/** Where the assistant's chat stands in this app's router. */
export function chatRoute(router: Router, query?: LocationQueryRaw): RouteLocationRaw {
  const name = ['chat', 'fragen'].find((candidate) => router.hasRoute(candidate))
  if (!query) return name ? { name } : '/'
  return name ? { name, query } : { path: '/', query }
}

/** The chat, asking this text at once. */
export const chatRouteWithText = (router: Router, text: string) => chatRouteWithQuestion(router, text)

function contextQuery({ documentIds = [], folderId, caseId }: ChatContext): LocationQueryRaw {
  const doc = documentIds.filter(Boolean).slice(0, MOST_CONTEXT_DOCUMENTS)
  return {
    ...(doc.length > 0 && { doc }),
    ...(folderId && { folder: folderId }),
    ...(caseId && { case: caseId }),
  }
}

/** The chat, asking about a subject. The question is led by its title, unless it names it already. */
export function chatRouteWithQuestion(
  router: Router,
  text: string,
  context?: ChatContext | null,
  title?: string | null,
): RouteLocationRaw {
  const question = text.trim()
  const subject = title?.trim() ?? ''
  const isNamed = question.toLowerCase().includes(subject.toLowerCase())
  const q = isNamed ? question : `Zu „${subject}“: ${question}`
  return chatRoute(router, { q, ...contextQuery(context ?? {}) })
}
