import { todayIso } from '@vandrel/shared'
import type { Session } from '../core/session'
import { accounts, memberships } from '../core/tenants'
import { leaveFolders } from '../folders/folders'
import { leaveGroups } from '../groups/groups'
import { leaveNotebooks } from '../notes/notebooks'
import { logged } from '../protection/auditChain'
import { generalChannel, leaveChannels } from '../team/channels'
import { tellChanged } from '../team/realtime'
import { formerMemberships, managedColleague } from './colleagues'
import { passOnUnseen } from './handover'

/**
 * Takes the person out of the firm; what they have open there ends with their next request. What nobody else could
 * find passes to whoever removes them.
 */
export function removeColleague(session: Session, userId: string) {
  const { account, membership } = managedColleague(session, userId)
  logged(session, `${account.name} aus der Firma ausgetragen`, () => {
    passOnUnseen(session, userId, session.account.id)
    // Invited again, they see only what is shared with them anew.
    for (const leave of [leaveGroups, leaveFolders, leaveChannels, leaveNotebooks]) leave(session, userId)
    memberships(session.server).remove(membership.id)
    const { accessUntil } = membership
    const lastDay = accessUntil && accessUntil < todayIso() ? accessUntil : todayIso()
    formerMemberships(session).put({ ...membership, accessUntil: lastDay })
    // A start code that nobody used must not open the account later.
    if (account.homeTenantId === session.tenant.id) {
      accounts(session.server).patch(account.id, { startCode: null })
    }
  })
  tellChanged(session, generalChannel(session).id)
}
