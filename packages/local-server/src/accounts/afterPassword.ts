import type { Context } from 'hono'
import type { AuthSession, LoginChallenge } from '@vandrel/shared/wire/session'
import type { Server } from '../core/server'
import { membershipsOf, tenants, type Account } from '../core/tenants'
import { phoneApprovals } from './approvals'
import { devicesOf } from './devices'
import { startSession } from './tokens'

const SECOND_STEP_MS = 10 * 60_000

/**
 * A right password is enough, unless a phone or an authenticator app vouches for the account. The session begins in
 * the wanted firm, else in the home one.
 */
export async function afterPassword(
  server: Server,
  c: Context,
  account: Account,
  tenantId?: string,
): Promise<AuthSession | LoginChallenge> {
  const hasPhone = devicesOf(server, account.id).length > 0
  if (!hasPhone && !account.totpSecret) return startSession(server, account, tenantId)
  return {
    needsTotp: true,
    ticket: server.tickets.issue({ u: account.id, k: 'second-step', for: tenantId }, SECOND_STEP_MS),
    totp: mayUseCode(server, account),
    ...(hasPhone ? { app: phoneApprovals(server).askPhone(account.id, c.req.header('User-Agent')) } : {}),
  }
}

/** A firm may demand the phone of everyone who has paired one; only its owners keep the code as a way out. */
export function mayUseCode(server: Server, { id, totpSecret }: Account): boolean {
  const isBoundToPhone =
    devicesOf(server, id).length > 0 &&
    membershipsOf(server, id).some(
      ({ role, tenantId }) => role !== 'owner' && tenants(server).require(tenantId).phoneRequired,
    )
  return totpSecret !== null && !isBoundToPhone
}
