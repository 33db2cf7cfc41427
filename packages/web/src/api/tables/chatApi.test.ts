// @vitest-environment node
import { expect, it, onTestFinished } from 'vitest'
import { startTestServer } from '@/testing/testServer'
import { setApiBaseUrl } from '../client'
import { chatApi } from './chatApi'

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
  expect(mails?.url).toMatch(/m19$/)
  expect(mail).toMatchObject({ url: '/api/mail/drafts/a%2Fb%20c/send', body: '{"confirm":true}' })
  expect(upload?.body.match(/name="[^"]+"/g)).toEqual(['name="source"', 'name="file"', 'name="Beleg.pdf"'])
})
