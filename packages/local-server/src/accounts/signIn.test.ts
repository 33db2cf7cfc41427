/*
 * Runs the ways of signing in against a real test server over its routes: password, second factor,
 * start code, token renewal, sign-up and paired phone. One server serves nearly all tests and
 * keeps what they change, so tests use different people or addresses to stay out of each other's
 * way. The phone tests go further and build on one another in their order. Only the test of
 * expired tokens starts a server of its own, because it needs another token lifetime.
 */
import { generateKeyPairSync, sign, type KeyObject } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { demoPassword, demoPeople } from './demoPeople'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { totpCode } from './totp'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const { owner, secondFactor, newcomer } = demoPeople
/**
 * Reduces an answer to status and code for one comparison. It expects a body with an error and
 * throws on a successful answer, which fails the test as well.
 */
const errorOf = ({ status, body }: { status: number; body: { error: { code?: string } } }) => [
  status,
  body.error.code,
]

describe('password', () => {
  it('opens a session that the other calls accept', async () => {
    // Spaces around the login name and its case must not matter.
    const session = await server.login(` ${owner.login.toUpperCase()} `, demoPassword)
    expect(session).toMatchObject({
      user: { name: owner.name, role: 'owner' },
      tenant: { name: 'Tischlerei Kessler', slug: 'tischlerei-kessler' },
      mustSetup2fa: false,
      mustPairDevice: false,
    })
    const me = await server.call('GET', '/auth/me', undefined, session.token)
    expect(me.body).toEqual({ user: session.user, tenant: session.tenant })
  })

  it('is refused without a code when it is wrong, as is an unknown name', async () => {
    for (const email of [owner.login, 'niemand@kessler.example']) {
      // The added space makes the password wrong, which also shows that passwords are not trimmed.
      const answer = await server.call('POST', '/auth/login', { email, password: `${demoPassword} ` })
      // Both cases must look alike, or the answer would tell which names exist.
      expect(errorOf(answer)).toEqual([401, undefined])
    }
  })
})

it('checks no more than eight guesses for one name, also when they come at once', async () => {
  const guess = (_: unknown, at: number) =>
    server.call('POST', '/auth/login', { email: 'ziel@kessler.example', password: `Versuch ${at}` })
  // Sent together on purpose: a limit that counted only finished checks would let all twelve
  // through. Of the 12, 8 are checked and answered with 401, and 4 are turned away with 429.
  const answers = await Promise.all(Array.from({ length: 12 }, guess))
  expect(answers.filter(({ status }) => status === 401)).toHaveLength(8)
  expect(answers.filter(({ status }) => status === 429)).toHaveLength(4)
})

it('asks for the second factor and takes its code once per sign-in', async () => {
  const challenge = await server.login(secondFactor.login, demoPassword)
  expect(challenge).toMatchObject({ needsTotp: true, totp: true })
  expect(challenge).not.toHaveProperty('token')

  const enter = (code: string) => server.call('POST', '/auth/login/2fa', { ticket: challenge.ticket, code })
  // A wrong code before the right one leaves the ticket usable, as the next successful call shows.
  expect(errorOf(await enter('000000'))).toEqual([401, 'wrong_code'])
  const code = totpCode(secondFactor.totpSecret)
  const entered = await enter(code)
  expect(entered.body.user.name).toBe(secondFactor.name)
  // The answer may have got lost: it is given again, and no second session. Guessing the code ends that.
  expect((await enter(code)).body).toEqual(entered.body)
  // After the success a single wrong code ends the ticket, so that even the right code fails in
  // the line below.
  expect(errorOf(await enter('000000'))).toEqual([401, 'ticket_over'])
  expect(errorOf(await enter(code))).toEqual([401, 'ticket_over'])

  // Whoever sees one code on an open screen must not win lasting ones by it.
  const again = await server.call('POST', '/auth/2fa/enable', { code }, entered.body.token)
  // This person's second factor was there from the start and not switched on through the route, so
  // the grace for a lost answer does not apply.
  expect(errorOf(again)).toEqual([409, 'already_enabled'])
})

