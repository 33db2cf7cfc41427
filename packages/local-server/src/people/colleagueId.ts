import { currentMembership } from '../accounts/accounts'
import type { Session } from '../accounts/session'
import { invalid } from '../http/refusal'
import type { Server } from '../server'

/** The id of someone of the same firm, or null for nobody in particular. */
export function colleagueId(server: Server, { tenant }: Session, userId: string | null): string | null {
  if (userId && !currentMembership(server, tenant.id, userId)) {
    throw invalid('assigneeId', 'Diese Person gehört nicht zu Deiner Firma.')
  }
  return userId
}
