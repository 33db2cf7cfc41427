/*
 * Checks over HTTP how apps are allowed, cut back and forbidden. Both tests share one server and
 * its demo data, so the first uses up the sample request and the second finds the grants that are
 * left.
 */
import type { ConnectGrant } from '@vandrel/shared/wire/connect'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const activeOf = (items: ConnectGrant[]) => items.filter(({ revokedAt }) => !revokedAt)

it('gives an app only what it asked for, once, and ends it with its last permission', async () => {
  const member = await server.callerFor('member')
  const decide = (scopes: string[]) =>
    member('POST', '/connect/requests/beispiel/decision', { allow: true, scopes })
  // The sample request never asked for mail.read, so the whole choice is refused and the request
  // stays open for the next try.
  expect((await decide(['documents.read', 'mail.read'])).status).toBe(422)
  expect((await decide([])).status).toBe(422)
  expect((await decide(['documents.read', 'tasks.propose'])).status).toBe(200)
  // The decision before this one removed the request, so there is nothing left to decide.
  expect((await decide(['documents.read'])).status).toBe(404)

  const { items } = (await member('GET', '/connect/grants')).body
  // The list is newest first, which puts the new grant before the member's demo grant.
  const { id, scopes }: ConnectGrant = items[0]
  expect(scopes.map((scope) => scope.id)).toEqual(['documents.read', 'tasks.propose'])
  const takeBack = async (scope: string) =>
    (await member('POST', `/connect/grants/${id}/revoke-scope`, { scope })).body
  expect(await takeBack('documents.read')).toMatchObject({
    revokedAt: null,
    scopes: [{ id: 'tasks.propose' }],
  })
  expect((await takeBack('tasks.propose')).revokedAt).toMatch(/^20/)
})

it('ends all apps when the firm forbids them, and lets only administrators see or decide that', async () => {
  const [owner, member] = [await server.callerFor('owner'), await server.callerFor('member')]
  expect((await member('GET', '/connect/grants?all=1')).status).toBe(403)
  expect((await member('PUT', '/connect/policy', { blocked: true })).status).toBe(403)
  const [own] = activeOf((await owner('GET', '/connect/grants')).body.items)
  // A foreign grant looks missing to a member, hence 404 and not 403.
  expect((await member('POST', `/connect/grants/${own!.id}/revoke`)).status).toBe(404)

  expect((await owner('PUT', '/connect/policy', { blocked: true })).body).toEqual({ blocked: true })
  const { items, blocked } = (await owner('GET', '/connect/grants?all=1')).body
  // Ended grants stay in the list; they only stop being active.
  expect([blocked, items.length > 1, activeOf(items)]).toEqual([true, true, []])
})
