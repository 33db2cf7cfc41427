import type { Context } from 'hono'
import { Refusal } from './refusal'

const LIMIT = 30
const MAX_LIMIT = 500

/** Cuts the page that `limit` and `cursor` of a request ask for out of a whole list. */
export function readPage<Item extends { id: string }>(c: Context, all: readonly Item[], limit = LIMIT) {
  const wanted = Number(c.req.query('limit') ?? limit)
  const size = Number.isFinite(wanted) ? Math.min(Math.max(Math.trunc(wanted), 1), MAX_LIMIT) : limit
  const start = c.req.query('cursor') ? positionAfter(all, c.req.query('cursor')!) : 0
  const items = all.slice(start, start + size)
  const last = items.at(-1)
  return { items, nextCursor: last && start + size < all.length ? last.id : null }
}

/** The cursor names the last item already shown, so that new items don't shift the next page. */
function positionAfter(all: readonly { id: string }[], cursor: string): number {
  const at = all.findIndex(({ id }) => id === cursor)
  if (at < 0) throw new Refusal(400, 'bad_cursor', 'Die Liste hat sich geändert. Bitte lade sie neu.')
  return at + 1
}
