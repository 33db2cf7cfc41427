/*
 * Shows which industry packs a firm has applied and lets an admin add one to the list on the
 * tenant record.
 */
import { Hono } from 'hono'
import { PACK_IDS, PACK_LABELS, type PackId } from '@vandrel/shared'
import { requireAdmin, type SignedIn } from '../accounts/session'
import { notFound } from '../http/refusal'
import type { Server } from '../server'

export function packRoutes({ records }: Server) {
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => {
    const { packs } = c.var.session.tenant
    const items = PACK_IDS.map((id) => ({ id, name: PACK_LABELS[id], applied: packs.includes(id) }))
    return c.json({ items, applied: packs })
  })

  routes.post('/:id/apply', requireAdmin, (c) => {
    const id = c.req.param('id') as PackId
    // The cast above proves nothing; this check does.
    if (!PACK_IDS.includes(id)) throw notFound('Dieses Branchenpaket gibt es nicht.')
    const { tenant } = c.var.session
    // The set keeps a pack applied twice from being listed twice, and earlier packs keep their
    // order.
    const packs = [...new Set([...tenant.packs, id])]
    records.patch('tenants', tenant.id, { packs })
    return c.json({ applied: packs })
  })

  return routes
}
