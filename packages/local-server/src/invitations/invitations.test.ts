/*
 * Runs invitations against a real test server, from sending the link to joining the firm. All
 * tests share one server and what earlier ones left on it. Some use a firm opened for this
 * purpose, whose token is in chief; the two about people who come back use the demo firm, because
 * they need somebody who already had access to something.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { demoPassword, demoPeople } from '../accounts/demoPeople'
import { totpCode } from '../accounts/totp'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let chief: string
beforeAll(async () => {
  server = await startTestServer()
  chief = await server.openFirm('Malerei Sommer', 'sommer@maler.example')
})
afterAll(() => server.stop())

/**
 * A refused invitation has neither an invite nor a path in its body. The id is then undefined and
 * the link useless, so such calls are judged by their status alone.
 */
async function invite(terms: object, token = chief) {
  const { status, body } = await server.call('POST', '/invites', terms, token)
  return { status, id: body.invite?.id, link: `/auth/invites/${body.path?.split('/').at(-1)}` }
}
const accept = (link: string, body: object) => server.call('POST', `${link}/accept`, body)

it('makes one person a member of the firm, once', async () => {
  // Capital letters in the address are deliberate: the invitation is expected to show it in lower
  // case.
  const { link } = await invite({ email: 'Lea@Maler.example', role: 'member' })
  expect((await server.call('GET', link)).body).toEqual({
    invitedBy: 'Probe Person',
    tenantName: 'Malerei Sommer',
    role: 'member',
    email: 'lea@maler.example',
    accountExists: false,
  })
  const person = { name: 'Lea Lang', password: 'Rauhfaser-1984' }
  // The refused password must not use up the link, since the very next call joins with it.
  expect((await accept(link, { ...person, password: 'kurz' })).status).toBe(422)
  const { body } = await accept(link, person)
  expect(body).toMatchObject({ user: { role: 'member' }, tenant: { name: 'Malerei Sommer' } })
  // The same link and the same person again: once accepted, an invitation is gone, and the list of
  // open ones is empty too.
  expect((await accept(link, person)).status).toBe(404)
  expect((await server.call('GET', '/invites', undefined, chief)).body.items).toEqual([])
  expect((await invite({ email: 'lea@maler.example' })).status).toBe(409)
  // Uses the token that the new member got on joining, to show that a plain member can't invite
  // anybody.
  expect((await invite({ email: 'x@maler.example' }, body.token)).status).toBe(403)
  expect((await invite({ role: 'owner', accessUntil: '2099-01-01' })).status).toBe(422)
})

it('adds the firm to an account only after its password and its second factor', async () => {
  const { login, totpSecret } = demoPeople.secondFactor
  const { link } = await invite({ email: login, role: 'guest' })
  expect((await server.call('GET', link)).body.accountExists).toBe(true)
  // A wrong password leaves the invitation open as well; the right one follows on the same link.
  expect((await accept(link, { password: 'falsch' })).status).toBe(403)
  const { body } = await accept(link, { password: demoPassword })
  expect(body).toMatchObject({ needsTotp: true, totp: true })
  // The password alone yields only a ticket for the second step. No token may be given out yet,
  // and the list of members mustn't show the person.
  expect(body.token).toBeUndefined()
  // A function, because the list is fetched once before the second factor and once after it.
  const people = async () => (await server.call('GET', '/members', undefined, chief)).body.items
  expect(await people()).not.toContainEqual(expect.objectContaining({ email: login }))
  const code = { ticket: body.ticket, code: totpCode(totpSecret) }
  expect((await server.call('POST', '/auth/login/2fa', code)).body.tenant.name).toBe('Malerei Sommer')
  expect(await people()).toContainEqual(expect.objectContaining({ email: login, role: 'guest' }))
  // The link was used up by the completed login, although the accept call itself had come earlier.
  expect((await accept(link, { password: demoPassword })).status).toBe(404)
})

it('opens to somebody who had left only what is shared anew', async () => {
  const [boss, guest] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'guest')])
  const { name, login } = demoPeople.guest
  const people = (await boss.get('/members')).items
  const { userId } = people.find((one: { name: string }) => one.name === name)
  const { id: notebookId } = (await boss.call('POST', '/notebooks', { name: 'Steuer' })).body
  const shares = [{ kind: 'user', id: userId, canWrite: false }]
  await boss.call('PATCH', `/notebooks/${notebookId}`, { visibility: 'shared', shares })
  // Counts folders, channels and notebooks, in that order, as the given person sees them.
  const seen = async ({ get }: Archive) => [
    (await get('/folders')).length,
    (await get('/team/channels')).channels.length,
    (await get('/notebooks')).length,
  ]
  // Their smallest count is above zero, so the guest could see something of each kind. Without
  // this the zeros at the end would prove nothing.
  expect(Math.min(...(await seen(guest)))).toBeGreaterThan(0)

  await boss.call('DELETE', `/members/${userId}`)
  const { link } = await invite({ email: login, role: 'guest' }, await server.tokenOf('owner'))
  expect((await accept(link, { password: demoPassword })).status).toBe(200)
  // Fetched through a new archiveOf, not through the guest's archive from before the removal.
  expect(await seen(await archiveOf(server, 'guest'))).toEqual([0, 0, 0])
})

it('opens no folder of their former groups to a colleague who comes back as a guest', async () => {
  const boss = await archiveOf(server, 'owner')
  const { name, login } = demoPeople.member
  const people = (await boss.get('/members')).items
  const { userId } = people.find((one: { name: string }) => one.name === name)
  const { id: groupId } = (await boss.call('POST', '/groups', { name: 'Kasse', userIds: [userId] })).body
  const { id } = (await boss.call('POST', '/folders', { name: 'Kassenbuch' })).body
  // The folder is open to the group alone and to no single person, so only the membership in that
  // group can show it to the colleague.
  await boss.call('PUT', `/folders/${id}/rights`, { mode: 'people', people: [], groups: [groupId] })
  const folder = async () => (await archiveOf(server, 'member')).folder('Kassenbuch')
  // Proves that the group really opened the folder before the membership ends.
  expect(await folder()).toBeDefined()

  // Here a day in the past ends the access, where the test above deletes the member. The person
  // can then be invited anew, while a current member is answered with 409.
  await boss.call('PUT', `/people/${userId}/access-until`, { until: '2020-01-31' })
  const { link } = await invite({ email: login, role: 'guest' }, await server.tokenOf('owner'))
  expect((await accept(link, { password: demoPassword })).status).toBe(200)
  expect(await folder()).toBeUndefined()
})

it('ends a link when the invitation is withdrawn or sent again', async () => {
  // Both invitations go to the same address, so the second counts as sending the first again and
  // ends its link.
  const first = await invite({ email: 'tim@maler.example' })
  const second = await invite({ email: 'tim@maler.example' })
  expect((await server.call('GET', first.link)).status).toBe(404)
  // Withdrawn by the id of the invitation; the link sent with it must stop working too.
  expect((await server.call('DELETE', `/invites/${second.id}`, undefined, chief)).status).toBe(204)
  expect((await accept(second.link, { name: 'Tim', password: 'Rauhfaser-1984' })).status).toBe(404)
})
