import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, notFound, Refusal } from '../http/refusal'
import type { Server } from '../server'
import { currentMembership, devicesOf, isAdminRole, type Account, type Device } from './accounts'
import { passwordMatches } from './passwords'
import { newRecoveryCodes, secondFactorMatches } from './secondFactor'
import {
  describeTenant,
  describeUser,
  pendingSetup,
  requireAdmin,
  startSession,
  type Session,
  type SignedIn,
} from './session'
import { ticketOver } from './signInRoutes'
import { newTotpSecret, totpLink, totpMatches } from './totp'

const REAUTH_MS = 5 * 60_000

/** What a signed-in user does with the own account: session, second factor, paired phones. */
export function securityRoutes(server: Server) {
  const { records, throttle, tickets } = server
  const routes = new Hono<SignedIn>()

  routes.get('/me', (c) =>
    c.json({ user: describeUser(c.var.session), tenant: describeTenant(c.var.session.tenant) }),
  )

  routes.post('/setup/complete', async (c) => {
    const { account, tenant } = c.var.session
    const pending = pendingSetup(server, c.var.session)
    if (pending.mustSetup2fa) {
      throw new Refusal(409, 'setup_incomplete', 'Bitte schalte zuerst die Zwei-Schritt-Anmeldung ein.')
    }
    if (pending.mustPairDevice) {
      throw new Refusal(409, 'setup_incomplete', 'Bitte kopple zuerst Dein Handy.')
    }
    return c.json(await startSession(server, account, tenant.id))
  })

  /** Asks for the password or a code again before something that protects the account changes. */
  routes.post('/reauth', async (c) => {
    const input = await readInput(c)
    const { account } = c.var.session
    const key = `reauth:${account.id}`
    throttle.begin(key)
    const proven = input.has('code')
      ? secondFactorMatches(server, account, input.text('code', { label: 'Der Code', max: 40 }))
      : await passwordMatches(input.secret('password'), account.passwordHash)
    if (!proven) {
      // Not 401: that would end the session that asks.
      throw new Refusal(403, 'wrong_proof', 'Das Passwort oder der Code stimmt nicht.')
    }
    throttle.succeeded(key)
    return c.json({ ticket: tickets.issue({ u: account.id, k: 'reauth' }, REAUTH_MS) })
  })

  routes.get('/2fa', (c) => {
    const { account, tenant } = c.var.session
    return c.json({
      enabled: account.totpSecret !== null,
      required: tenant.secondFactorRequired,
      recoveryLeft: account.recoveryHashes.length,
    })
  })

  routes.post('/2fa/setup', (c) => {
    const { account } = c.var.session
    if (account.totpSecret) {
      throw new Refusal(409, 'already_enabled', 'Die Zwei-Schritt-Anmeldung ist schon eingeschaltet.')
    }
    const secret = newTotpSecret()
    records.patch('accounts', account.id, { pendingTotpSecret: secret })
    return c.json({ secret, otpauth: totpLink(secret, account.email ?? account.loginName ?? account.name) })
  })

  routes.post('/2fa/enable', async (c) => {
    const { account } = c.var.session
    const code = (await readInput(c)).text('code', { label: 'Der Code', max: 40 }).replace(/\s/g, '')
    const key = `code:${account.id}`
    throttle.begin(key)
    if (!account.pendingTotpSecret || !totpMatches(account.pendingTotpSecret, code)) throw wrongCode()
    throttle.succeeded(key)
    const { codes, hashes } = newRecoveryCodes()
    records.patch('accounts', account.id, {
      totpSecret: account.pendingTotpSecret,
      pendingTotpSecret: null,
      recoveryHashes: hashes,
    })
    return c.json({ recoveryCodes: codes })
  })

  routes.post('/2fa/disable', async (c) => {
    const { account, tenant } = c.var.session
    const code = (await readInput(c)).text('code', { label: 'Der Code', max: 40 })
    if (tenant.secondFactorRequired) {
      throw forbidden('Deine Firma verlangt die Zwei-Schritt-Anmeldung. Sie kann nicht aus sein.')
    }
    const key = `code:${account.id}`
    throttle.begin(key)
    if (!secondFactorMatches(server, account, code)) throw wrongCode()
    throttle.succeeded(key)
    records.patch('accounts', account.id, { totpSecret: null, recoveryHashes: [] })
    return c.json({ ok: true })
  })

  routes.get('/devices', (c) => {
    const owner = deviceOwner(c.var.session, c.req.query('userId'))
    return c.json({
      items: devicesOf(server, owner.id).map(describeDevice),
      appLoginRequired: c.var.session.tenant.phoneRequired,
      canRequire: isAdminRole(c.var.session.role),
    })
  })

  routes.post('/devices', async (c) => {
    const input = await readInput(c)
    const { account } = c.var.session
    const ticket = tickets.read(input.text('reauth', { max: 2000 }), 'reauth')
    if (ticket?.u !== account.id) throw ticketOver()
    const device = records.put('devices', {
      id: randomUUID(),
      userId: account.id,
      name: input.text('name', { label: 'Der Gerätename', max: 120 }),
      publicKey: readPublicKey(input),
      createdAt: new Date().toISOString(),
      lastUsedAt: null,
    })
    tickets.spend(ticket)
    return c.json({ id: device.id }, 201)
  })

  routes.delete('/devices/:id', (c) => {
    const owner = deviceOwner(c.var.session, c.req.query('userId'))
    const device = records.get('devices', c.req.param('id'))
    if (device?.userId !== owner.id) throw notFound('Dieses Gerät ist nicht mehr gekoppelt.')
    records.remove('devices', device.id)
    return c.body(null, 204)
  })

  /** The user, or a colleague whose phone an administrator looks after. */
  function deviceOwner({ account, tenant, role }: Session, userId: string | undefined): Account {
    if (!userId || userId === account.id) return account
    const colleague = currentMembership(server, tenant.id, userId) && records.get('accounts', userId)
    if (!colleague || !isAdminRole(role)) throw forbidden()
    return colleague
  }

  return routes
}

/** What administrators demand of everyone in the firm. */
export function securitySettingsRoutes({ records }: Server) {
  const routes = new Hono<SignedIn>()

  routes.put('/2fa-required', requireAdmin, async (c) => {
    const required = (await readInput(c)).flag('required')
    records.patch('tenants', c.var.session.tenant.id, { secondFactorRequired: required })
    return c.json({ required })
  })

  routes.put('/app-login-required', requireAdmin, async (c) => {
    const required = (await readInput(c)).flag('required')
    records.patch('tenants', c.var.session.tenant.id, { phoneRequired: required })
    return c.json({ required })
  })

  return routes
}

const wrongCode = () =>
  new Refusal(422, 'wrong_code', 'Der Code stimmt nicht. Bitte nimm den neuesten aus Deiner App.')

function describeDevice({ id, name, createdAt, lastUsedAt }: Device) {
  return { id, name, createdAt, lastUsedAt }
}

function readPublicKey(input: Input): Device['publicKey'] {
  const key = input.values.publicKey as Partial<Device['publicKey']> | null | undefined
  const isCoordinate = (value: unknown): value is string =>
    typeof value === 'string' && /^[\w-]{43}$/.test(value)
  if (key?.kty !== 'EC' || key.crv !== 'P-256' || !isCoordinate(key.x) || !isCoordinate(key.y)) {
    throw invalid('publicKey', 'Der Geräteschlüssel ist ungültig.')
  }
  return { kty: 'EC', crv: 'P-256', x: key.x, y: key.y }
}
