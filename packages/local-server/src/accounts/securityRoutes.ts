/*
 * Serves the routes by which signed-in users finish their set-up, prove themselves again, switch
 * the second factor on or off and manage paired phones, plus two firm-wide demands for
 * administrators. Pairing takes two calls: the reauth route issues a short-lived ticket, and the
 * device route spends it. The second factor likewise goes from a pending secret to an active one
 * only after a matching code. Handlers take the account from the session and write changes through
 * the server's tables.
 */
import type { TwoFactorState } from '@vandrel/shared/wire/accounts'
import type { PairedDevice, PairedDeviceList } from '@vandrel/shared/wire/session'
import type { Server } from '../core/server'
import type { Session } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { accounts, isAdminRole, tenants, type Account } from '../core/tenants'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, notFound, Refusal } from '../http/refusal'
import { managedAccount, managedColleague } from '../people/colleagues'
import { logged } from '../protection/auditChain'
import { devices, devicesOf, type Device } from './devices'
import { passwordMatches } from './passwords'
import { newRecoveryCodes, secondFactorMatches } from './secondFactor'
import { ticketOver } from './signInRoutes'
import { describeTenant, describeUser, pendingSetup, startSession } from './tokens'
import { newTotpSecret, totpLink, totpMatches } from './totp'

const REAUTH_MS = 5 * 60_000
/** How long lost recovery codes may be asked for. Later, one code seen on a phone would win ten lasting ones. */
const RECOVERY_AGAIN_MS = 10 * 60_000

