/*
 * Serves the keys that programs use to reach a firm or one person's data, and mounts the webhook
 * routes beside them. Both kinds of key run through the same two helpers, which differ only in the
 * table they are handed: one per firm, open to admins, and one per user. A row holds the visible
 * prefix, while the full secret passes through once, from issuing to the answer.
 */
import { randomUUID } from 'node:crypto'
import type { AccessToken } from '@vandrel/shared/wire/connectors'
import type { ApiKey } from '@vandrel/shared/wire/integrations'
import { everybody, firmTable, userTable, type Session } from '../core/session'
import { requireAdmin, type Api, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { logged } from '../protection/auditChain'
import type { Rows } from '../storage/rows'
import { endSecret, issueSecret } from './secrets'
import { webhookRoutes } from './webhooks'

const NAME = { label: 'Der Name', max: 60 }

const missing = 'Diesen Schlüssel gibt es nicht mehr.'
const apiKeys = firmTable<ApiKey>('apiKeys', { missing, visibleTo: everybody })
const accessTokens = userTable<AccessToken>('accessTokens', { missing })

type Key = ApiKey | AccessToken

function addKey<Row extends Key>(
  session: Session,
  keys: Rows<Row>,
  values: Omit<Row, 'id' | 'prefix' | 'lastUsedAt' | 'revokedAt'>,
) {
  return logged(session, `Zugang „${values.name}“ angelegt`, () => {
    // The id comes first because the secret is issued under it, and revoking later finds the
    // secret by the same id.
    const id = randomUUID()
    const { secret, prefix } = issueSecret(session, id)
    const key = keys.put({ ...values, id, prefix, lastUsedAt: null, revokedAt: null } as unknown as Row)
    return { key, secret }
  })
}

/** A key that has ended stays in the list. */
function revokeKey<Row extends Key>(session: Session, keys: Rows<Row>, id: string): Readonly<Row> {
  const key = keys.require(id)
  // An ended key returns as it is, so repeating the call keeps the first time and adds no second
  // log entry.
  if (key.revokedAt) return key
  return logged(session, `Zugang „${key.name}“ zurückgezogen`, () => {
    // The secret ends here; the row only gets its time, so name and prefix stay readable in the
    // list.
    endSecret(session, id)
    return keys.patch(id, { revokedAt: new Date().toISOString() } as Partial<Row>)
  })
}

function apiKeyRoutes(api: Api) {
  api.get('/api-keys', requireAdmin, (c) => c.json({ items: apiKeys(c.var.session).list().reverse() }))
  api.post('/api-keys', requireAdmin, async (c) => {
    const input = await readInput(c)
    const [name, scope] = [input.text('name', NAME), input.oneOf('scope', ['read', 'upload'])]
    return c.json(addKey(c.var.session, apiKeys(c.var.session), { name, scope }), 201)
  })
  api.post('/api-keys/:id/revoke', requireAdmin, (c) =>
    c.json(revokeKey(c.var.session, apiKeys(c.var.session), c.req.param('id'))),
  )
}

/**
 * No admin check is needed here: the table is opened with the caller's session and holds that
 * person's tokens.
 */
function accessTokenRoutes(api: Api) {
  api.get('/me/access-tokens', (c) => c.json({ items: accessTokens(c.var.session).list().reverse() }))
  api.post('/me/access-tokens', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const [name, purpose] = [input.text('name', NAME), input.oneOf('purpose', ['mcp', 'outlook'])]
    const createdAt = new Date().toISOString()
    return c.json(addKey(session, accessTokens(session), { name, purpose, createdAt }), 201)
  })
  api.post('/me/access-tokens/:id/revoke', (c) =>
    c.json(revokeKey(c.var.session, accessTokens(c.var.session), c.req.param('id'))),
  )
}

export default {
  routes(api) {
    apiKeyRoutes(api)
    accessTokenRoutes(api)
    webhookRoutes(api)
  },
  guestsMayWrite: ['/me/access-tokens'],
} satisfies Subject
