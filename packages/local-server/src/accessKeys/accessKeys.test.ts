/*
 * Drives the key, webhook and app routes over HTTP against one test server and also reads the
 * journal that this server writes to disk. All tests share the server and its data, so what the
 * first one creates is still stored when the second one runs. An owner makes most calls; an admin
 * joins where the border between two people is tested.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Awaited<ReturnType<TestServer['callerFor']>>
beforeAll(async () => {
  server = await startTestServer()
  owner = await server.callerFor('owner')
})
afterAll(() => server.stop())

it('tells each secret once and keeps none', async () => {
  const made = [
    await owner('POST', '/api-keys', { name: 'Warenwirtschaft', scope: 'read' }),
    await owner('POST', '/me/access-tokens', { name: 'Claude', purpose: 'mcp' }),
    await owner('POST', '/webhooks', { url: 'https://erp.example/hook', events: ['document.filed'] }),
    await owner('POST', '/connect/clients', {
      name: 'Lager',
      redirectUris: ['lager://zurueck'],
      confidential: true,
    }),
  ]
  // Apps answer with `clientSecret`, the other three routes with `secret`.
  const secrets = made.map(({ body }) => (body.secret ?? body.clientSecret) as string)
  expect(new Set(secrets).size).toBe(4)
  expect(secrets[0]).toMatch(new RegExp(`^vandrel_${made[0]!.body.key.prefix}.{20}`))

  const lists = await Promise.all(
    ['/api-keys', '/me/access-tokens', '/webhooks', '/connect/clients'].map((path) => owner('GET', path)),
  )
  const kept = readFileSync(join(server.data, 'journal.ndjson'), 'utf8') + JSON.stringify(lists)
  // The leading `vandrel_` is cut off first, so a bare token in the journal or in a list would be
  // found too.
  expect(secrets.filter((secret) => kept.includes(secret.replace('vandrel_', '')))).toEqual([])
})

it('keeps a withdrawn key in the list, and a token to its person', async () => {
  const { key } = (await owner('POST', '/me/access-tokens', { name: 'Outlook', purpose: 'outlook' })).body
  const revoke = `/me/access-tokens/${key.id}/revoke`
  const admin = await server.callerFor('admin')
  // Even an admin gets 404, because the token table is looked up per user.
  expect((await admin('POST', revoke)).status).toBe(404)
  const { revokedAt } = (await owner('POST', revoke)).body
  expect(revokedAt).toMatch(/^20/)
  // A second revoke must return the first time unchanged.
  expect((await owner('POST', revoke)).body.revokedAt).toBe(revokedAt)
  expect((await owner('GET', '/me/access-tokens')).body.items[0]).toMatchObject({ id: key.id, revokedAt })
  expect((await admin('GET', '/me/access-tokens')).body.items).toEqual([])
})

// The webhook rows fail on the http scheme and on the empty event list.
it.each([
  ['POST', '/webhooks', { url: 'http://erp.example', events: ['document.filed'] }],
  ['POST', '/webhooks', { url: 'https://erp.example', events: [] }],
  ['POST', '/connect/clients', { name: 'x', redirectUris: ['javascript:alert(1)'], confidential: true }],
  ['POST', '/chatops/channels', { kind: 'slack', name: '#buero', webhookUrl: null, commandSecret: ' ' }],
  ['PUT', '/peppol/participant', { participantId: '9930:DE123456789' }],
])('refuses %s %s with %o', async (method, path, body) => {
  expect((await owner(method, path, body)).status).toBe(422)
})
