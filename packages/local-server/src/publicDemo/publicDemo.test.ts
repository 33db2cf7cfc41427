/*
 * Visits the public demo over HTTP, as a browser would, on one server shared by all three tests.
 * The first visit builds the demo firm, and later visits find it there until the last test moves
 * the clock on by a day.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => void (server = await startTestServer()))
afterAll(() => server.stop())

/**
 * Each call makes another guest with a token of its own, so two calls stand for two visitors.
 */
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
    ['PATCH', `/documents/${items[0].id}`, { title: 'x' }],
  ] as const) {
    // The path is compared along with the status so that a failure names the route that let the
    // guest through.
    expect([path, (await server.call(method, path, body, token)).status]).toEqual([path, 403])
  }
})

it('keeps what one visitor asks from the next', async () => {
  const [first, second] = [await visit(), await visit()]
  const ask = { question: 'Welche Rechnungen sind offen?' }
  const answer = await fetch(`${server.url}/api/ask`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${first.token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(ask),
  })
  // Reading the whole body waits for the end of the answer, so the conversation is there before
  // the lists are compared.
  expect(await answer.text()).toContain('"type":"done"')
  const talks = async ({ token }: typeof first) =>
    JSON.stringify((await server.call('GET', '/conversations', undefined, token)).body)
  expect([await talks(first), await talks(second)].map((text) => text.includes('"title"'))).toEqual([
    true,
    false,
  ])
})

it('begins afresh on the next day', async () => {
  const newest = async () => {
    const { token } = await visit()
    const { items, total } = (await server.call('GET', '/documents', undefined, token)).body
    return { total, createdAt: items[0].createdAt }
  }
  const yesterday = await newest()
  // Faking Date alone leaves real timers running for the requests. The 86,400,000 ms are one day,
  // enough to give the demo another date.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  try {
    const today = await newest()
    // An equal total shows that the old papers were cleared and not added to.
    expect(today.total).toBe(yesterday.total)
    expect(today.createdAt > yesterday.createdAt).toBe(true)
  } finally {
    vi.useRealTimers()
  }
})
