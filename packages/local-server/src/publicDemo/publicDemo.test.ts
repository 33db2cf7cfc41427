import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => void (server = await startTestServer()))
afterAll(() => server.stop())

const visit = async () => (await server.call('POST', '/demo/start', {})).body

it('shows a painter’s records to anybody, and lets nobody change them', async () => {
  const { token, user, tenant } = await visit()
  expect([user.role, tenant.slug]).toEqual(['guest', 'oeffentliche-demo'])
  const read = async (path: string) => (await server.call('GET', path, undefined, token)).body
  const { items, total } = await read('/documents')
  expect(total).toBeGreaterThan(10)
  expect((await read('/deadlines')).length).toBeGreaterThan(3)
  expect((await read('/tasks')).length).toBeGreaterThan(1)

  for (const [method, path, body] of [
    ['PUT', '/profile/appearance', { theme: 'dark' }],
    ['POST', '/spaces/personal', {}],
    ['POST', '/auth/2fa/setup', {}],
    ['POST', '/ask', { question: 'Was ist offen?' }],
    ['PATCH', `/documents/${items[0].id}`, { title: 'x' }],
  ] as const) {
    expect([path, (await server.call(method, path, body, token)).status]).toEqual([path, 403])
  }
})

it('begins afresh on the next day, and yesterday’s visitors go on', async () => {
  const { token } = await visit()
  const documents = async () => (await server.call('GET', '/documents', undefined, token)).body
  const yesterday = await documents()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  try {
    await visit()
    const today = await documents()
    expect(today.total).toBe(yesterday.total)
    expect(today.items[0].createdAt > yesterday.items[0].createdAt).toBe(true)
  } finally {
    vi.useRealTimers()
  }
})
