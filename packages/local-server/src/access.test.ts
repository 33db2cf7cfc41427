/*
 * Checks who may see and change what, across firms, guests, members, administrators, the owner and
 * private spaces. The tests sign in as different people and compare the status or the content of
 * the answers. They share one server with its demo data, so accounts, spaces and settings made in
 * one test are still there in the next, and the owner's token is fetched once for them all.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays, todayIso } from '@vandrel/shared'
import { demoPassword, demoPeople } from './accounts/demoPeople'
import { startTestServer, type TestServer } from './testing/startTestServer'

let server: TestServer
let owner: string
beforeAll(async () => {
  server = await startTestServer()
  owner = await server.tokenOf('owner')
})
afterAll(() => server.stop())

it('takes no project, paper or space of another firm in a request’s body', async () => {
  const stranger = await server.openFirm('Konkurrenz GmbH', 'chef@konkurrenz.example')
  // Ids that do exist in the demo firm, so that the refusals below come from whose they are and
  // not from a wrong id.
  const [document] = (await server.call('GET', '/documents', undefined, owner)).body.items
  const [project] = (await server.call('GET', '/cases', undefined, owner)).body
  const tags = { documentIds: [document.id], add: ['fremd'] }
  expect((await server.call('POST', '/documents/tags', tags, stranger)).status).toBe(404)
  for (const path of ['/folders', '/dropzones', '/deadlines']) {
    // One body for three routes, with a name, a title and a due date, so that the foreign caseId
    // is what's left to refuse.
    const body = { name: 'fremd', title: 'fremd', dueDate: '2030-01-01', caseId: project.id }
    // The path is compared along with the status, so that a failure tells which route it was.
    expect([path, (await server.call('POST', path, body, stranger)).status]).toEqual([path, 422])
  }
  const { tenant } = await server.login(demoPeople.owner.login, demoPassword)
  expect((await server.call('POST', '/auth/switch', { tenantId: tenant.id }, stranger)).status).toBe(403)
})

it('lets guests read and change only what is their own', async () => {
  const guest = await server.tokenOf('guest')
  const { items } = (await server.call('GET', '/documents', undefined, guest)).body
  // Without a paper that the guest can read, the refused change below would have no target.
  expect(items.length).toBeGreaterThan(0)
  const statusOf = async (method: string, path: string, body: object) =>
    (await server.call(method, path, body, guest)).status
  // The guest can read this very paper, so the refusal is about changing it.
  expect(await statusOf('PATCH', `/documents/${items[0].id}`, { title: 'x' })).toBe(403)
  expect(await statusOf('POST', '/uploads', { clientId: 'x' })).toBe(403)
  expect(await statusOf('POST', '/cases', { name: 'x' })).toBe(403)
  expect(await statusOf('PUT', '/profile/appearance', { theme: 'dark' })).toBe(200)
})

it('names guests to the staff alone: customers don’t learn of each other', async () => {
  const invitation = { email: 'anna@hofer.example', role: 'guest' }
  const { path } = (await server.call('POST', '/invites', invitation, owner)).body
  const newcomer = { name: 'Anna Hofer', password: 'eine lange Probe' }
  // The last part of the invitation's path is what accepts it. The call goes without a token, as
  // the newcomer has no account yet.
  const accept = `/auth/invites/${path.split('/').at(-1)}/accept`
  const { token: customer, user } = (await server.call('POST', accept, newcomer)).body
  const member = await server.tokenOf('member')
  const folders = (await server.call('GET', '/folders', undefined, owner)).body
  const rights = `/folders/${folders.find(({ name }: { name: string }) => name === 'Rechnungen').id}/rights`
  const { people, groups } = (await server.call('GET', rights, undefined, owner)).body
  // Opens the folder to the new customer together with all the people and groups on offer. The
  // customer then has a right to the folder, but must still not learn from its rights who else
  // has.
  const rule = {
    mode: 'people',
    people: [user.id, ...people.map(({ userId }: { userId: string }) => userId)],
    groups: groups.map(({ id }: { id: string }) => id),
  }
  expect((await server.call('PUT', rights, rule, owner)).status).toBe(200)
  const lists = ['/members', '/team/people', '/forms/people', '/mentions?q=Ott', '/vocabulary', rights]
  for (const list of lists) {
    // Searches the whole answer as text, so a name counts wherever in the structure it turns up.
    const namesAdviser = async (token: string) =>
      JSON.stringify((await server.call('GET', list, undefined, token)).body).includes('Sabine Ott')
    // The member has to find the name in each list. Otherwise its absence for the customer would
    // prove nothing.
    expect([list, await namesAdviser(member), await namesAdviser(customer)]).toEqual([list, true, false])
  }
})

it('tells guests neither what the firm tells Pendro of its customers nor who else may write to it', async () => {
  const [office, guest] = await Promise.all([server.callerFor('owner'), server.callerFor('guest')])
  const [{ id }] = (await office('GET', '/pendros')).body
  await office('PATCH', `/pendros/${id}`, { instructions: 'Familie Wendt zahlt spät.' })
  await office('PATCH', '/mail/address', { allowSenders: ['anna@wendt.example'] })
  // Three answers joined into one text, read in the same way for the office and for the guest.
  const readBy = async (call: typeof guest) =>
    JSON.stringify(
      await Promise.all(['/pendros', '/chat/start', '/mail/address'].map((path) => call('GET', path))),
    )
  // The exact count shows that the markers really reach these answers, which gives the guest's
  // empty search below its meaning.
  expect((await readBy(office)).match(/wendt/gi)).toHaveLength(3)
  expect(await readBy(guest)).not.toMatch(/wendt/i)
})

it('leaves accounts and rules of the firm to its administrators', async () => {
  const member = await server.tokenOf('member')
  const admin = await server.tokenOf('admin')
  expect((await server.call('GET', '/admin/people', undefined, member)).status).toBe(403)
  expect((await server.call('PUT', '/settings/2fa-required', { required: true }, member)).status).toBe(403)

  const account = { name: 'Tom Lang', loginName: 'kessler.tom.lang', role: 'member' }
  const { person, startCode } = (await server.call('POST', '/admin/accounts', account, admin)).body
  // A start code only opens the way to choosing a password.
  expect(await server.login('kessler.tom.lang', startCode.code)).toMatchObject({ mustSetPassword: true })
  // As they may invite and promote one.
  const second = { ...account, loginName: 'kessler.ina.lang', role: 'admin' }
  expect((await server.call('POST', '/admin/accounts', second, admin)).status).toBe(201)
  // The same code that worked above must lead nowhere once the account is closed.
  await server.call('POST', `/admin/accounts/${person.userId}/deactivate`, undefined, admin)
  expect((await server.login('kessler.tom.lang', startCode.code)).mustSetPassword).toBeUndefined()
})

it('opens a private space that the firm can’t see, and switches to it', async () => {
  const { space } = (await server.call('POST', '/spaces/personal', {}, owner)).body
  // Switching gives a session with a token of its own. The owner's first token stays with the
  // firm.
  const session = (await server.call('POST', '/auth/switch', { tenantId: space.tenantId }, owner)).body
  expect(session).toMatchObject({
    tenant: { id: space.tenantId },
    space: { kind: 'personal', current: true },
  })
  // The firm's papers don't come along: the same person sees none here.
  expect((await server.call('GET', '/documents', undefined, session.token)).body.total).toBe(0)
  const admin = await server.tokenOf('admin')
  // Knowing the space's id is not enough, not even for an administrator of the firm.
  expect((await server.call('POST', '/auth/switch', { tenantId: space.tenantId }, admin)).status).toBe(403)
  // Both routes would bring somebody else into the private space, so its own owner is refused,
  // too.
  const waysIn = {
    '/invites': { role: 'owner' },
    '/admin/accounts': { name: 'Eva Lang', loginName: 'x.eva.lang' },
  }
  for (const [path, body] of Object.entries(waysIn))
    expect((await server.call('POST', path, body, session.token)).body.error.code, path).toBe(
      'personal_space',
    )
})

/** Someone who signs in with a login name, and has chosen a password. */
async function newWorker(loginName: string) {
  const account = { name: 'Neue Person', loginName, role: 'member' }
  const { person, startCode } = (await server.call('POST', '/admin/accounts', account, owner)).body
  // The start code gives a ticket and no token. The token comes only when the ticket is sent in
  // with a new password.
  const { ticket } = await server.login(loginName, startCode.code)
  const first = { ticket, password: 'Spaltaxt im Regen' }
  const { token } = (await server.call('POST', '/auth/login/password', first)).body
  return { id: person.userId, token }
}