it('lets a start code choose the first password, and then forgets it', async () => {
  // Typed in lower case, the code must still match, since it is normalised before it is compared.
  const challenge = await server.login(newcomer.login, newcomer.startCode.toLowerCase())
  expect(challenge).toMatchObject({ mustSetPassword: true, firstName: 'Emma', loginName: newcomer.login })
  const choose = (password: string) =>
    server.call('POST', '/auth/login/password', { ticket: challenge.ticket, password })
  // A password that is too short is refused without using up the ticket; the next line succeeds
  // with the same one.
  expect(errorOf(await choose('zu kurz'))).toEqual([422, 'validation_error'])
  // The spaces at both ends belong to the password, and the last sign-in of this test needs them
  // again.
  expect((await choose(' mit Rand ')).body.token).toBeTruthy()

  expect(errorOf(await choose('noch ein anderes'))).toEqual([401, 'ticket_over'])
  expect(await server.login(newcomer.login, newcomer.startCode)).toHaveProperty('error')
  expect((await server.login(newcomer.login, ' mit Rand ')).user.name).toBe(newcomer.name)
})

it('renews a token that has run out, but accepts it for nothing else', async () => {
  // A negative lifetime puts the expiry a minute before the issue, so each token has already run
  // out when it arrives.
  const late = await startTestServer({ tokenLifetimeS: -60 })
  try {
    const token = await late.tokenOf('owner')
    expect(errorOf(await late.call('GET', '/auth/me', undefined, token))).toEqual([401, 'unauthorized'])
    // Three base64url parts joined by dots: the form of a signed JWT.
    expect((await late.call('POST', '/auth/refresh', {}, token)).body.token).toMatch(
      /^[\w-]+\.[\w-]+\.[\w-]+$/,
    )

    const [head, claims, signature] = token.split('.') as [string, string, string]
    // Raises the epoch but keeps the old signature. Were the text to be replaced not in the
    // claims, the token would stay valid, be renewed and fail the test, so this cannot pass by
    // accident.
    const forged = Buffer.from(claims, 'base64url').toString().replace('"epoch":1', '"epoch":2')
    const changed = [head, Buffer.from(forged).toString('base64url'), signature].join('.')
    expect((await late.call('POST', '/auth/refresh', {}, changed)).status).toBe(401)
  } finally {
    await late.stop()
  }
})

it('opens nothing but the set-up while the firm demands a second factor', async () => {
  const token = await server.openFirm('Malerei Sommer', 'sommer@maler.example')
  const call = (method: string, path: string, body?: unknown) => server.call(method, path, body, token)
  // Takes effect at once for the session that sets it: the next call with the same token is
  // refused.
  await call('PUT', '/settings/2fa-required', { required: true })
  expect(errorOf(await call('GET', '/documents'))).toEqual([403, 'setup_required'])
  const incomplete = await call('POST', '/auth/setup/complete', {})
  expect(errorOf(incomplete)).toEqual([409, 'setup_incomplete'])
  expect(incomplete.body.error.message).toContain('Zwei-Schritt')

  const { secret } = (await call('POST', '/auth/2fa/setup')).body
  const enable = () => call('POST', '/auth/2fa/enable', { code: totpCode(secret) })
  await enable() // its answer may get lost
  // The second call replaces the recovery codes of the first, so only these can be used below.
  const { recoveryCodes } = (await enable()).body
  expect((await call('POST', '/auth/setup/complete', {})).body.mustSetup2fa).toBe(false)
  // The token from before the set-up works again, because the demand is checked on each request
  // and not written into the token.
  expect((await call('GET', '/documents')).status).toBe(200)

  // Each round signs in anew and gets a fresh ticket, so the 401 in the second can only come from
  // the used recovery code.
  for (const status of [200, 401]) {
    const { ticket } = await server.login('sommer@maler.example', 'eine lange Probe')
    const answer = await server.call('POST', '/auth/login/2fa', { ticket, code: recoveryCodes[0] })
    expect(answer.status).toBe(status) // a recovery code works once
  }
})

