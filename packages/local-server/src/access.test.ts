import { afterAll, beforeAll, expect, it } from 'vitest'
import { demoPassword, demoPeople } from './demo/demoPeople'
import { startTestServer, type TestServer } from './testing/startTestServer'

let server: TestServer
let owner: string
beforeAll(async () => {
  server = await startTestServer()
  owner = await server.tokenOf('owner')
})
afterAll(() => server.stop())

it.each([
  '/documents',
  '/cases',
  '/folders/tree',
  '/search?q=holz',
  '/today',
  '/notifications/stream',
  '/uploads/x',
])('answers %s only to people who are signed in', async (path) => {
  expect((await server.call('GET', path)).status).toBe(401)
  expect((await server.call('GET', path, undefined, 'abc.def.ghi')).status).toBe(401)
})

it('shows nothing of one firm to another', async () => {
  const stranger = await server.openFirm('Konkurrenz GmbH', 'chef@konkurrenz.example')
  const get = async (path: string, token: string) => (await server.call('GET', path, undefined, token)).body
  const [document] = (await get('/documents?type=rechnung', owner)).items
  const [project] = await get('/cases', owner)
  const [folder] = (await get('/folders/tree', owner)).items
  const [deadline] = await get('/deadlines', owner)
  const [task] = await get('/tasks', owner)
  const { facts } = await get(`/documents/${document.id}`, owner)

  expect((await get('/documents', stranger)).items).toEqual([])
  expect((await get('/search?q=holz', stranger)).items).toEqual([])
  expect(await get('/cases', stranger)).toEqual([])
  const foreign: [method: string, path: string, body?: object][] = [
    ['GET', `/documents/${document.id}`],
    ['GET', `/documents/${document.id}/file`],
    ['GET', `/documents/${document.id}/file-token`],
    ['GET', `/documents/${document.id}/thumb`],
    ['PATCH', `/documents/${document.id}`, { title: 'fremd' }],
    ['POST', '/documents/tags', { documentIds: [document.id], add: ['fremd'] }],
    ['PATCH', `/facts/${facts[0].id}`, { valueText: 'fremd' }],
    ['GET', `/cases/${project.id}`],
    ['GET', `/folders/${folder.id}/table`],
    ['PATCH', `/deadlines/${deadline.id}`, { status: 'done' }],
    ['POST', `/tasks/${task.id}/action`, { actionId: 'done' }],
  ]
  for (const [method, path, body] of foreign) {
    expect([path, (await server.call(method, path, body, stranger)).status]).toEqual([path, 404])
  }
  for (const path of ['/folders', '/dropzones', '/deadlines']) {
    const body = { name: 'fremd', title: 'fremd', dueDate: '2030-01-01', caseId: project.id }
    expect([path, (await server.call('POST', path, body, stranger)).status]).toEqual([path, 422])
  }
  const { tenant } = await server.login(demoPeople.owner.login, demoPassword)
  expect((await server.call('POST', '/auth/switch', { tenantId: tenant.id }, stranger)).status).toBe(403)
})

it('lets guests read and change only what is their own', async () => {
  const guest = await server.tokenOf('guest')
  const { items } = (await server.call('GET', '/documents', undefined, guest)).body
  expect(items.length).toBeGreaterThan(0)
  const statusOf = async (method: string, path: string, body: object) =>
    (await server.call(method, path, body, guest)).status
  expect(await statusOf('PATCH', `/documents/${items[0].id}`, { title: 'x' })).toBe(403)
  expect(await statusOf('POST', '/uploads', { clientId: 'x' })).toBe(403)
  expect(await statusOf('POST', '/cases', { name: 'x' })).toBe(403)
  expect(await statusOf('PUT', '/profile/appearance', { theme: 'dark' })).toBe(200)
})

it('leaves accounts and rules of the firm to its administrators', async () => {
  const member = await server.tokenOf('member')
  const admin = await server.tokenOf('admin')
  expect((await server.call('GET', '/admin/people', undefined, member)).status).toBe(403)
  expect((await server.call('PUT', '/settings/2fa-required', { required: true }, member)).status).toBe(403)

  const account = { name: 'Tom Lang', loginName: 'kessler.tom.lang', role: 'member' }
  const { person, startCode } = (await server.call('POST', '/admin/accounts', account, admin)).body
  expect(await server.login('kessler.tom.lang', startCode.code)).toMatchObject({ mustSetPassword: true })
  expect((await server.call('POST', '/admin/accounts', { ...account, role: 'admin' }, admin)).status).toBe(
    403,
  )
  await server.call('POST', `/admin/accounts/${person.userId}/deactivate`, undefined, admin)
  expect((await server.login('kessler.tom.lang', startCode.code)).mustSetPassword).toBeUndefined()
})

it('opens a private space that the firm can’t see, and switches to it', async () => {
  const { space } = (await server.call('POST', '/spaces/personal', {}, owner)).body
  const session = (await server.call('POST', '/auth/switch', { tenantId: space.tenantId }, owner)).body
  expect(session).toMatchObject({
    tenant: { id: space.tenantId },
    space: { kind: 'personal', current: true },
  })
  expect((await server.call('GET', '/documents', undefined, session.token)).body.total).toBe(0)
  const admin = await server.tokenOf('admin')
  expect((await server.call('POST', '/auth/switch', { tenantId: space.tenantId }, admin)).status).toBe(403)
})