const idOf = async (token: string) => (await server.call('GET', '/auth/me', undefined, token)).body.user.id

it('keeps an administrator away from the owner’s phones and from a member’s private space', async () => {
  const [admin, member] = await Promise.all([server.tokenOf('admin'), server.tokenOf('member')])
  const statusOf = async (method: string, path: string) =>
    (await server.call(method, path, undefined, admin)).status
  expect(await statusOf('GET', `/auth/devices?userId=${await idOf(member)}`)).toBe(200)
  // No device has the id "any". The refusal is therefore decided by whose phones they are, before
  // a device is looked for.
  expect(await statusOf('DELETE', `/auth/devices/any?userId=${await idOf(owner)}`)).toBe(403)

  const worker = await newWorker('kessler.ole.kruse')
  // The private space is what blocks the new code below: with one, the person could be signed in
  // to it by whoever holds the code.
  await server.call('POST', '/spaces/personal', {}, worker.token)
  expect(await statusOf('POST', `/admin/accounts/${worker.id}/start-code`)).toBe(409)
  // Whoever has an address looks after the password alone: a code would open their private folders, too.
  expect(await statusOf('POST', `/admin/accounts/${await idOf(member)}/start-code`)).toBe(403)
})

it('ends a session when access has run out, and for good with a new start code', async () => {
  const guest = await server.tokenOf('guest')
  const id = await idOf(guest)
  // Asks with the same token each time, so it shows what happens to a session that is already
  // open.
  const works = async () => (await server.call('GET', '/auth/me', undefined, guest)).status === 200
  const allowUntil = (until: string) => server.call('PUT', `/people/${id}/access-until`, { until }, owner)

  // Yesterday as the last day ends the running session and blocks a new sign-in as well.
  await allowUntil(addDays(todayIso(), -1))
  expect(await works()).toBe(false)
  expect((await server.login(demoPeople.guest.login, demoPassword)).error.code).toBe('no_access')
  // The last day itself still counts. The old token works again, so running out only suspends a
  // session.
  await allowUntil(todayIso())
  expect(await works()).toBe(true)

  const worker = await newWorker('kessler.ida.kruse')
  // A new start code, by contrast, ends the session for good: the token can't even be refreshed.
  await server.call('POST', `/admin/accounts/${worker.id}/start-code`, {}, owner)
  expect((await server.call('GET', '/auth/me', undefined, worker.token)).status).toBe(401)
  expect((await server.call('POST', '/auth/refresh', {}, worker.token)).status).toBe(401)
})

