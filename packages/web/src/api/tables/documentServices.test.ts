// @vitest-environment node
import { afterAll, beforeAll, expect, it } from 'vitest'
import { refuse, startTestServer, tokenFor } from '@/testing/testServer'
import { setApiBaseUrl, setToken } from '../client'
import { dmsApi } from './dmsApi'
import { docRecordApi } from './docRecordApi'
import { filingApi } from './filingApi'
import { publicLinkApi } from './publicLinkApi'

/**
 * One server answers for the whole file and chooses by the address: `/gone` is refused with a code
 * and a message, `/broken` fails, and anything else gets an empty object. It starts before
 * `beforeAll`, which needs its address.
 */
const server = await startTestServer(({ url }, response) => {
  if (url.endsWith('/gone')) return refuse(response, 410, { code: 'expired', message: 'Link expired' })
  // HTML instead of JSON gives the client no code or message to read, so the last test expects its
  // general ones.
  if (url.includes('/broken')) return void response.writeHead(502).end('<html>')
  return {}
})
/**
 * Holds the newest request only, so a test has to await its call before reading this.
 */
const lastRequest = () => server.seen.at(-1)!
const file = (name: string) => new File(['x'], name)

// With a token set for all tests, the missing `authorization` header of the public link really
// shows that the call leaves it out.
beforeAll(() => {
  setApiBaseUrl(server.url)
  setToken(tokenFor('miriam', 86_400_000))
})
afterAll(server.close)

// The whole body is compared, so an empty reason or note must be absent, while the null that
// resets a date must be sent.
it.each<[string, () => Promise<unknown>, object]>([
  ['trash without a reason', () => docRecordApi.trashDocument('1', ''), {}],
  ['a reset of the receipt day', () => docRecordApi.setReceivedDate('1', null), { date: null }],
  ['a check-out without a note', () => dmsApi.checkOut('1', ''), {}],
  ['bulk trash without a reason', () => docRecordApi.trashMany(['1']), { ids: ['1'], confirm: true }],
  ['a split', () => filingApi.split('1', [3]), { startsAt: [3], keepOriginal: false, confirm: true }],
  [
    'an import with an unmapped folder',
    () => filingApi.startImport('1', { mapping: { a: 'f1', b: '' }, skipDuplicates: true }),
    { mapping: { a: 'f1' }, skipDuplicates: true, confirm: true },
  ],
])('sends %s', async (_case, send, body) => {
  await send()
  expect(JSON.parse(lastRequest().body)).toEqual(body)
})

it.each<[string, () => Promise<unknown>, string[]]>([
  [
    'a version with a blank note',
    () => docRecordApi.uploadVersion('1', file('a.pdf'), ' '),
    ['file', 'a.pdf'],
  ],
  [
    'a version with a note',
    () => docRecordApi.uploadVersion('1', file('a.pdf'), 'neu'),
    ['note', 'file', 'a.pdf'],
  ],
  [
    'files to combine',
    () => filingApi.combine([file('b.jpg'), file('a.jpg')], { source: 'camera', title: '' }),
    ['source', 'file0', 'b.jpg', 'file1', 'a.jpg'],
  ],
])('sends %s, texts before files', async (_case, send, names) => {
  await send()
  // The pattern also matches inside `filename="a.pdf"`, which is why file names appear among the
  // field names, each after its field.
  expect([...lastRequest().body.matchAll(/name="(.*?)"/g)].map(([, name]) => name)).toEqual(names)
})

// The id 'broken' puts `/broken` into the address, so the server answers 502 and the call must
// resolve all the same.
it('never troubles anybody with an access that could not be noted', async () => {
  await expect(docRecordApi.recordAccess('broken', 'downloaded')).resolves.toBeUndefined()
})

it('keeps the sign-in out of a public link, and the token within its segment', async () => {
  await publicLinkApi.info('../me', 'unlocked')
  expect(lastRequest()).toMatchObject({ url: '/api/s/..%2Fme', headers: { 'x-link-session': 'unlocked' } })
  expect(lastRequest().headers).not.toHaveProperty('authorization')

  // `fileUrl` only builds an address, with a query just when a session or download is asked for.
  expect(publicLinkApi.fileUrl('t')).toBe(`${server.url}/api/s/t/file`)
  expect(publicLinkApi.fileUrl('t', 's', true)).toBe(`${server.url}/api/s/t/file?session=s&download=1`)
})

it.each([
  ['gone', { status: 410, code: 'expired', message: 'Link expired' }],
  ['broken', { status: 502, code: 'error', message: 'Das hat nicht geklappt.' }],
])('tells why the public link %s fails', async (token, failure) => {
  await expect(publicLinkApi.info(token)).rejects.toMatchObject(failure)
})
