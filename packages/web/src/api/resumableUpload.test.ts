// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { noNetwork } from '@/testing/failures'
import { currentToken, setAfterUploadHook, setApiBaseUrl, setToken } from './client'
import { ApiError } from './errors'
import { resumableUpload, UPLOAD_CHUNK_BYTES as PIECE } from './resumableUpload'
import { beginNextSession } from './session'
import { refuse, startTestServer, tokenFor, type Answer } from '@/testing/testServer'
import { defaultUploadRoutes, uploadRoute } from './uploadRoutes'

/**
 * Comes to 1,048,676 bytes: two full pieces of 524,288 and a last one of 100, so an undisturbed
 * upload takes three chunks, at offsets 0, 524,288 and 1,048,576.
 */
const SIZE = 2 * PIECE + 100
/**
 * The pattern repeats after 251 bytes, which doesn't divide a piece evenly. The three pieces
 * therefore begin with different bytes (0, 145 and 39), and a swapped or repeated piece shows in
 * the comparison.
 */
const bytes = Buffer.from(Array.from({ length: SIZE }, (_, at) => (at * 7) % 251))
const file = new File([bytes], 'plan.pdf', { type: 'application/pdf' })
const document = { id: 'd1', docType: 'plan', mime: 'application/pdf' }

/** A server that keeps what arrives; `trouble` may answer in its place. */
let held: Buffer
let chunkSize: number | undefined
/**
 * `nth` counts from 1 within its kind of step. A returned value becomes the answer; undefined
 * leaves the request to its normal course, unless the response was ended or destroyed meanwhile.
 */
let trouble: (step: string, nth: number, response: Parameters<Answer>[1]) => unknown
let steps: string[]
let server: Awaited<ReturnType<typeof startTestServer>>

beforeEach(async () => {
  held = Buffer.alloc(0)
  chunkSize = undefined
  trouble = () => undefined
  steps = []
  server = await startTestServer((request, response) => {
    const url = new URL(request.url, 'http://local')
    const step =
      url.pathname === '/api/uploads' ? 'start' : url.pathname.endsWith('/finish') ? 'finish' : 'chunk'
    const offset = Number(url.searchParams.get('offset'))
    steps.push(step === 'chunk' ? `chunk ${offset}` : step)
    // The step is recorded before it is counted, so the first chunk has `nth` 1. A test that
    // empties `steps` starts the count anew.
    const troubled = trouble(step, steps.filter((name) => name.startsWith(step)).length, response)
    if (troubled !== undefined) return troubled
    // A request that was cut off must not add to `held`, or the lost piece would count as
    // received.
    if (response.writableEnded || response.destroyed) return
    // The slash in the id shows whether the path encodes it. `received` lets a later attempt start
    // where `held` ends.
    if (step === 'start') return { id: 'u/1', received: held.length, chunkSize }
    if (step === 'finish') return { document, duplicate: false }
    // The same form of refusal that `receivedFromError` reads: a 409 whose details name the count
    // to go on from.
    if (offset !== held.length) return refuse(response, 409, { details: { received: held.length } })
    // latin1 maps each character to one byte; as UTF-8, each one from 128 up would become two.
    held = Buffer.concat([held, Buffer.from(request.body, 'latin1')])
    return { received: held.length }
  })
  setApiBaseUrl(server.url)
  setToken('t')
})
afterEach(() => server.close())

/**
 * The empty `caseId` and the `clientId` must both be missing from the fields that `finish` sends;
 * only `geo` is left there.
 */
const send = (options = {}) =>
  resumableUpload(file, { clientId: 'c1', caseId: '', geo: { lat: 1, lng: 9 } }, options)

