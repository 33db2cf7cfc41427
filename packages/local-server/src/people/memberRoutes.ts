/*
 * Lists the members of the firm and lets administrators change a role or remove somebody. Reading
 * needs no administrator, but the list is narrowed to colleagues the caller knows, and canManage
 * tells the client whether the changing routes are open to it. Both of those pass requireAdmin
 * before their own checks run.
 */
import { assignableRoleOptions, memberRoleLabel } from '@vandrel/shared'
import type { FirmMember } from '@vandrel/shared/wire/people'
import type { Session } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { isAdminRole, memberships } from '../core/tenants'
import { leaveGroups } from '../groups/groups'
import { readInput } from '../http/input'
import { forbidden } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { colleaguesOf, findColleague, isKnownTo, managedColleague, type Colleague } from './colleagues'
import { passOnWork } from './handover'
import { removeColleague } from './removeColleague'

/**
 * isMe depends on who asks, so the same colleague yields different records for different sessions.
 */
const describe = (session: Session, { account, membership }: Colleague): FirmMember => ({
  userId: account.id,
  name: account.name,
  email: account.email,
  role: membership.role,
  isMe: account.id === session.account.id,
})

export function memberRoutes(api: Api) {
  api.get('/members', (c) => {
    const { session } = c.var
    const items = colleaguesOf(session)
      .filter(isKnownTo(session))
      .map((colleague) => describe(session, colleague))
    return c.json({ items, canManage: isAdminRole(session.role) })
  })

  api.patch('/members/:id', requireAdmin, async (c) => {
    const { session } = c.var
    const role = (await readInput(c)).oneOf('role', ['owner', 'admin', 'member', 'guest'])
    const { account, membership } = managedColleague(session, c.req.param('id'))
    // Being an administrator is not enough for each role: an admin who sends 'owner' finds no
    // matching option and gets a 403 before anything is logged or written.
    if (!assignableRoleOptions(session.role).some(({ value }) => value === role)) {
      throw forbidden('Inhaber ernennen können nur Inhaber.')
    }
    logged(session, `${account.name} ist jetzt ${memberRoleLabel(role)}`, () => {
      // A new guest keeps neither open work nor groups; the work goes to whoever makes the change,
      // not to a chosen successor.
      if (role === 'guest') {
        passOnWork(session, account.id, session.account.id)
        leaveGroups(session, account.id)
      }
      // An owner's access never ends by itself.
      memberships(session.server).patch(membership.id, {
        role,
        ...(role === 'owner' && { accessUntil: null }),
      })
    })
    // Looked up anew, so that the answer shows the role after the patch and not the membership
    // fetched before it.
    return c.json(describe(session, findColleague(session, account.id)))
  })

  api.delete('/members/:id', requireAdmin, (c) => {
    removeColleague(c.var.session, c.req.param('id'))
    return c.body(null, 204)
  })
}