/** What a signed-in user does with the own account: session, second factor, paired phones. */
export function securityRoutes(api: Api, server: Server) {
  // Throttle and tickets belong to the server and are shared with its other routes, while the map
  // below lives in memory and starts empty with each call of this function.
  const { throttle, tickets } = server
  /** When accounts have switched on their second factor. */
  const enabledAt = new Map<string, number>()

  api.get('/auth/me', (c) =>
    c.json({ user: describeUser(c.var.session), tenant: describeTenant(c.var.session.tenant) }),
  )

  api.post('/auth/setup/complete', async (c) => {
    const { account, tenant } = c.var.session
    // Worked out afresh here, so a client cannot get past this by claiming to be done. The second
    // factor is reported first when both steps are open.
    const pending = pendingSetup(c.var.session)
    if (pending.mustSetup2fa) {
      throw new Refusal(409, 'setup_incomplete', 'Bitte schalte zuerst die Zwei-Schritt-Anmeldung ein.')
    }
    if (pending.mustPairDevice) {
      throw new Refusal(409, 'setup_incomplete', 'Bitte kopple zuerst Dein Handy.')
    }
    return c.json(await startSession(server, account, tenant.id))
  })

  /** Asks for the password or a code again before something that protects the account changes. */
  api.post('/auth/reauth', async (c) => {
    const input = await readInput(c)
    const { account } = c.var.session
    // A key of its own keeps these attempts apart from the codes typed for switching the second
    // factor on or off.
    const key = `reauth:${account.id}`
    throttle.begin(key)
    // A code, if sent, decides alone and the password is not looked at. A recovery code counts too
    // and is used up by it.
    const proven = input.has('code')
      ? secondFactorMatches(server, account, input.text('code', { label: 'Der Code', max: 40 }))
      : await passwordMatches(input.secret('password'), account.passwordHash)
    if (!proven) {
      // Not 401: that would end the session that asks.
      throw new Refusal(403, 'wrong_proof', 'Das Passwort oder der Code stimmt nicht.')
    }
    // Reached only after a valid proof, since a wrong one has thrown above.
    throttle.succeeded(key)
    // The ticket names the account and its purpose, and holds for five minutes; pairing a phone
    // checks both.
    return c.json({ ticket: tickets.issue({ u: account.id, k: 'reauth' }, REAUTH_MS) })
  })

  api.get('/auth/2fa', (c) => {
    const { account, tenant } = c.var.session
    return c.json({
      enabled: account.totpSecret !== null,
      required: tenant.secondFactorRequired,
      recoveryLeft: account.recoveryHashes.length,
    } satisfies TwoFactorState)
  })

  api.post('/auth/2fa/setup', (c) => {
    const { account } = c.var.session
    // Without this refusal a session left open could replace the working secret with a new one.
    if (account.totpSecret) throw alreadyEnabled()
    const secret = newTotpSecret()
    // Stays pending until a code proves that the app has it, so breaking off here locks nobody
    // out. Asking again overwrites it, and codes from the earlier secret stop matching.
    accounts(server).patch(account.id, { pendingTotpSecret: secret })
    return c.json({ secret, otpauth: totpLink(secret, account.email ?? account.loginName ?? account.name) })
  })

  api.post('/auth/2fa/enable', async (c) => {
    const { account } = c.var.session
    const code = (await readInput(c)).text('code', { label: 'Der Code', max: 40 }).replace(/\s/g, '')
    // Just switched on: the answer with the recovery codes got lost on the way, and the client asks again.
    const isRepeated = Date.now() - (enabledAt.get(account.id) ?? 0) < RECOVERY_AGAIN_MS
    // Within ten minutes of switching on, a repeated call gets through; with no entry in the map
    // the time counts from 0, which is long past, and the call is refused.
    if (account.totpSecret && !isRepeated) throw alreadyEnabled()
    // The disable route uses the same key, so guesses at either count together.
    const key = `code:${account.id}`
    throttle.begin(key)
    // The first call finds the pending secret. A repeated one finds that cleared and checks
    // against the active secret instead.
    const secret = account.pendingTotpSecret ?? account.totpSecret
    if (!secret || !totpMatches(secret, code)) throw wrongCode()
    throttle.succeeded(key)
    // Set only on the first switch-on, so repeating the call does not stretch the ten minutes.
    if (!account.totpSecret) enabledAt.set(account.id, Date.now())
    const { codes, hashes } = newRecoveryCodes()
    // Each success replaces all recovery hashes: after a repeated call only the codes of the
    // latest answer work.
    accounts(server).patch(account.id, {
      totpSecret: secret,
      pendingTotpSecret: null,
      recoveryHashes: hashes,
    })
    return c.json({ recoveryCodes: codes })
  })

  api.post('/auth/2fa/disable', async (c) => {
    const { account, tenant } = c.var.session
    const code = (await readInput(c)).text('code', { label: 'Der Code', max: 40 })
    // Comes before the code is checked, so that a refusal here does not use up a recovery code.
    if (tenant.secondFactorRequired) {
      throw forbidden('Deine Firma verlangt die Zwei-Schritt-Anmeldung. Sie kann nicht aus sein.')
    }
    const key = `code:${account.id}`
    throttle.begin(key)
    if (!secondFactorMatches(server, account, code)) throw wrongCode()
    throttle.succeeded(key)
    // Drops the recovery codes together with the secret they stand in for; the next switch-on
    // makes new ones.
    accounts(server).patch(account.id, { totpSecret: null, recoveryHashes: [] })
    return c.json({ ok: true })
  })

  api.get('/auth/devices', (c) => {
    const owner = deviceOwner(c.var.session, c.req.query('userId'), managedColleague)
    return c.json({
      items: devicesOf(server, owner.id).map(describeDevice),
      appLoginRequired: c.var.session.tenant.phoneRequired,
      canRequire: isAdminRole(c.var.session.role),
    } satisfies PairedDeviceList)
  })

  api.post('/auth/devices', async (c) => {
    const input = await readInput(c)
    const { account } = c.var.session
    // A ticket that cannot be read and one issued to another account end in the same refusal.
    const ticket = tickets.read(input.text('reauth', { max: 2000 }), 'reauth')
    if (ticket?.u !== account.id) throw ticketOver()
    const device = devices(server).add({
      userId: account.id,
      name: input.text('name', { label: 'Der Gerätename', max: 120 }),
      publicKey: readPublicKey(input),
      createdAt: new Date().toISOString(),
      lastUsedAt: null,
    })
    // Spent only after the device is stored: a rejected name or key leaves the ticket usable for
    // another try.
    tickets.spend(ticket)
    return c.json({ id: device.id }, 201)
  })

  api.delete('/auth/devices/:id', (c) => {
    const owner = deviceOwner(c.var.session, c.req.query('userId'), managedAccount)
    const device = devices(server).get(c.req.param('id'))
    // An unknown id and a phone of somebody else get the same answer, so the id alone reveals
    // nothing.
    if (device?.userId !== owner.id) throw notFound('Dieses Gerät ist nicht mehr gekoppelt.')
    logged(c.var.session, `Handy „${device.name}“ von ${owner.name} entfernt`, () =>
      devices(server).remove(device.id),
    )
    return c.body(null, 204)
  })
}

