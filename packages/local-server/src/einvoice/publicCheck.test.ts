/*
 * Sends the same broken PDF to the open check route twice at once and then once more, to show that
 * reading is exclusive and recovers from a failure.
 */
import { expect, it, onTestFinished } from 'vitest'
import { startTestServer } from '../testing/startTestServer'

it('reads one PDF of visitors at a time, and the next after one that failed', async () => {
  const server = await startTestServer()
  onTestFinished(() => server.stop())
  const send = async () =>
    (await server.call('POST', '/public/einvoice/check', { pdfBase64: btoa('%PDF-1.7 kaputt') })).status

  expect((await Promise.all([send(), send()])).sort()).toEqual([422, 429])
  // A 429 here would mean that the failed read had left the reader marked as busy.
  expect(await send()).toBe(422)
})
