import { Hono } from 'hono'
import { currentMembership, membershipId } from '../accounts/accounts'
import { requireAdmin, type Session, type SignedIn } from '../accounts/session'
import { readInput } from '../http/input'
import { forbidden, invalid, notFound } from '../http/refusal'
import type { Server } from '../server'
import { peopleOf } from './adminRoutes'

/** How colleagues reach each other; one record per person and firm. */
export interface PersonSettings {
  id: string
  digestMail: boolean
  standInId: string | null
}

export function peopleRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()
  const settingsOf = (tenantId: string, userId: string): PersonSettings => {
    const id = membershipId(tenantId, userId)
    return records.get('personSettings', id) ?? { id, digestMail: false, standInId: null }
  }
  const mine = ({ tenant, account }: Session) => settingsOf(tenant.id, account.id)
  const describe = ({ digestMail, standInId }: PersonSettings) => ({ digestMail, standInId })

  routes.get('/me/settings', (c) => c.json(describe(mine(c.var.session))))

  routes.put('/me/settings', async (c) => {
    const input = await readInput(c)
    const settings = { ...mine(c.var.session) }
    if (input.has('digestMail')) settings.digestMail = input.flag('digestMail')
    if (input.has('standInId')) {
      settings.standInId = input.optionalText('standInId')
      if (settings.standInId && !currentMembership(server, c.var.session.tenant.id, settings.standInId)) {
        throw invalid('standInId', 'Diese Person gehört nicht zu Deiner Firma.')
      }
    }
    return c.json(describe(records.put('personSettings', settings)))
  })

  routes.get('/stand-ins', (c) => {
    const { tenant } = c.var.session
    const people = peopleOf(server, tenant.id).map(({ account }) => ({
      id: account.id,
      userId: account.id,
      name: account.name,
      standInId: settingsOf(tenant.id, account.id).standInId,
    }))
    return c.json({ items: people })
  })

  routes.put('/:id/stand-in', requireAdmin, async (c) => {
    const { tenant } = c.var.session
    const { id } = colleague(tenant.id, c.req.param('id'))
    const standInId = (await readInput(c)).optionalText('standInId')
    if (standInId) colleague(tenant.id, standInId)
    records.put('personSettings', { ...settingsOf(tenant.id, id), standInId })
    return c.body(null, 204)
  })

  routes.put('/:id/access-until', requireAdmin, async (c) => {
    const { tenant, account } = c.var.session
    const { id, role } = colleague(tenant.id, c.req.param('id'))
    if (id === account.id || role === 'owner') throw forbidden('Dieser Zugang kann nicht befristet werden.')
    records.patch('memberships', membershipId(tenant.id, id), {
      accessUntil: (await readInput(c)).date('until'),
    })
    return c.body(null, 204)
  })

  function colleague(tenantId: string, userId: string) {
    const membership = records.get('memberships', membershipId(tenantId, userId))
    if (!membership) throw notFound('Diese Person gehört nicht zu Deiner Firma.')
    return { id: userId, role: membership.role }
  }

  return routes
}
