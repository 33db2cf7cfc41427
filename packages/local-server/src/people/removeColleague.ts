import type { Session } from '../core/session'
import { accounts, memberships } from '../core/tenants'
import { leaveGroups } from '../groups/groups'
import { logged } from '../protection/auditChain'
import { managedColleague } from './colleagues'
import { passOnUnseen } from './handover'

/**
 * Takes the person out of the firm; what they have open there ends with their next request. What nobody else could
 * find passes to whoever removes them.
 */
export function removeColleague(session: Session, userId: string) {
  const { account, membership } = managedColleague(session, userId)
  logged(session, `${account.name} aus der Firma ausgetragen`, () => {
    passOnUnseen(session, userId, session.account.id)
    leaveGroups(session, userId)
    memberships(session.server).remove(membership.id)
    // A start code that nobody used must not open the account later.
    if (account.homeTenantId === session.tenant.id) {
      accounts(session.server).patch(account.id, { startCode: null })
    }
  })
}
