import { createHash, randomBytes } from 'node:crypto'
import type { CalendarFeedLink } from '@vandrel/shared/wire/calendar'
import { serverTable, type Server } from '../core/server'
import { sessionOf, together, type Session } from '../core/session'
import { notFound } from '../http/refusal'

interface StoredFeed {
  /** The hash of the token: whoever reads the server's data can't subscribe with it. */
  id: string
  tenantId: string
  userId: string
  caseId: string | null
  createdAt: string
  lastUsedAt: string | null
}

const feeds = serverTable<StoredFeed>('calendarFeeds')
const hashOf = (token: string) => createHash('sha256').update(token).digest('hex')

const feedOf = ({ server, tenant, account }: Session, caseId: string | null) =>
  feeds(server).find(
    (feed) => feed.tenantId === tenant.id && feed.userId === account.id && feed.caseId === caseId,
  )

export function describeFeed(session: Session, caseId: string | null): CalendarFeedLink {
  const feed = feedOf(session, caseId)
  return { active: !!feed, createdAt: feed?.createdAt ?? null, lastUsedAt: feed?.lastUsedAt ?? null }
}

export function endFeed(session: Session, caseId: string | null) {
  const feed = feedOf(session, caseId)
  if (feed) feeds(session.server).remove(feed.id)
}

/** Ends the former link. The token is told here and never again. */
export function renewFeed(session: Session, caseId: string | null): string {
  const token = randomBytes(24).toString('base64url')
  together(session, () => {
    endFeed(session, caseId)
    feeds(session.server).put({
      id: hashOf(token),
      tenantId: session.tenant.id,
      userId: session.account.id,
      caseId,
      createdAt: new Date().toISOString(),
      lastUsedAt: null,
    })
  })
  return token
}

/** A link shows what its maker may see today, and nothing once they have left the firm. */
export function openFeed(server: Server, token: string): { maker: Session; caseId: string | null } {
  const feed = feeds(server).get(hashOf(token))
  const maker = feed && sessionOf(server, feed.tenantId, feed.userId)
  if (!maker) throw notFound('Dieser Link ist nicht (mehr) gültig.')
  feeds(server).patch(feed.id, { lastUsedAt: new Date().toISOString() })
  return { maker, caseId: feed.caseId }
}
