/*
 * Runs a real test server over a small client folder built in a temporary directory and checks
 * what it answers: start page, caching, compression, and errors for what is missing. One file lies
 * beside the client folder, and its text must not turn up in any answer to the odd paths. Requests
 * go through node:http so that those paths arrive unchanged.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

const root = mkdtempSync(join(tmpdir(), 'vandrel-client-'))
const client = join(root, 'dist')
let server: TestServer

beforeAll(async () => {
  mkdirSync(join(client, 'assets'), { recursive: true })
  writeFileSync(join(root, 'secret.txt'), 'geheim')
  // One inline script and one with a src: only the first may get a hash in the content policy.
  writeFileSync(join(client, 'index.html'), '<script>start()</script><script src="/assets/a.js"></script>')
  writeFileSync(join(client, 'sw.js'), 'worker')
  writeFileSync(join(client, 'assets', 'a-1234.js'), 'code'.repeat(500))
  server = await startTestServer({ client })
})
afterAll(async () => {
  await server.stop()
  rmSync(root, { recursive: true })
})

/** Sends the path as it is written; fetch would tidy it up first. */
function get(path: string, headers: Record<string, string> = {}) {
  return new Promise<{ status?: number; headers: NodeJS.Dict<string | string[]>; text: string }>(
    (done, failed) => {
      const { hostname, port } = new URL(server.url)
      const sent = request({ hostname, port, path, headers }, (response) => {
        let text = ''
        response.on('data', (part) => (text += part))
        response.on('end', () => done({ status: response.statusCode, headers: response.headers, text }))
      })
      sent.on('error', failed).end()
    },
  )
}

// The last address has dots in it, so it looks like a file with an extension; the Accept header is
// what makes it a page.
it.each(['/', '/ablage', '/dokument/4711', '/s/ein.token.mit.punkten'])(
  'answers %s with the start page',
  async (path) => {
    const page = await get(path, { Accept: 'text/html' })
    expect(page).toMatchObject({ status: 200, headers: { 'cache-control': 'no-cache' } })
    expect(page.text).toContain('start()')
    expect(page.headers['content-security-policy']).toMatch(
      /script-src 'self' 'wasm-unsafe-eval' 'sha256-[^']+';/,
    )
  },
)

it('lets browsers keep hashed files for good, and asks them to check the rest', async () => {
  // With both encodings on offer, Brotli has to win.
  const code = await get('/assets/a-1234.js', { 'Accept-Encoding': 'gzip, br' })
  expect(code.headers).toMatchObject({
    'content-encoding': 'br',
    'cache-control': expect.stringContaining('immutable'),
  })
  const worker = await get('/sw.js')
  expect(worker.headers['cache-control']).toBe('no-cache')
  // Sending the ETag back must yield 304, which shows that "no-cache" still spares the transfer.
  expect((await get('/sw.js', { 'If-None-Match': String(worker.headers.etag) })).status).toBe(304)
})

it.each([
  '/../secret.txt',
  '/assets/../../secret.txt',
  '/%2e%2e/secret.txt',
  '/..%2fsecret.txt',
  '/assets/..%5c..%5csecret.txt',
  '/%00',
  '/%zz',
])('gives nothing outside of the client for %s', async (path) => {
  // Looks at the text and not at the status, so an error and the start page both pass.
  const answer = await get(path, { Accept: 'text/html' })
  expect(answer.text).not.toContain('geheim')
})

it('answers a missing script or call with an error instead of the page', async () => {
  // Under /assets/ the answer is 404 whatever the Accept header says.
  expect((await get('/assets/weg.js', { Accept: '*/*' })).status).toBe(404)
  // Asks for HTML on purpose: an unknown API call must still get the JSON error, not the start
  // page.
  const call = await get('/api/gibt-es-nicht', {
    Accept: 'text/html',
    Authorization: `Bearer ${await server.tokenOf('owner')}`,
  })
  expect([call.status, JSON.parse(call.text).error.code]).toEqual([501, 'no_route'])
})