it('lets somebody who has left their firm open one of their own, with the password that they have', async () => {
  const { login, name } = demoPeople.guest
  const owner = await server.callerFor('owner')
  const { items } = (await owner('GET', '/members')).body
  await owner('DELETE', `/members/${items.find((one: { name: string }) => one.name === name).userId}`)
  // The password is right, but no membership is left to open a session for.
  expect((await server.login(login, demoPassword)).error.code).toBe('no_access')

  const firm = { kind: 'firma', company: 'Büro Ott', name, email: login, acceptTerms: true }
  const signUp = (password: string) => server.call('POST', '/auth/signup', { ...firm, password })
  // The address already has an account, so signing up must prove its password instead of setting a
  // new one.
  expect(errorOf(await signUp('irgendein anderes'))).toEqual([403, 'wrong_password'])
  expect((await signUp(demoPassword)).status).toBe(201)
  expect(await server.login(login, demoPassword)).toMatchObject({ tenant: { name: 'Büro Ott' } })
  // With a firm of their own again, the same sign-up that worked two steps before is refused.
  expect(errorOf(await signUp(demoPassword))).toEqual([409, 'email_taken'])
})

it('begins a firm empty, or with samples to try out, and a private space with its own folders', async () => {
  const person = { name: 'Ida Frei', password: 'eine lange Probe', acceptTerms: true }
  const firm = { ...person, kind: 'firma', company: 'Frei GmbH' }
  // Signs up, then signs in, and returns a caller bound to that account's token, so each firm
  // below is seen through its own eyes.
  const signUp = async (email: string, body: object) => {
    expect((await server.call('POST', '/auth/signup', { ...body, email })).status).toBe(201)
    const { token } = await server.login(email, person.password)
    return async (path: string, method = 'GET', body?: object) =>
      (await server.call(method, path, body, token)).body
  }
  const empty = await signUp('leer@frei.example', firm)
  expect([await empty('/tasks'), await empty('/deadlines')]).toEqual([[], []])
  const filled = await signUp('voll@frei.example', { ...firm, sampleData: true })
  // The product is above zero only if both lists have entries.
  expect((await filled('/tasks')).length * (await filled('/deadlines')).length).toBeGreaterThan(0)
  const own = { title: 'Miete kündigen', dueDate: '2030-01-01', kind: 'custom' }
  // An entry of the firm's own, which must survive when the samples are removed.
  await filled('/deadlines', 'POST', own)
  await filled('/sample-data/remove', 'POST', { confirm: true })
  expect([await filled('/tasks'), await filled('/deadlines')]).toMatchObject([[], [{ title: own.title }]])
  const alone = await signUp('ida@frei.example', { ...person, kind: 'privat' })
  expect((await alone('/packs')).applied).toEqual(['privat'])
})

