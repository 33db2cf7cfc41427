/*
 * Checks the operator's pages over HTTP against one running test server that all tests share. What
 * one test saves is still there for the next, so the imprint test sets its own details before it
 * looks at them.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

// Expects 404 and not 403, so the answer doesn't tell that the pages exist.
it.each(['owner', 'member'] as const)('shows a developer’s pages to no %s', async (person) => {
  const call = await server.callerFor(person)
  for (const page of ['betrieb', 'storage', 'storage/tenants', 'handbuch']) {
    expect((await call('GET', `/dev/${page}`)).status).toBe(404)
  }
})

it('fills the imprint from what was typed, as text, and drops a release with the next change', async () => {
  const token = await server.tokenOf('developer')
  const save = (company: string) => server.call('PUT', '/dev/betrieb/angaben', { company }, token)
  // Fetched without a token, as the imprint is open to everybody.
  const imprint = async () => (await fetch(`${server.url}/api/impressum`)).text()
  const release = (version: number) =>
    server.call('POST', '/dev/betrieb/rechtstexte/impressum/freigeben', { confirm: true, version }, token)

  await save('<script>alert(1)</script>')
  expect(await imprint()).toContain('&lt;script&gt;alert(1)&lt;/script&gt;')
  // The current version is 1, so a release for version 0 is refused and the draft mark stays.
  expect((await release(0)).status).toBe(409)
  expect((await release(1)).status).toBe(204)
  expect(await imprint()).not.toContain('Entwurf')
  // Saving new details empties the releases, which brings the draft mark back.
  await save('Kessler Betrieb')
  expect(await imprint()).toContain('Entwurf')
})

it('really writes to its folder when it tests it', async () => {
  const token = await server.tokenOf('developer')
  const probe = await server.call('POST', '/dev/storage/buckets/lokal/test', {}, token)
  // The three steps are writing, reading and deleting, in this order.
  expect(probe.body).toMatchObject({ ok: true, steps: [{ ok: true }, { ok: true }, { ok: true }] })
  // The result is also kept, so the storage overview shows it afterwards.
  const { body } = await server.call('GET', '/dev/storage', undefined, token)
  expect(body.buckets[0].lastProbe.ok).toBe(true)
})
