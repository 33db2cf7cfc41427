import type { Subject } from '../core/subject'
import { isAdminRole } from '../core/tenants'
import { adminRoutes } from './adminRoutes'
import { colleaguesOf } from './colleagues'
import { peopleRoutes } from './peopleRoutes'

export default {
  guestsMayWrite: ['/people/me'],
  openDuringSetup: ['/people/me'],

  routes(api, server) {
    peopleRoutes(api)
    adminRoutes(api, server)

    api.get('/members', (c) => {
      const { session } = c.var
      const items = colleaguesOf(session).map(({ account: { id, name, email }, membership: { role } }) => ({
        userId: id,
        name,
        email,
        role,
        isMe: id === session.account.id,
      }))
      return c.json({ items, canManage: isAdminRole(session.role) })
    })
  },
} satisfies Subject