describe('a paired phone', () => {
  // Filled before the first test of this group; the helpers below read it only when they are
  // called.
  let phone: { token: string; deviceId: string; key: KeyObject }
  const email = 'handy@maler.example'

  beforeAll(async () => {
    const token = await server.openFirm('Malerei Winter', email)
    const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
    // Pairing demands a fresh proof, and the ticket from this call goes into the request as
    // reauth.
    const proof = await server.call('POST', '/auth/reauth', { password: 'eine lange Probe' }, token)
    const { kty, crv, x, y } = publicKey.export({ format: 'jwk' })
    const body = { name: 'iPhone · Safari', publicKey: { kty, crv, x, y }, reauth: proof.body.ticket }
    const { id } = (await server.call('POST', '/auth/devices', body, token)).body
    phone = { token, deviceId: id, key: privateKey }
  })

  // Gives the signature as the two raw numbers in a row, 64 bytes for this curve, where Node would
  // otherwise produce DER.
  const signed = (text: string) =>
    sign('sha256', Buffer.from(text), { key: phone.key, dsaEncoding: 'ieee-p1363' }).toString('base64url')

  // The signed text names the request and the number, so a signature fits no other request. A test
  // can pass another text to send one that does not belong.
  const approve = (id: string, number: number, text = `zandro-login:${id}:${number}`) =>
    server.call(
      'POST',
      `/auth/app-requests/${id}/approve`,
      { deviceId: phone.deviceId, number, signature: signed(text) },
      phone.token,
    )

  it('vouches for passwords, and may be demanded of the firm, only beside a second factor', async () => {
    // Refused at first, as the phone is paired but the second factor is still missing.
    const demand = () => server.call('PUT', '/settings/app-login-required', { required: true }, phone.token)
    expect((await demand()).status).toBe(409)
    expect(await server.login(email, 'eine lange Probe')).toHaveProperty('token') // a lost phone locks nobody out

    const { secret } = (await server.call('POST', '/auth/2fa/setup', {}, phone.token)).body
    await server.call('POST', '/auth/2fa/enable', { code: totpCode(secret) }, phone.token)
    // Leaves the second factor and the firm's demand switched on; the sign-ins in the tests below
    // depend on that.
    expect((await demand()).status).toBe(200)
  })

  it('approves a password sign-in with the number that the computer shows', async () => {
    const { ticket, app, totp } = await server.login(email, 'eine lange Probe')
    expect(totp).toBe(true) // owners keep the code as a way out
    // Sends the same ticket, request id and number each time, as a waiting computer would.
    const wait = () => server.call('POST', '/auth/login/app', { ticket, ...app })
    expect((await wait()).body).toEqual({ status: 'pending' })

    const { items } = (await server.call('GET', '/auth/app-requests', undefined, phone.token)).body
    // The phone gets several numbers to choose from, the right one among them, so its owner has to
    // look at the computer.
    expect(items).toMatchObject([{ id: app.id, choices: expect.arrayContaining([app.number]) }])
    const told = await server.call('GET', '/notifications', undefined, phone.token)
    expect(told.body.items[0]).toMatchObject({ href: `/qr?anfrage=${app.id}` })
    // A signature over another text is refused but leaves the request open: the proper approval in
    // the next line still works.
    expect((await approve(app.id, app.number, 'zandro-login:other:1')).status).toBe(403)
    expect((await approve(app.id, app.number)).status).toBe(200)
    expect((await wait()).body.user.email).toBe(email)
  })

  it('ends the sign-in when the wrong number is picked', async () => {
    const { ticket, app } = await server.login(email, 'eine lange Probe')
    // Picks a number that is sure to be wrong: 10, or 11 if 10 happens to be the right one.
    expect((await approve(app.id, app.number === 10 ? 11 : 10)).status).toBe(409)
    // One wrong pick is final, and the waiting computer learns of it through its usual call.
    expect((await server.call('POST', '/auth/login/app', { ticket, ...app })).body.status).toBe('denied')
  })

  it('signs a computer in that shows a QR code', async () => {
    const { id, browserToken, qrText } = (await server.call('POST', '/auth/qr/start')).body
    expect(qrText.length).toBeLessThanOrEqual(213)
    // The code to claim is the part after the last # in the QR text.
    const code = qrText.split('#').at(-1)
    const claimed = await server.call('POST', '/auth/qr/claim', { code }, phone.token)
    // The computer has no session yet and identifies itself by the browser token that it got at
    // the start.
    const poll = () => server.call('POST', '/auth/qr/poll', { id, browserToken })
    const { status, number } = (await poll()).body
    // Claiming alone signs nobody in; the computer now gets the number that has to be picked on
    // the phone.
    expect(status).toBe('scanned')
    expect(claimed.body.choices).toContain(number)
    await approve(id, number)
    expect((await poll()).body.user.email).toBe(email)
    expect((await poll()).body.status).toBe('expired') // the approval is used up
  })

  it('approves itself when the sign-in happens on it', async () => {
    const { ticket, app } = await server.login(email, 'eine lange Probe')
    // The word self takes the number's place in the signed text, since there is no second screen
    // to compare with.
    const signature = signed(`zandro-login:${app.id}:self`)
    const body = { ticket, ...app, deviceId: phone.deviceId, signature }
    // Sent without a session token: the ticket from the password and the phone's signature are the
    // proof.
    expect((await server.call('POST', '/auth/login/app/device', body)).body.user.email).toBe(email)
  })
})
