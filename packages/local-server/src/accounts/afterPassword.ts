import type { Context } from 'hono'
import type { AuthSession, LoginChallenge } from '@vandrel/shared/wire/session'
import type { Server } from '../core/server'
import { firmOf } from '../core/session'
import { membershipsOf, tenants, type Account } from '../core/tenants'
import { acceptInvitation } from '../invitations/invitations'
import { notify } from '../notifications/notifications'
import { phoneApprovals } from './approvals'
import { devicesOf } from './devices'
import { startSession } from './tokens'

const SECOND_STEP_MS = 10 * 60_000

/**
 * A right password is enough, unless an authenticator app or a phone vouches for the account. An invitation that the
 * person wants to accept waits for that, too.
 */
export async function afterPassword(
  server: Server,
  c: Context,
  account: Account,
  invitation?: string,
): Promise<AuthSession | LoginChallenge> {
  const hasPhone = devicesOf(server, account.id).length > 0
  // A phone that only scans QR codes must not lock out whoever loses it: there is no other way in then.
  if (!account.totpSecret && !(hasPhone && rolesBoundToPhone(server, account).length > 0)) {
    return enter(server, account, invitation)
  }
  const app = hasPhone ? phoneApprovals(server).askPhone(account.id, c.req.header('User-Agent')) : null
  if (app) {
    const title = 'Meldest Du Dich gerade an einem Computer an?'
    const href = `/qr?anfrage=${app.id}`
    notify(firmOf(server, account.homeTenantId), account.id, { kind: 'info', title, href })
  }
  return {
    needsTotp: true,
    ticket: server.tickets.issue({ u: account.id, k: 'second-step', for: invitation }, SECOND_STEP_MS),
    totp: mayUseCode(server, account),
    ...(app && { app }),
  }
}

/** The end of a sign-in: in the firm whose invitation it accepts, else in the home one. */
export async function enter(server: Server, account: Account, invitation?: string): Promise<AuthSession> {
  return startSession(server, account, invitation && acceptInvitation(server, invitation, account))
}

/** The person's roles in firms that demand the phone of everyone who has paired one. */
const rolesBoundToPhone = (server: Server, { id }: Account) =>
  membershipsOf(server, id).flatMap(({ role, tenantId }) =>
    tenants(server).require(tenantId).phoneRequired ? role : [],
  )

/** Where the phone is demanded, only owners keep the code as a way out. */
export function mayUseCode(server: Server, account: Account): boolean {
  const isBoundToPhone =
    devicesOf(server, account.id).length > 0 &&
    rolesBoundToPhone(server, account).some((role) => role !== 'owner')
  return account.totpSecret !== null && !isBoundToPhone
}