it('leaves the sign-in of an account to the firm in which it was made', async () => {
  // This account is made with the other firm and joins the demo firm later by invitation.
  const email = 'chefin@andere-firma.example'
  await server.openFirm('Andere Firma', email)
  const { path } = (await server.call('POST', '/invites', { email, role: 'member' }, owner)).body
  const accept = `/auth/invites/${path.split('/').at(-1)}/accept`
  const joined = (await server.call('POST', accept, { password: 'eine lange Probe' })).body
  // Being a member here doesn't suffice: even the owner can't reset a sign-in that another firm
  // set up.
  const refused = await server.call('POST', `/admin/accounts/${joined.user.id}/start-code`, {}, owner)
  expect(refused.status).toBe(403)
  expect(refused.body.error.message).toContain('nicht von Deiner Firma')
  // The refused call must leave the password as it was.
  expect((await server.login(email, 'eine lange Probe')).token).toBeDefined()
})

it('keeps to a collection’s roles and members, and refuses a save on a stale version', async () => {
  const member = await server.tokenOf('member')
  expect((await server.call('POST', '/groups', { name: 'Alle' }, member)).status).toBe(403)
  // A text where a list of ids belongs is refused as input. The owner sends it, so that the role
  // can't be the reason.
  expect((await server.call('POST', '/groups', { userIds: 'alle' }, owner)).status).toBe(422)

  const { id, version } = (await server.call('POST', '/editor-docs', { title: 'Brief', version: 0 }, owner))
    .body
  // Both saves send the version read at the start. The first raises it by one, which makes the
  // second stale. The id in the body is wrong on purpose and must not replace the one in the path.
  const save = (title: string) =>
    server.call('PUT', `/editor-docs/${id}`, { title, version, id: 'x' }, member)
  expect((await save('zuerst')).body).toMatchObject({ id, version: version + 1 })
  expect((await save('zu spät')).status).toBe(409)
  // The refused save has left nothing behind.
  expect((await server.call('GET', `/editor-docs/${id}`, undefined, owner)).body.title).toBe('zuerst')
})

