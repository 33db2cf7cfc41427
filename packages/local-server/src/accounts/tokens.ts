/*
 * Issues signed tokens and turns them back into sessions. A token holds just the ids of account
 * and tenant, the account's session epoch and its times, so `readSession` builds the session from
 * what the store says now. `startSession` picks the tenant, issues the token and adds the
 * descriptions and pending setup steps that a client needs after signing in.
 */
import { sign, verify } from 'hono/jwt'
import type { AuthSession, SessionTenant, SessionUser } from '@vandrel/shared/wire/session'
import type { Server } from '../core/server'
import { sessionOf, type Session } from '../core/session'
import { accounts, membershipsOf, type Account, type Tenant } from '../core/tenants'
import { Refusal } from '../http/refusal'
import { devicesOf } from './devices'

export function findByLogin(server: Server, login: string): Account | undefined {
  // Only the typed login is normalized, so emails and login names have to be stored trimmed and in
  // lower case. A blank login ends before the search.
  const wanted = login.trim().toLowerCase()
  if (!wanted) return undefined
  return accounts(server).find(({ email, loginName }) => email === wanted || loginName === wanted)
}

export async function issueToken({ server, account, tenant }: Session): Promise<string> {
  const now = Math.floor(Date.now() / 1000)
  // The epoch ties the token to the account's present state: once `sessionEpoch` changes, tokens
  // issued earlier no longer pass `readSession`.
  const payload = { sub: account.id, tenant: tenant.id, epoch: account.sessionEpoch, iat: now }
  return sign({ ...payload, exp: now + server.options.tokenLifetimeS }, server.secrets.sessionKey, 'HS256')
}

/** The session behind an `Authorization` header, or null when it no longer holds. */
export async function readSession(server: Server, header = '', graceMs = 0): Promise<Session | null> {
  const token = /^Bearer (\S+)$/.exec(header)?.[1] ?? ''
  // The library's own expiry check is switched off, since it would reject a token still within the
  // grace. A missing or malformed header becomes an empty token, which fails here and gives null.
  const payload = await verify(token, server.secrets.sessionKey, { alg: 'HS256', exp: false }).catch(
    () => null,
  )
  // `exp` is in seconds, the clock in milliseconds: with an `exp` of 1000 and a grace of 60000,
  // the token holds until 1060000.
  if (!payload || typeof payload.exp !== 'number' || payload.exp * 1000 + graceMs < Date.now()) return null
  const session = sessionOf(server, String(payload.tenant), String(payload.sub))
  return session?.account.sessionEpoch === payload.epoch ? session : null
}

/** What the user must do before anything else: the firm demands it. */
export function pendingSetup({ server, account, tenant }: Session) {
  return {
    mustSetup2fa: tenant.secondFactorRequired && !account.totpSecret,
    mustPairDevice: tenant.phoneRequired && devicesOf(server, account.id).length === 0,
  }
}

export function describeUser({ account, role }: Session): SessionUser {
  const { id, name, email, loginName, developer } = account
  return { id, name, email: email ?? loginName ?? '', role, developer }
}

export function describeTenant({ id, name, slug, sandbox }: Tenant): SessionTenant {
  return { id, name, slug, sandbox }
}

/**
 * Starts a session and gives the answer that every way in ends with. Without a wanted tenant it is the
 * home firm, or another one when access to that has ended.
 */
export async function startSession(
  server: Server,
  account: Account,
  wantedTenantId?: string,
): Promise<AuthSession> {
  const open = membershipsOf(server, account.id).map(({ tenantId }) => tenantId)
  // A wanted tenant is not compared with the open memberships; `sessionOf` decides about it.
  // Without any membership the id is undefined and the refusal follows.
  const tenantId = wantedTenantId ?? (open.includes(account.homeTenantId) ? account.homeTenantId : open[0])
  const session = tenantId && sessionOf(server, tenantId, account.id)
  if (!session) {
    const message =
      'Dein Zugang ist beendet. Bitte wende Dich an Deine Firma, oder registriere Dich für eine eigene.'
    throw new Refusal(403, 'no_access', message)
  }
  // Noted only after the access check, so a refused attempt doesn't count as having been seen.
  accounts(server).patch(account.id, { lastSeenAt: new Date().toISOString() })
  return {
    token: await issueToken(session),
    user: describeUser(session),
    tenant: describeTenant(session.tenant),
    ...pendingSetup(session),
  }
}
