/*
 * Runs uploads against a local test server to pin down when a file counts as taken, which error a
 * failure gives and when the hook or the sign-out follows. Each test sets `answer`, which handles
 * every request but the preflight. Address, token, hook and handler are set anew before each test,
 * because the modules keep them from one test to the next.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { setAfterUploadHook, setApiBaseUrl, setToken, setUnauthorizedHandler } from './client'
import { uploadToDropzone } from './tables/placingCalls'
import { beginNextSession } from './session'
import { type Answer, refuse, startTestServer } from '@/testing/testServer'
import { uploadDocument, uploadTimeoutFor } from './uploadDocument'

// Each started block of 100,000 bytes adds a second: 100,001 bytes start a second block, so
// 120,000 + 2 × 1000 = 122,000.
it.each([
  [0, 120_000],
  [100_000, 121_000],
  [100_001, 122_000],
  [250_000, 123_000],
])('allows %i bytes %i ms', (size, ms) => {
  expect(uploadTimeoutFor(size)).toBe(ms)
})

describe('an upload', () => {
  let answer: Answer
  let server: Awaited<ReturnType<typeof startTestServer>>
  const hook = vi.fn()
  const unauthorized = vi.fn()
  const file = new File(['Inhalt'], 'beleg.txt', { type: 'text/plain' })
  const taken = { document: { id: 'd', docType: 'beleg', mime: 'text/plain' } }

  beforeEach(async () => {
    vi.clearAllMocks()
    server = await startTestServer((request, response) => {
      response.setHeader('Access-Control-Allow-Origin', '*')
      // The bearer token makes the browser ask with OPTIONS first, and `*` doesn't cover
      // `authorization`, so it is named as well.
      response.setHeader('Access-Control-Allow-Headers', '*, authorization')
      return request.method === 'OPTIONS' ? refuse(response, 204) : answer(request, response)
    })
    setApiBaseUrl(server.url)
    setToken('t')
    setAfterUploadHook(hook)
    setUnauthorizedHandler(unauthorized)
  })
  afterEach(() => server.close())

  it('sends fields and file as one form', async () => {
    answer = () => taken
    const onProgress = vi.fn()
    // Empty text and `null` are left out, but 0 is a value and must arrive; the object travels as
    // JSON.
    const fields = { source: 'upload', caseId: '', none: null, meta: { a: 1 }, page: 0 }
    expect(await uploadDocument(file, fields, { onProgress })).toEqual(taken)

    const sent = server.seen.find(({ method }) => method === 'POST')
    expect(sent).toMatchObject({ url: '/api/documents', headers: { authorization: 'Bearer t' } })
    // Takes the raw multipart body apart: field name, file name if there is one, and the content
    // up to the next boundary.
    const parts = [
      ...(sent?.body.matchAll(/name="(\w+)"(?:; filename="(.+?)")?[^]*?\r\n\r\n([^]*?)\r\n--/g) ?? []),
    ]
    expect(parts.map((part) => part.slice(1))).toEqual([
      ['source', undefined, 'upload'],
      ['meta', undefined, '{"a":1}'],
      ['page', undefined, '0'],
      ['file', 'beleg.txt', 'Inhalt'],
    ])
    expect(onProgress).toHaveBeenLastCalledWith(1)
    expect(hook).toHaveBeenCalledExactlyOnceWith(file, taken)
  })

  it.each(['<html>Willkommen im Hotel</html>', '', '[]', 'null'])(
    'is not taken when the server answers 200 with "%s"',
    async (body) => {
      answer = (_request, response) => void response.end(body)
      const onProgress = vi.fn()
      await expect(uploadDocument(file, {}, { onProgress })).rejects.toMatchObject({ status: 502 })
      await expect(uploadToDropzone('z', file)).rejects.toMatchObject({ status: 502 })
      expect(hook).not.toHaveBeenCalled()
    },
  )

  it('that ends after the session does not act for the next user', async () => {
    answer = () => {
      // The session changes while the request is still open, so the one noted at the start no
      // longer matches. The caller gets the answer all the same.
      beginNextSession()
      return taken
    }
    expect(await uploadDocument(file)).toEqual(taken)
    expect(hook).not.toHaveBeenCalled()
  })

  it('fails as an abort only when the caller aborts', async () => {
    // A signal that is aborted beforehand stops the upload before a request is made.
    await expect(uploadDocument(file, {}, { signal: AbortSignal.abort() })).rejects.toMatchObject({
      isAborted: true,
    })
    expect(server.seen).toEqual([])

    answer = () => undefined
    const controller = new AbortController()
    const aborted = uploadDocument(file, {}, { signal: controller.signal })
    // Waits until the server has seen a request, so that the abort hits an upload under way and
    // not one that hasn't begun.
    await vi.waitFor(() => expect(server.seen.length).toBeGreaterThan(0))
    controller.abort()
    await expect(aborted).rejects.toMatchObject({ isAborted: true })

    answer = (_request, response) => void response.destroy()
    await expect(uploadDocument(file)).rejects.toMatchObject({ code: 'network' })
    answer = () => undefined
    await expect(uploadDocument(file, {}, { timeoutMs: 50 })).rejects.toMatchObject({ code: 'timeout' })
  })

  it('ends the session on 401 unless the token was refreshed meanwhile', async () => {
    answer = (_request, response) => refuse(response, 401)
    for (const upload of [() => uploadDocument(file), () => uploadToDropzone('z', file)]) {
      await expect(upload()).rejects.toMatchObject({ status: 401, code: 'unauthorized' })
    }
    expect(unauthorized).toHaveBeenCalledTimes(2)

    // The call runs up to its first wait before the next line, so it carries the old token. Its
    // 401 says nothing about the new one, and the count stays at 2.
    const late = uploadDocument(file)
    setToken('refreshed')
    await expect(late).rejects.toMatchObject({ status: 401 })
    expect(unauthorized).toHaveBeenCalledTimes(2)
  })
})