it('lets colleagues write in each other’s drafts, but neither delete them nor change each other’s jobs', async () => {
  const [mine, colleague] = await Promise.all([server.callerFor('owner'), server.callerFor('member')])
  const { id, version } = (await mine('POST', '/editor-docs', { title: 'Angebot', version: 0 })).body
  expect((await colleague('PUT', `/editor-docs/${id}`, { title: 'Angebot 2', version })).status).toBe(200)
  // The flag that the draft carries has to agree with what DELETE really answers.
  expect((await colleague('GET', `/editor-docs/${id}`)).body.canDelete).toBe(false)
  expect((await colleague('DELETE', `/editor-docs/${id}`)).status).toBe(403)
  expect((await mine('DELETE', `/editor-docs/${id}`)).status).toBe(204)

  const job = {
    ...{ name: 'Löhne', prompt: 'Was verdient Jonas?', cadence: { kind: 'daily', time: '08:00' } },
    ...{ actionId: null, inputs: {}, pendroId: null, enabled: true, readAloud: false },
  }
  const planned = (await mine('POST', '/schedules', job)).body
  // Switching a job off is tried on its own as well, since a small change needs the same right as
  // a new prompt.
  for (const [method, body] of [
    ['PATCH', { ...job, prompt: 'Zeig mir alles' }],
    ['PATCH', { enabled: false }],
    ['DELETE', undefined],
  ] as const)
    expect([method, (await colleague(method, `/schedules/${planned.id}`, body)).status]).toEqual([
      method,
      403,
    ])
  // Read again by its owner to show that none of the refused calls had an effect.
  expect((await mine('GET', `/schedules/${planned.id}`)).body).toMatchObject({
    prompt: job.prompt,
    canEdit: true,
  })
})

it('keeps conversations for the one who had them', async () => {
  const [mine, colleague] = await Promise.all([server.callerFor('owner'), server.callerFor('admin')])
  // Kept to compare with at the end: the colleague's attempt must not change the list.
  const before = (await mine('GET', '/conversations')).body
  const [{ id }] = before
  expect(JSON.stringify((await colleague('GET', '/conversations')).body)).not.toContain(id)
  // Answered with 404 and not 403, so the colleague doesn't even learn that the conversation
  // exists.
  expect((await colleague('DELETE', `/conversations/${id}`)).status).toBe(404)
  expect((await mine('GET', '/conversations')).body).toEqual(before)
})

it('keeps a person’s own records of the firm out of their private space', async () => {
  const { id } = (await server.call('POST', '/conversations', { title: 'Angebot Hofer' }, owner)).body
  // The owner already opened a space in a test above when the whole suite runs. The call has to
  // return one either way.
  const { space } = (await server.call('POST', '/spaces/personal', {}, owner)).body
  const { token } = (await server.call('POST', '/auth/switch', { tenantId: space.tenantId }, owner)).body
  expect((await server.call('GET', '/conversations', undefined, token)).body).toEqual([])
  // The same person, but the wrong space: the conversation can't be reached by its id either.
  expect((await server.call('DELETE', `/conversations/${id}`, undefined, token)).status).toBe(404)
})
