/*
 * Checks over HTTP how a profile is forgotten and how it is changed. Both tests share one server
 * with the demo data, and the first deletes the owner's profile, so the second starts from the
 * defaults.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('forgets what one person taught, and for the whole firm only at the wish of its management', async () => {
  const [owner, admin, member] = await Promise.all([
    server.callerFor('owner'),
    server.callerFor('admin'),
    server.callerFor('member'),
  ])
  const learned = async () => (await owner('GET', '/profile')).body.learned
  const before = await learned()
  const own = before.items.filter(({ byYou }: { byYou: boolean }) => byYou).length
  // The demo data holds 7 learned places, 4 of them taught by the owner.
  expect([own, before.total]).toEqual([4, 7])

  // The member has taught nothing, so nothing is deleted, and may not delete for all.
  expect((await member('DELETE', '/profile/learned')).body).toEqual({ deleted: 0 })
  expect((await member('DELETE', '/profile/learned?all=true')).status).toBe(403)
  expect((await owner('GET', '/profile')).body.topActions[0]).toEqual({
    id: 'was-braucht-mich',
    title: 'Was braucht mich?',
    uses: 23,
    favorite: true,
  })
  expect((await owner('DELETE', '/profile')).status).toBe(204)
  expect((await owner('GET', '/profile')).body).toMatchObject({ habits: [], topActions: [] })
  // Deleting the profile took the owner's 4 places along. The 3 of the admin stay until the admin
  // deletes for everybody.
  expect(await learned()).toMatchObject({ total: 3, items: [{ byYou: false }, {}, {}] })
  expect((await admin('DELETE', '/profile/learned?all=true')).body).toEqual({ deleted: 3 })
})

it('keeps changes of single fields, and works out what follows from them', async () => {
  const owner = await server.callerFor('owner')
  await owner('PUT', '/profile', { role: 'bauleiter', workplaces: ['baustelle'], salutation: 'sie' })
  const { body } = await owner('PUT', '/profile', { privacy: { place: true } })
  // Just place was sent: routines and style keep their defaults, and the role is still there from
  // the first change. The building site as workplace turns offlineStock on.
  expect(body).toMatchObject({
    role: 'bauleiter',
    privacy: { routines: true, style: true, place: true },
    hints: { salutation: 'sie', offlineStock: true },
  })
  expect(body.knows).toContainEqual({
    label: 'Wo Du arbeitest',
    icon: 'building',
    value: 'Auf der Baustelle (oft ohne Netz)',
  })
})
