// @vitest-environment node
import { expect, it, onTestFinished } from 'vitest'
import { filingZone } from '@/testing/folders'
import { startTestServer } from '@/testing/testServer'
import { setApiBaseUrl } from '../client'
import { chatApi } from './chatApi'

// The requests are awaited one by one because `server.seen` is read by position further down.
it('sends nothing empty, nothing beyond the limits, and a mail only with its confirmation', async () => {
  const server = await startTestServer(() => ({ items: [] }))
  onTestFinished(async () => void (await server.close()))
  setApiBaseUrl(server.url)

  await chatApi.start(null)
  await chatApi.mails(Array.from({ length: 25 }, (_, at) => `m${at}`))
  await chatApi.sendMailDraft('a/b c')
  await chatApi.uploadToDropzone('z', new Blob(['x']), 'Beleg.pdf', { title: '', source: 'camera' })

  const [start, mails, mail, upload] = server.seen
  expect(start?.url).toBe('/api/chat/start')
  // The ids run from m0 to m24; the limit of 20 makes m19 the last one sent.
  expect(mails?.url).toMatch(/m19$/)
  expect(mail).toMatchObject({ url: '/api/mail/drafts/a%2Fb%20c/send', body: '{"confirm":true}' })
  // The pattern also hits the end of `filename="Beleg.pdf"`, hence the third entry. The empty
  // title leaves no part at all.
  expect(upload?.body.match(/name="[^"]+"/g)).toEqual(['name="source"', 'name="file"', 'name="Beleg.pdf"'])
})

it('names the project of a filing zone that each building site has', async () => {
  const slips = (site: string) =>
    filingZone(site, { name: 'Lieferscheine', folder: { path: ['Baustellen', site, 'Lieferscheine'] } })
  const zones = [slips('Halle 3'), slips('Villa Ott'), filingZone('Post')]
  // Every request gets the same zones, whatever its address.
  const server = await startTestServer(() => zones)
  onTestFinished(async () => void (await server.close()))
  setApiBaseUrl(server.url)

  const offered = await chatApi.dropzones()
  // The two zones called Lieferscheine are told apart by their site, while Post is unique and
  // keeps its plain name.
  expect(offered.map(({ name }) => name)).toEqual([
    'Halle 3 › Lieferscheine',
    'Villa Ott › Lieferscheine',
    'Post',
  ])
})

it('knows the open deadlines and tasks also where those done long ago fill the list', async () => {
  // Exactly 500 items fill the list to its limit. With 499 the open ones wouldn't be asked for,
  // and 'open' would be missing below.
  const done = Array.from({ length: 500 }, (_, at) => ({ id: `done-${at}` }))
  const server = await startTestServer(({ url }) => (url.includes('status=all') ? done : [{ id: 'open' }]))
  onTestFinished(async () => void (await server.close()))
  setApiBaseUrl(server.url)

  for (const list of [chatApi.deadlines, chatApi.tasks])
    expect((await list()).map(({ id }) => id)).toEqual(expect.arrayContaining(['done-0', 'open']))
})
