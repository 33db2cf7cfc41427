/*
 * Checks notifications from outside, through a running test server that both tests share. The
 * first follows one event stream through a fixed order of events, the second watches the list
 * while a paper is uploaded and confirmed.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

it('tells a colleague at once that an approval waits', async () => {
  const [owner, admin] = await Promise.all([server.tokenOf('owner'), server.tokenOf('admin')])
  const abort = new AbortController()
  const stream = await fetch(`${server.url}/api/notifications/stream`, {
    headers: { Authorization: `Bearer ${admin}` },
    signal: abort.signal,
  })
  const reader = stream.body!.pipeThrough(new TextDecoderStream()).getReader()
  // Takes one chunk of the stream as one event and cuts off the "data: " in front; JSON.parse
  // ignores the line breaks at the end.
  const next = async () => JSON.parse((await reader.read()).value!.replace(/^data: /, ''))
  // The opening count has to be read before the request below, or it would be taken for the
  // approval's event.
  expect(await next()).toEqual({ type: 'count', unread: 0 })

  const { user } = (await server.call('GET', '/auth/me', undefined, admin)).body
  await server.call('POST', '/tasks/request-approval', { title: 'Neue Säge', assigneeId: user.id }, owner)
  const event = await next()
  expect(event).toMatchObject({
    type: 'notification',
    unread: 1,
    notification: { kind: 'approval', read: false },
  })

  await server.call('POST', `/notifications/${event.notification.id}/read`, {}, admin)
  expect(await next()).toEqual({ type: 'count', unread: 0 })
  abort.abort()
  // Reading from an aborted stream may reject, which is expected here and must not fail the test.
  await reader.read().catch(() => {})
})

it('asks to look at a paper until somebody has', async () => {
  const [owner, admin] = [await archiveOf(server, 'owner'), await server.callerFor('admin')]
  const { id } = await owner.upload('Zettel ohne Absender')
  const isUnread = async () =>
    (await owner.get('/notifications')).items.some(
      ({ href, read }: { href: string; read: boolean }) => href === `/dokument/${id}` && !read,
    )
  // Polled, as the notice may come some time after the upload was answered. After the confirmation
  // it is checked just once: it has to be settled by the time that call returns.
  await expect.poll(isUnread).toBe(true)
  await admin('POST', `/documents/${id}/confirm`, {})
  expect(await isUnread()).toBe(false)
})