describe('a large file', () => {
  it('goes in pieces, byte for byte, with progress below 1 until the server has filed it', async () => {
    const progress: number[] = []
    // The hook fails on purpose: by then the server has filed the document, so the upload must
    // still resolve.
    const hook = vi.fn(() => Promise.reject(noNetwork()))
    setAfterUploadHook(hook)
    expect(await send({ onProgress: (part: number) => progress.push(part) })).toMatchObject({ document })
    expect(held.equals(bytes)).toBe(true)
    expect(steps).toEqual(['start', 'chunk 0', `chunk ${PIECE}`, `chunk ${2 * PIECE}`, 'finish'])
    // The chunks report about 0.5, then 0.99 twice, because 1,048,576 of 1,048,676 bytes would
    // already be 0.9999 and is capped. Only the finished upload reports 1.
    expect(progress.slice(-2)).toEqual([0.99, 1])
    expect(hook).toHaveBeenCalledOnce()

    const [start] = server.seen
    expect(JSON.parse(start?.body ?? '')).toEqual({
      clientId: 'c1',
      fileName: 'plan.pdf',
      mime: 'application/pdf',
      size: SIZE,
      sha256: expect.stringMatching(/^[0-9a-f]{64}$/),
    })
    const finish = server.seen.at(-1)
    expect(finish?.url).toBe('/api/uploads/u%2F1/finish')
    expect(JSON.parse(finish?.body ?? '')).toEqual({ fields: { geo: '{"lat":1,"lng":9}' } })
  })

  it('continues where a broken connection left it', async () => {
    // `void` turns the result into undefined, so the handler finds the destroyed response and
    // stores nothing. `held` stays at one piece.
    trouble = (step, nth, response) => (step === 'chunk' && nth === 2 ? void response.destroy() : undefined)
    await expect(send()).rejects.toMatchObject({ code: 'network' })
    steps = []
    trouble = () => undefined
    await send()
    // Step 0 is the new start, which answers with one piece received; step 1 must therefore skip
    // offset 0.
    expect(steps[1]).toBe(`chunk ${PIECE}`)
    expect(held.equals(bytes)).toBe(true)
  })

  it('asks to finish at once when the server has it all', async () => {
    // The start then reports the full size, so the loop over the pieces is not entered.
    held = bytes
    await send()
    expect(steps).toEqual(['start', 'finish'])
  })

  // The piece size is the smaller of the wish and 524,288: 100,000 holds, 10,000,000 is cut down,
  // and 0 counts as no wish.
  it.each([
    [100_000, 100_000],
    [10_000_000, PIECE],
    [0, PIECE],
  ])('follows a wish for pieces of %i bytes only downwards', async (wish, used) => {
    chunkSize = wish
    await send()
    // Step 2 is the second chunk, whose offset equals the size of the first.
    expect(steps[2]).toBe(`chunk ${used}`)
  })

  it('goes on from the count that a refused piece or finish names', async () => {
    trouble = (step, nth, response) => {
      // The third chunk arrives with offset 1,048,576 while only 1,000 bytes are left, so the
      // normal course refuses it with 409 and the count 1,000.
      if (step === 'chunk' && nth === 3) held = held.subarray(0, 1000)
      if (step !== 'finish' || nth > 1) return undefined
      // The first finish loses data once more. The client sends the rest from 5,000 and asks to
      // finish a second time, which gets the normal answer.
      held = held.subarray(0, 5000)
      return refuse(response, 422, { details: { received: 5000 } })
    }
    await send()
    expect(steps).toContain('chunk 1000')
    expect(steps).toContain('chunk 5000')
    expect(held.equals(bytes)).toBe(true)
  })

  // The last column counts the requests up to the failure and so shows what is tried again. A
  // second refused finish takes 6: start, three chunks and two finishes, with no chunk between
  // them because the count is already the full size. A finish that is no object takes 5, since
  // only a 409 or 422 with a count earns another try. Three answers without progress take 4: the
  // start and three chunks at offset 0.
  it.each<[string, typeof trouble, object, number]>([
    [
      'a second refused finish',
      (s, _n, r) => (s === 'finish' ? refuse(r, 422, { details: { received: SIZE } }) : undefined),
      { status: 422 },
      6,
    ],
    [
      'a conflict without a count',
      (s, _n, r) => (s === 'chunk' ? refuse(r, 409) : undefined),
      { status: 409 },
      2,
    ],
    [
      'three answers without progress',
      (s) => (s === 'chunk' ? { received: 0 } : undefined),
      { status: 502 },
      4,
    ],
    [
      'an answer without a count',
      (s) => (s === 'chunk' ? { received: '12' } : undefined),
      { status: 502 },
      2,
    ],
    [
      'a start without a count',
      (s) => (s === 'start' ? 'Willkommen im Hotel' : undefined),
      { status: 502 },
      1,
    ],
    ['a finish that is no object', (s) => (s === 'finish' ? 'ok' : undefined), { status: 502 }, 5],
    [
      'an upload the server forgot',
      (s, n, r) => (s === 'chunk' && n > 1 ? refuse(r, 404) : undefined),
      { status: 502 },
      3,
    ],
  ])('fails after %s', async (_case, given, failure, calls) => {
    trouble = given
    await expect(send()).rejects.toMatchObject(failure)
    expect(steps).toHaveLength(calls)
  })

  it('gives up on a server that goes forth and back', async () => {
    // The counts run 524,288, 0, 524,288, 0 and so on. Regaining the old mark doesn't clear the
    // stalls, since only a count above the furthest one does; the third fall back to 0, at the
    // sixth chunk, ends the upload. If every step forward cleared them, this would go on without
    // end.
    trouble = (step, nth) => (step === 'chunk' ? { received: nth % 2 ? PIECE : 0 } : undefined)
    await expect(send()).rejects.toMatchObject({ status: 502 })
  })

  it('stops when the caller aborts, and waits for its owner when the session ends', async () => {
    const controller = new AbortController()
    // Client and server share one process, so the handler can abort the caller while its chunk is
    // under way.
    trouble = (step) => (step === 'chunk' ? void controller.abort() : undefined)
    await expect(send({ signal: controller.signal })).rejects.toMatchObject({ isAborted: true })

    trouble = (step, nth) => (step === 'chunk' && nth === 1 ? void beginNextSession() : undefined)
    steps = []
    await expect(send()).rejects.toMatchObject({ status: 401 })
    // Only the start and the first chunk went out; nothing more may be sent for the former
    // session.
    expect(steps).toHaveLength(2)
  })
})

