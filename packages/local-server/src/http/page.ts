import type { Context } from 'hono'
import { Refusal } from './refusal'

interface PageRules {
  limit?: number
  maxLimit?: number
  /** The unfiltered list. With it, paging goes on behind an item that has left the filtered one meanwhile. */
  order?: readonly { id: string }[]
}

/** Cuts the page that `limit` and `cursor` of a request ask for out of a whole list. */
export function readPage<Item extends { id: string }>(
  c: Context,
  all: readonly Item[],
  { limit = 30, maxLimit = 500, order = all }: PageRules = {},
) {
  const wanted = Number(c.req.query('limit') ?? limit)
  const size = Number.isFinite(wanted) ? Math.min(Math.max(Math.trunc(wanted), 1), maxLimit) : limit
  const cursor = c.req.query('cursor')
  const shown = cursor ? idsUpTo(order, cursor) : null
  const rest = shown ? all.filter(({ id }) => !shown.has(id)) : all
  const items = rest.slice(0, size)
  return { items, nextCursor: rest.length > size ? items.at(-1)!.id : null }
}

/** The cursor names the last item already shown, so that new items don't shift the next page. */
function idsUpTo(order: readonly { id: string }[], cursor: string): Set<string> {
  const at = order.findIndex(({ id }) => id === cursor)
  if (at < 0) throw new Refusal(400, 'bad_cursor', 'Die Liste hat sich geändert. Bitte lade sie neu.')
  return new Set(order.slice(0, at + 1).map(({ id }) => id))
}
