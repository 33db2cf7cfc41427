import type { MiddlewareHandler } from 'hono'
import { sign, verify } from 'hono/jwt'
import { forbidden, Refusal, sessionOver } from '../http/refusal'
import type { Server } from '../server'
import {
  currentMembership,
  devicesOf,
  isAdminRole,
  membershipsOf,
  type Account,
  type Role,
  type Tenant,
} from './accounts'

export interface Session {
  account: Readonly<Account>
  tenant: Readonly<Tenant>
  role: Role
}

export interface SignedIn {
  Variables: { session: Session }
}

/** A token that ran out this recently still gets a new one: the device was asleep, not gone. */
const REFRESH_GRACE_MS = 30 * 24 * 3_600_000

export async function issueToken(server: Server, account: Account, tenantId: string): Promise<string> {
  const now = Math.floor(Date.now() / 1000)
  const payload = { sub: account.id, tenant: tenantId, epoch: account.sessionEpoch, iat: now }
  return sign({ ...payload, exp: now + server.options.tokenLifetimeS }, server.secrets.sessionKey, 'HS256')
}

/** The session behind a token, or null when it no longer holds. */
export async function readToken(server: Server, token: string, graceMs = 0): Promise<Session | null> {
  const payload = await verify(token, server.secrets.sessionKey, { alg: 'HS256', exp: false }).catch(
    () => null,
  )
  if (!payload || typeof payload.exp !== 'number' || payload.exp * 1000 + graceMs < Date.now()) return null

  const account = server.records.get('accounts', String(payload.sub))
  const tenant = server.records.get('tenants', String(payload.tenant))
  if (!account || !tenant || account.sessionEpoch !== payload.epoch) return null
  const membership = currentMembership(server, tenant.id, account.id)
  return membership ? { account, tenant, role: membership.role } : null
}

const bearerToken = (header: string | undefined) => /^Bearer (\S+)$/.exec(header ?? '')?.[1] ?? ''

export const readRefreshable = (server: Server, header: string | undefined) =>
  readToken(server, bearerToken(header), REFRESH_GRACE_MS)

export function requireSession(server: Server): MiddlewareHandler<SignedIn> {
  return async (c, next) => {
    const session = await readToken(server, bearerToken(c.req.header('Authorization')))
    if (!session) throw sessionOver()
    c.set('session', session)
    await next()
  }
}

/** What the user must do before anything else: the firm demands it. */
export function pendingSetup(server: Server, { account, tenant }: Pick<Session, 'account' | 'tenant'>) {
  return {
    mustSetup2fa: tenant.secondFactorRequired && !account.totpSecret,
    mustPairDevice: tenant.phoneRequired && devicesOf(server, account.id).length === 0,
  }
}

/** What the account page needs, so that the set-up can be finished there. */
const OPEN_DURING_SETUP = /^\/api\/(auth|profile|spaces|team\/avatars|people\/me|notifications)(\/|$)/

export function requireSetup(server: Server): MiddlewareHandler<SignedIn> {
  return async (c, next) => {
    const { mustSetup2fa, mustPairDevice } = pendingSetup(server, c.var.session)
    if ((mustSetup2fa || mustPairDevice) && !OPEN_DURING_SETUP.test(c.req.path)) {
      throw new Refusal(403, 'setup_required', 'Bitte richte zuerst die sichere Anmeldung ein.')
    }
    await next()
  }
}

/** What belongs to the person and not to the firm, so that guests may change it too. */
const OWN_THINGS = /^\/api\/(auth|profile|spaces|people\/me|notifications|push)(\/|$)/

export const refuseGuestWrites: MiddlewareHandler<SignedIn> = async (c, next) => {
  const reads = c.req.method === 'GET' || c.req.method === 'HEAD'
  if (!reads && c.var.session.role === 'guest' && !OWN_THINGS.test(c.req.path)) {
    throw forbidden('Als Gast kannst Du hier nur lesen.')
  }
  await next()
}

export const requireAdmin: MiddlewareHandler<SignedIn> = async (c, next) => {
  if (!isAdminRole(c.var.session.role)) throw forbidden()
  await next()
}

export function describeUser({ account, role }: Pick<Session, 'account' | 'role'>) {
  const { id, name, email, loginName, developer } = account
  return { id, name, email: email ?? loginName ?? '', role, developer }
}

export function describeTenant({ id, name, slug, sandbox }: Tenant) {
  return { id, name, slug, sandbox }
}

/**
 * Starts a session and gives the answer that every way in ends with. Without a wanted tenant it is the
 * home firm, or another one when access to that has ended.
 */
export async function startSession(server: Server, account: Account, wantedTenantId?: string) {
  const open = membershipsOf(server, account.id)
  const membership = wantedTenantId
    ? open.find(({ tenantId }) => tenantId === wantedTenantId)
    : (open.find(({ tenantId }) => tenantId === account.homeTenantId) ?? open[0])
  const tenant = membership && server.records.get('tenants', membership.tenantId)
  if (!tenant) {
    throw new Refusal(403, 'no_access', 'Dein Zugang ist beendet. Bitte wende Dich an Deine Firma.')
  }
  server.records.patch('accounts', account.id, { lastSeenAt: new Date().toISOString() })
  const session = { account, tenant, role: membership.role }
  return {
    token: await issueToken(server, account, tenant.id),
    user: describeUser(session),
    tenant: describeTenant(tenant),
    ...pendingSetup(server, session),
  }
}