describe('the way of a file', () => {
  // Each call makes fresh spies, so counts don't carry over. `moveToFolder` fails by default; a
  // test that needs a move to work or to be refused puts in its own.
  const ways = () => ({
    toDocuments: vi.fn(async () => ({ document })),
    toZone: vi.fn(async () => ({ document })),
    toResumable: vi.fn(async () => ({ document })),
    joined: vi.fn(async () => ({ document: { ...document, title: '' }, duplicate: false })),
    getFolder: vi.fn(async () => ({})),
    moveToFolder: vi.fn(async () => Promise.reject(noNetwork())),
  })
  // The routes are fakes that don't read the file, so its size is enough.
  const fileOf = (size: number) => ({ size }) as Blob

  // The limit is 4 MiB: 4,194,304 bytes go in pieces, one byte less doesn't. Without a client id a
  // large file takes the plain way, and a zone comes before size.
  it.each([
    ['small', 4_194_303, { clientId: 'c' }, 'toDocuments'],
    ['large', 4_194_304, { clientId: 'c' }, 'toResumable'],
    ['large without a client id', 4_194_304, {}, 'toDocuments'],
    ['large for a zone', 9_000_000, { clientId: 'c', zoneId: 'z', folderId: 'f' }, 'toZone'],
  ] as const)('%s: %i bytes', async (_case, size, fields, way) => {
    // `getFolder` only looks, so a call of it must not count as a way taken.
    const { getFolder, ...routes } = ways()
    await uploadRoute(fileOf(size), fields, {}, { ...routes, getFolder })
    expect(Object.entries(routes).filter(([, route]) => route.mock.calls.length > 0)).toEqual([
      [way, routes[way]],
    ])
  })

  it('joins photos that wait as one, and sends them singly when the server can’t', async () => {
    const routes = ways()
    const photos = [new File(['ab'], 'a.jpg'), new File(['c'], 'b.jpg')]
    // The sizes tell where each photo ends in the joined blob: "abc" with 2 and 1 gives "ab" and
    // "c".
    const fields = { clientId: 'c', photos: photos.map(({ name, type, size }) => ({ name, type, size })) }
    const sent = async (files: Blob[]) => Promise.all(files.map((one) => one.text()))

    await uploadRoute(new Blob(photos), fields, {}, routes)
    expect(routes.toDocuments).not.toHaveBeenCalled()
    const joined = vi.fn(() => Promise.reject(new ApiError(422, 'unreadable_photo', '')))
    // The 422 makes the route fall back to single uploads. Each needs a client id of its own,
    // hence `c-0` and `c-1`.
    await uploadRoute(new Blob(photos), fields, {}, { ...routes, joined })
    expect(routes.toDocuments.mock.calls).toMatchObject([
      [{ name: 'a.jpg' }, { clientId: 'c-0' }],
      [{ name: 'b.jpg' }, { clientId: 'c-1' }],
    ])
    // `flat(2)` also opens lists among the arguments. The first two texts come from the joined
    // call, the last two from the single ones.
    const calls = [...routes.joined.mock.calls.flat(2), ...routes.toDocuments.mock.calls.flat()]
    expect(await sent(calls.filter((one) => (one as unknown) instanceof Blob))).toEqual([
      'ab',
      'c',
      'ab',
      'c',
    ])
  })

  it.each([{}, { zoneId: 'z' }])('begins with a token that is still good: %o', async (fields) => {
    const tokens: unknown[] = []
    const send = async () => (tokens.push(currentToken()), { document })
    // Answers every request with a new token, whatever its path. Both senders note the token they
    // find, so one sent before the renewal would show the old one.
    trouble = () => ({ token: 'renewed' })
    setToken(tokenFor('run out', -1))
    await uploadRoute(fileOf(1), fields, {}, { ...ways(), toDocuments: send, toZone: send })
    expect(tokens).toEqual(['renewed'])
  })

  it('is not gone as the next user', async () => {
    const routes = ways()
    // The session changes while the renewal is under way, and the file must not go out under the
    // next one.
    trouble = () => void beginNextSession()
    setToken(tokenFor('run out', -1))
    await expect(uploadRoute(fileOf(1), {}, {}, routes)).rejects.toMatchObject({ status: 401 })
    expect(routes.toDocuments).not.toHaveBeenCalled()
  })

  it('ends in the chosen folder, unless the server had the document; a refused move is no failure', async () => {
    const fields = { folderId: 'f', source: 'upload' }
    const refused = vi.fn(() => Promise.reject(new ApiError(404, 'not_found', '')))
    const routes = { ...ways(), moveToFolder: refused }
    await expect(uploadRoute(fileOf(1), fields, {}, routes)).resolves.toEqual({ document })
    expect(routes.toDocuments).toHaveBeenCalledWith(expect.anything(), fields, {})
    expect(refused).toHaveBeenCalledExactlyOnceWith('f', ['d1'])
    // A document that the server already had keeps its place: the count of moves stays at one.
    const toDocuments = async () => ({ document, duplicate: true })
    await uploadRoute(fileOf(1), fields, {}, { ...routes, toDocuments })
    expect(refused).toHaveBeenCalledOnce()

    // Uses the real move with a folder id that is no usable path segment; the document is stored
    // by then, so the upload still succeeds.
    const { moveToFolder } = defaultUploadRoutes
    await expect(
      uploadRoute(fileOf(1), { folderId: '..' }, {}, { ...routes, moveToFolder }),
    ).resolves.toEqual({ document })
  })

  it.each([{}, { zoneId: 'z' }])('stays on the device when its folder is gone: %o', async (fields) => {
    const gone = new ApiError(404, 'not_found', '')
    const routes = { ...ways(), getFolder: vi.fn(() => Promise.reject(gone)) }
    // The very same error must come through, and neither way may have been tried.
    await expect(uploadRoute(fileOf(1), { ...fields, folderId: 'f' }, {}, routes)).rejects.toBe(gone)
    expect([routes.toDocuments.mock.calls, routes.toZone.mock.calls]).toEqual([[], []])
  })

  it('goes to its folder when only the zone of that is gone, else stays on the device', async () => {
    const gone = new ApiError(404, 'not_found', '')
    const routes = { ...ways(), toZone: vi.fn(() => Promise.reject(gone)), moveToFolder: vi.fn() }
    const place = { zoneId: 'z', folderId: 'f' }
    await expect(uploadRoute(fileOf(1), place, {}, routes)).resolves.toEqual({ document })
    // The second try drops `zoneId` but keeps the folder.
    expect(routes.toDocuments).toHaveBeenCalledExactlyOnceWith(expect.anything(), { folderId: 'f' }, {})
    await expect(uploadRoute(fileOf(1), { zoneId: 'z' }, {}, routes)).rejects.toBe(gone)
  })

  it('is to be sent again when the line is lost before the folder has it', async () => {
    const routes = ways()
    await expect(uploadRoute(fileOf(1), { folderId: 'f' }, {}, routes)).rejects.toMatchObject({
      isNetwork: true,
    })
    // A lost connection gets one more try before the upload fails, whereas the refusal with 404
    // above is not repeated.
    expect(routes.moveToFolder).toHaveBeenCalledTimes(2)
  })
})
