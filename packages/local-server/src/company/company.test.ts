/*
 * Tests the firm's own details through HTTP: how they are checked and spelled, who may change
 * them, and which name a private space shows to others.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('keeps what is valid in one spelling, and names the field that is not', async () => {
  const call = await server.callerFor('owner')
  const patch = (body: object) => call('PATCH', '/settings/company', body)
  const before = (await call('GET', '/settings/company')).body

  // The valid city comes along on purpose: one bad field refuses the whole change, as the
  // comparison with `before` shows.
  const refused = await patch({ city: 'Köln', iban: 'DE00 1234' })
  expect(refused).toMatchObject({ status: 400, body: { error: { details: [{ path: 'iban' }] } } })
  // Two letters and nine digits alone aren't enough to be accepted.
  expect((await patch({ vatId: 'DE123456789' })).body.error.message).toContain('USt-IdNr.')
  expect((await call('GET', '/settings/company')).body).toEqual(before)

  // The IBAN loses its spaces and gets capitals, and `stateName` is derived from `state`.
  expect((await patch({ iban: 'de89 3704 0044 0532 0130 00', state: 'HE', phone: null })).body).toEqual({
    ...before,
    iban: 'DE89370400440532013000',
    state: 'HE',
    stateName: 'Hessen',
    phone: null,
  })
  // Even an empty change is refused to a member.
  expect((await (await server.callerFor('member'))('PATCH', '/settings/company', {})).status).toBe(403)
})

it('writes letters and asks others from a private space in the name of its person', async () => {
  const token = await server.tokenOf('owner')
  const { tenantId } = (await server.call('POST', '/spaces/personal', {}, token)).body.space
  // The switch gives a new token, and the calls below use it to act in the private space.
  const session = (await server.call('POST', '/auth/switch', { tenantId }, token)).body
  const call = (method: string, path: string, body?: object) => server.call(method, path, body, session.token)
  expect((await call('GET', '/editor/letterhead')).body.name).toBe('Miriam Kessler')

  const letter = (await call('POST', '/editor-docs', { title: 'Kündigung', kind: 'letter' })).body
  const { document } = (await call('POST', `/editor-docs/${letter.id}/export`, {})).body
  const { sender } = (await call('GET', `/documents/${document.id}`)).body
  expect(sender).toMatchObject({ name: 'Miriam Kessler' })

  const [form] = (await call('GET', '/forms')).body
  const { link } = (await call('POST', `/forms/${form.id}/public`, { enabled: true })).body
  // The link's leading `/f` is replaced by the path of the public route, which is called without a
  // token.
  expect((await server.call('GET', `/public/forms${link.slice('/f'.length)}`)).body.tenantName).toBe(
    'Miriam Kessler',
  )
})