/** The user, or a colleague whose phone an administrator looks after. */
function deviceOwner(
  session: Session,
  userId: string | undefined,
  findOther: typeof managedColleague,
): Account {
  // Naming oneself counts as naming nobody. For others the passed function decides; listing and
  // removing hand in different ones.
  return !userId || userId === session.account.id ? session.account : findOther(session, userId).account
}

/** What administrators demand of everyone in the firm. */
export function securitySettingsRoutes(api: Api, server: Server) {
  api.put('/settings/2fa-required', requireAdmin, async (c) => {
    const required = (await readInput(c)).flag('required')
    // Binds the administrator as well: without a second factor, their own next calls are limited
    // to the set-up.
    tenants(server).patch(c.var.session.tenant.id, { secondFactorRequired: required })
    return c.json({ required })
  })

  api.put('/settings/app-login-required', requireAdmin, async (c) => {
    const required = (await readInput(c)).flag('required')
    const { account } = c.var.session
    // Checked only when switching on; switching off needs no phone. Both the second factor and at
    // least one device must be there.
    if (required && (!account.totpSecret || devicesOf(server, account.id).length === 0)) {
      const message = 'Kopple zuerst Dein eigenes Handy und schalte die Zwei-Schritt-Anmeldung ein.'
      throw new Refusal(409, 'own_phone_first', message)
    }
    tenants(server).patch(c.var.session.tenant.id, { phoneRequired: required })
    return c.json({ required })
  })
}

const alreadyEnabled = () =>
  new Refusal(409, 'already_enabled', 'Die Zwei-Schritt-Anmeldung ist schon eingeschaltet.')

const wrongCode = () =>
  new Refusal(422, 'wrong_code', 'Der Code stimmt nicht. Bitte nimm den neuesten aus Deiner App.')

function describeDevice({ id, name, createdAt, lastUsedAt }: Device): PairedDevice {
  // Picks the fields by name, which keeps the owner's id and the public key out of the answer.
  return { id, name, createdAt, lastUsedAt }
}

function readPublicKey(input: Input): Device['publicKey'] {
  // The cast checks nothing; the tests below have to hold before a field is used.
  const key = input.values.publicKey as Partial<Device['publicKey']> | null | undefined
  // A P-256 coordinate has 32 bytes, which is 256 bits at 6 per character: 43 base64url characters
  // without padding.
  const isCoordinate = (value: unknown): value is string =>
    typeof value === 'string' && /^[\w-]{43}$/.test(value)
  if (key?.kty !== 'EC' || key.crv !== 'P-256' || !isCoordinate(key.x) || !isCoordinate(key.y)) {
    throw invalid('publicKey', 'Der Geräteschlüssel ist ungültig.')
  }
  // Built anew from four fields, so that anything else sent along, such as a private part, is not
  // stored.
  return { kty: 'EC', crv: 'P-256', x: key.x, y: key.y }
}
