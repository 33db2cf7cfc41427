// @vitest-environment node
import type { ServerResponse } from 'node:http'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import {
  apiRequest,
  sendRequest,
  apiUrlWithQuery,
  currentToken,
  fetchBlob,
  onTokenRefreshed,
  refreshSessionToken,
  type RequestOptions,
  sendBinary,
  setApiBaseUrl,
  setSetupRequiredHandler,
  setToken,
  setUnauthorizedHandler,
} from './client'
import { onOvertaken } from './changes'
import { API_MESSAGES } from './errors'
import { post } from './post'
import { beginNextSession } from './session'
import { collectFaults } from '@/testing/failures'
import { type Answer, refuse, startTestServer, tokenFor } from '@/testing/testServer'

const HOUR = 3_600_000

let answer: Answer
let server: Awaited<ReturnType<typeof startTestServer>>
const unauthorized = vi.fn()
const setupRequired = vi.fn()

beforeEach(async () => {
  vi.clearAllMocks()
  // The wrapper looks up `answer` at each request, so a test can replace it while the server is
  // running.
  server = await startTestServer((request, response) => answer(request, response))
  setApiBaseUrl(server.url)
  setUnauthorizedHandler(unauthorized)
  setSetupRequiredHandler(setupRequired)
})
afterEach(async () => {
  beginNextSession() // ends what still waits for an answer
  vi.useRealTimers()
  // The token and the refresh hook are module state: left in place, they would reach into the next
  // test.
  setToken(null)
  onTokenRefreshed(() => undefined)
  await server.close()
})

/**
 * Compares the whole address, so a call sent with a query isn't found under its bare path.
 */
const asked = (path: string) => server.seen.filter(({ url }) => url === path)
const bearers = (path: string) => asked(path).map(({ headers }) => headers.authorization)

/** Accepts `valid` alone and trades any other token for it. */
const refreshing =
  (valid: string): Answer =>
  (request, response) => {
    // Comes before the bearer is judged, since the refresh itself is sent with the old token and
    // would otherwise be refused, too.
    if (request.url === '/api/auth/refresh') return { token: valid }
    return request.headers.authorization === `Bearer ${valid}` ? { ok: true } : refuse(response, 401)
  }

describe('addresses', () => {
  it('drops what is empty and keeps false and 0', () => {
    // Null, the empty text and the empty list vanish, while a list with entries repeats its key. A
    // check for mere truthiness would also lose `flag=false` and `at=0`.
    const query = { q: 'a b', tags: [1, 2], none: null, empty: '', list: [], flag: false, at: 0 }
    expect(apiUrlWithQuery('/x', query)).toBe(`${server.url}/x?q=a+b&tags=1&tags=2&flag=false&at=0`)
  })

  it('takes the base address without blanks and slashes, and full addresses as they are', () => {
    setApiBaseUrl('  https://firma.example///  ')
    expect(apiUrlWithQuery('/x')).toBe('https://firma.example/x')
    expect(apiUrlWithQuery('https://other.example/y?a=1', { b: 2 })).toBe('https://other.example/y?a=1&b=2')
  })

  it('gives the token to its own server only', async () => {
    // A second server on an address of its own: the token must go by the target's origin, not by
    // whether the address was given in full.
    const other = await startTestServer(() => ({}))
    answer = () => ({})
    setToken('secret')
    await fetchBlob(`${other.url}/export.zip`)
    await fetchBlob(`${server.url}/export.zip`)
    expect(other.seen[0]?.headers.authorization).toBeUndefined()
    expect(bearers('/export.zip')).toEqual(['Bearer secret'])
    await other.close()
  })
})

/**
 * Closes the connection without a status, so the client can't know whether the change was made.
 */
const cut = (response: ServerResponse) => void response.destroy()

it.each([
  ['no answer', cut, () => apiRequest('PATCH', '/x/cut', { body: { enabled: true } })],
  [
    'only the answer of a proxy',
    (response: ServerResponse) => void response.writeHead(504).end(),
    () => apiRequest('PATCH', '/x/proxy', { body: { enabled: true } }),
  ],
  ['no answer to a post', cut, () => post('/x/3/revoke', {}, 'same')],
  [
    'no answer to a new record',
    cut,
    () => post('/x', { title: 'A' }, { find: () => Promise.resolve(undefined) }),
  ],
])(
  'looks again after a change with %s, which may have been made all the same',
  async (_how, fail, change) => {
    // Only these two are faked. The requests run over a real connection and need the rest of the
    // event loop untouched.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const faults = collectFaults()
    const look = vi.fn()
    const scope = effectScope()
    scope.run(() => onOvertaken(look))
    answer = (_request, response) => fail(response)
    await expect(change()).rejects.toThrow()
    await vi.advanceTimersByTimeAsync(0)
    // This first health call meets the same failure as the change did. Nothing may be loaded anew
    // yet, and the poll has to ask again.
    await vi.waitFor(() => expect(asked('/api/health')).toHaveLength(1))
    answer = () => ({}) // the server speaks again
    // Each attempt moves the faked clock by a second. That brings on the next health call and,
    // once it is answered, also covers the 150 ms that pass before the readers are told.
    await vi.waitFor(() => {
      vi.advanceTimersByTime(1000)
      expect(look).toHaveBeenCalledOnce()
    })
    // Health calls that fail while the server is away are expected, and must not be reported as
    // faults.
    expect(faults).toEqual([])
    scope.stop()
  },
)

it('gives photos, also those in a text, the time that they take on a slow line', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  answer = () => undefined // the line is slow
  const ended: string[] = []
  const save = (name: string, options: RequestOptions) =>
    apiRequest('PUT', '/x', options).catch(() => void ended.push(name))
  const form = new FormData()
  form.append('file', new Blob([new Uint8Array(2_000_000)]))
  // Stays below 100,000 characters and so keeps the default time. The text of 2,000,000 characters
  // gets the time of an upload of that size, and so does the form, whose 60 s are less than that:
  // the longer of the two counts.
  void save('short', { body: { text: 'Maß genommen' } })
  void save('with pictures', { body: { text: 'x'.repeat(2_000_000) } })
  void save('photo', { form, timeoutMs: 60_000 })
  // The clock may jump only when all three calls are under way, or the 100 s would not count for
  // each of them.
  await vi.waitFor(() => expect(asked('/x')).toHaveLength(3))
  await vi.advanceTimersByTimeAsync(100_000)
  expect(ended).toEqual(['short'])
})

it('looks again when a record is gone that was opened from the screen', async () => {
  const look = vi.fn()
  const scope = effectScope()
  scope.run(() => onOvertaken(look))
  answer = (_request, response) => void response.writeHead(404).end()
  // A GET that finds nothing is an ordinary answer and tells no reader. With `isListed`, the same
  // 404 means that the list it was opened from is old.
  await expect(apiRequest('GET', '/not-set-up')).rejects.toMatchObject({ status: 404 })
  await expect(apiRequest('GET', '/x/2', { isListed: true })).rejects.toMatchObject({ status: 404 })
  await vi.waitFor(() => expect(look).toHaveBeenCalledOnce())
  scope.stop()
})

describe('a request', () => {
  it.each([
    ['an object', { a: 1 }, '{"a":1}'],
    ['null', null, 'null'],
    ['false', false, 'false'],
    ['nothing', undefined, ''],
  ])('sends %s', async (_case, body, sent) => {
    answer = () => ({})
    await sendRequest('POST', '/x', { body })
    expect(server.seen[0]).toMatchObject({ body: sent })
    // Null and false are bodies like any other; only `undefined` sends neither a body nor a
    // content type.
    expect(server.seen[0]?.headers['content-type']).toBe(sent ? 'application/json' : undefined)
  })

  // An empty 200 is read as null, whereas a 204 isn't read at all and gives `undefined`. Text that
  // isn't JSON comes back as it is.
  it.each([
    ['JSON', 200, '{"a":1}', { a: 1 }],
    ['text', 200, 'OK', 'OK'],
    ['nothing', 200, '', null],
    ['204', 204, '', undefined],
  ])('gives %s', async (_case, status, body, given) => {
    answer = (_request, response) => void response.writeHead(status).end(body)
    expect(await apiRequest('GET', '/x')).toEqual(given)
  })

  it('takes no web page for the answer, as a guest Wi-Fi gives one to every call', async () => {
    // The status is 200, so only the content type shows that the server itself never spoke. The
    // call must fail before the change is noted as made.
    answer = (_request, response) =>
      void response
        .writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
        .end('<h1>Bitte anmelden</h1>')
    const change = apiRequest('DELETE', '/x')
    await expect(change).rejects.toMatchObject({ status: 502, code: 'unusable_answer' })
  })

  it('ends when the answer breaks off, takes too long in the middle, or the caller aborts', async () => {
    // Begins a JSON answer and leaves it open, so all three calls hang in the middle of the body
    // and each can be ended in its own way.
    answer = (_request, response) => void response.write('{"begun":')
    const breaking = apiRequest('GET', '/x')
    // The expectation is attached at once, since the call may fail while the test waits for
    // something else, and would then count as an unhandled rejection.
    const slow = expect(apiRequest('GET', '/x', { timeoutMs: 300 })).rejects.toMatchObject({
      status: 0,
      code: 'timeout',
    })
    const controller = new AbortController()
    const aborted = apiRequest('GET', '/x', { signal: controller.signal })
    await vi.waitFor(() => expect(server.seen).toHaveLength(3))

    controller.abort()
    await expect(aborted).rejects.toMatchObject({ status: 0, code: 'aborted', isAborted: true })
    await slow
    const broken = expect(breaking).rejects.toMatchObject({ status: 0, code: 'network' })
    // Cuts the first call, which is still open. The call after it finds no server at all, and both
    // have to read as a broken network.
    await server.close()
    await broken
    await expect(apiRequest('GET', '/x')).rejects.toMatchObject({ message: API_MESSAGES.network })
  })

  it('tells start-up that a second factor or phone is demanded', async () => {
    answer = (_request, response) => refuse(response, 403, { code: 'setup_required' })
    await expect(apiRequest('GET', '/x')).rejects.toMatchObject({ status: 403, code: 'setup_required' })
    expect(setupRequired).toHaveBeenCalledOnce()
  })

  it('reads a refused sign-in as a wrong password', async () => {
    answer = (_request, response) => refuse(response, 401)
    // A token is held on purpose: with `auth: false` it must not be sent, and the 401 must neither
    // start a refresh nor end the session that this token stands for.
    setToken('other')
    const login = sendRequest('POST', '/login', { auth: false })
    await expect(login).rejects.toMatchObject({ code: 'unauthorized', message: API_MESSAGES.badLogin })
    expect(unauthorized).not.toHaveBeenCalled()
    expect(bearers('/login')).toEqual([undefined])
  })
})

describe('the token', () => {
  // The limit is six hours. A minute on either side keeps the time that the test itself takes from
  // tipping a case over.
  it.each([
    ['is renewed below six hours', 6 * HOUR - 60_000, 1],
    ['is renewed when it has run out', -HOUR, 1],
    ['is left alone from six hours on', 6 * HOUR + 60_000, 0],
  ])('%s', async (_case, life, refreshes) => {
    answer = () => ({ token: tokenFor('new', 24 * HOUR) })
    setToken(tokenFor('old', life))
    await apiRequest('GET', '/x')
    expect(asked('/api/auth/refresh')).toHaveLength(refreshes)
  })

  // One part, two parts, and three parts whose `exp` is text instead of a number: with no end to
  // go by, no refresh is due.
  it.each(['opaque', 'a.b', `a.${btoa('{"exp":"soon"}')}.c`])('%s has no known end', async (token) => {
    answer = () => ({ token: 'new' })
    setToken(token)
    await apiRequest('GET', '/x')
    // Had a refresh come first, the server's answer would have made this `Bearer new`.
    expect(bearers('/x')).toEqual([`Bearer ${token}`])
  })

  it('is renewed once for ten calls', async () => {
    const fresh = tokenFor('new', 24 * HOUR)
    const stored = vi.fn()
    answer = refreshing(fresh)
    onTokenRefreshed(stored)
    // One hour is left, so a refresh is due before anything is sent. The ten calls share it, and
    // none of them goes out with the old token.
    setToken(tokenFor('old', HOUR))
    await Promise.all(Array.from({ length: 10 }, () => apiRequest('GET', '/x')))
    expect(asked('/api/auth/refresh')).toHaveLength(1)
    expect(bearers('/x')).toEqual(Array(10).fill(`Bearer ${fresh}`))
    expect(stored).toHaveBeenCalledExactlyOnceWith(fresh)
  })

  it('stays what a logout or sign-in during the refresh made it', async () => {
    answer = () => {
      // The token changes while the refresh is still being answered. The answer belongs to the
      // token that asked, so `late` must be dropped.
      setToken('next user')
      return { token: 'late' }
    }
    setToken('first user')
    expect(await refreshSessionToken()).toBe(false)
    expect(currentToken()).toBe('next user')
  })

  it('is not shared with the refresh of an earlier one', async () => {
    let release = () => {}
    answer = async ({ headers }) => {
      // Holds back the answer for the first token alone, so that the second refresh overtakes it.
      if (headers.authorization === 'Bearer first') await new Promise<void>((resolve) => (release = resolve))
      // Cuts off `Bearer ` with its seven characters: `Bearer second` becomes `second renewed`,
      // which shows whose refresh was taken over.
      return { token: `${headers.authorization} renewed`.slice(7) }
    }
    setToken('first')
    const first = refreshSessionToken()
    await vi.waitFor(() => expect(server.seen).toHaveLength(1))
    setToken('second')
    expect(await refreshSessionToken()).toBe(true)
    release()
    // The first refresh did succeed at the server, but its token is no longer the one held, so it
    // reports false and changes nothing.
    expect(await first).toBe(false)
    expect(currentToken()).toBe('second renewed')
  })
})

describe('a 401', () => {
  it('is answered by one refresh and one retry', async () => {
    answer = refreshing('new')
    // This token has no known end, so no refresh comes before the call, and it is the 401 that
    // sets one off.
    setToken('old')
    expect(await sendRequest('POST', '/x', { body: 1 })).toEqual({ ok: true })
    expect(bearers('/x')).toEqual(['Bearer old', 'Bearer new'])
    expect(unauthorized).not.toHaveBeenCalled()
  })

  it('lets an answer come in slowly once it has begun', async () => {
    answer = async (_request, response) => {
      response.writeHead(200, { 'Content-Type': 'application/json' }).write('"photos')
      // The rest comes 500 ms after the beginning, though `timeoutMs` is 300: that time can't be a
      // limit for the whole answer.
      await new Promise((resolve) => setTimeout(resolve, 500))
      response.end('"')
    }
    expect(await apiRequest('GET', '/x', { timeoutMs: 300 })).toBe('photos')
  })

  it('gives the retry the full time again', async () => {
    const late = (after: number) => new Promise((resolve) => setTimeout(resolve, after))
    answer = async (request, response) => {
      if (request.url !== '/x') return { token: 'new' }
      // Both tries take 400 ms, 800 in all. Each fits into 700 ms alone, but they would fail if
      // the retry had to live on what the first left over.
      await late(400)
      return request.headers.authorization === 'Bearer new' ? 'done' : refuse(response, 401)
    }
    setToken('old')
    expect(await apiRequest('GET', '/x', { timeoutMs: 700 })).toBe('done')
  })

  it('ends the session when the retry meets it again or no refresh is given', async () => {
    // The refresh succeeds, yet `/x` refuses the new token as well. After the second 401 the
    // session ends instead of going round in a circle.
    answer = (request, response) => (request.url === '/x' ? refuse(response, 401) : { token: 'new' })
    setToken('old')
    await expect(apiRequest('GET', '/x')).rejects.toMatchObject({ message: API_MESSAGES.unauthorized })
    expect(asked('/x')).toHaveLength(2)
    expect(unauthorized).toHaveBeenCalledOnce()

    // Now the refresh is refused, too, so `/y` isn't tried again. The caller gets the code
    // `unauthorized` in place of the server's own `gone`.
    answer = (_request, response) => refuse(response, 401, { code: 'gone', message: 'Token ungültig' })
    await expect(apiRequest('GET', '/y')).rejects.toMatchObject({ code: 'unauthorized' })
    expect(asked('/y')).toHaveLength(1)
    expect(unauthorized).toHaveBeenCalledTimes(2)
  })

  it('never repeats the call as another user, nor signs that user out', async () => {
    answer = (_request, response) => {
      // After the new sign-in, the token held differs from the one sent, just as after a refresh.
      // Only the comparison of the sessions keeps the DELETE from being repeated for the next
      // user.
      beginNextSession()
      setToken('next user')
      refuse(response, 401)
    }
    setToken('first user')
    await expect(apiRequest('DELETE', '/x')).rejects.toMatchObject({ status: 401 })
    expect(bearers('/x')).toEqual(['Bearer first user'])
    expect(unauthorized).not.toHaveBeenCalled()
  })

  it('is not even sent as another user after a refresh that took long', async () => {
    answer = () => {
      beginNextSession()
      setToken('next user')
      return {}
    }
    // With one hour left, the refresh comes before the call. The session changes during it, so the
    // call fails with a 401 of the client's own making and `/x` is never asked.
    setToken(tokenFor('first user', HOUR))
    await expect(apiRequest('DELETE', '/x')).rejects.toMatchObject({ status: 401 })
    expect(asked('/x')).toEqual([])
  })

  it.each([
    ['download', () => fetchBlob('/x')],
    ['sent file', () => sendBinary('PUT', '/x', new Blob(['a']))],
  ])('on a %s counts only for the token still held', async (_case, transfer) => {
    let duringCall = () => {}
    answer = (_request, response) => {
      duringCall()
      refuse(response, 401)
    }
    setToken('old')
    // The token is replaced while the call is on its way, within the same session. The 401 then
    // speaks of a token that nobody holds any more, and signs nobody out.
    duringCall = () => setToken('refreshed')
    await expect(transfer()).rejects.toMatchObject({ status: 401 })
    expect(unauthorized).not.toHaveBeenCalled()

    duringCall = () => {}
    await expect(transfer()).rejects.toMatchObject({ status: 401 })
    expect(unauthorized).toHaveBeenCalledOnce()
    // One call for each half of the test: transfers aren't repeated after a 401.
    expect(asked('/x')).toHaveLength(2)
  })
})

it('sends bytes as they are and downloads them', async () => {
  // Latin-1 maps each byte to one character and back. Read as UTF-8, bytes such as 255 and 128
  // would not survive the echo.
  answer = (request, response) => void response.end(Buffer.from(request.body, 'latin1'))
  const bytes = new Uint8Array([0, 255, 13, 10, 128])
  setToken('t')
  await sendBinary('PUT', '/x', new Blob([bytes], { type: 'image/webp' }), { query: { w: 3 } })
  expect(server.seen[0]).toMatchObject({ url: '/x?w=3', headers: { 'content-type': 'image/webp' } })
  expect(Buffer.from(server.seen[0]?.body ?? '', 'latin1')).toEqual(Buffer.from(bytes))

  answer = (_request, response) => void response.end(Buffer.from(bytes))
  const blob = await fetchBlob('/x')
  expect(new Uint8Array(await blob.arrayBuffer())).toEqual(bytes)
})

it('tells a file that can’t be read any more from a broken line', async () => {
  answer = (_request, response) => void response.destroy()
  const file = new Blob(['x'])
  await expect(sendBinary('PUT', '/x', file)).rejects.toMatchObject({ code: 'network' })
  // A part cut from the file is the file itself, so reading fails whether the client tries the
  // whole or a piece. The connection is cut as before, and only this tells the two errors apart.
  file.slice = () => file
  file.arrayBuffer = () => Promise.reject(new DOMException('gone', 'NotReadableError'))
  await expect(sendBinary('PUT', '/x', file)).rejects.toMatchObject({ status: 422, code: 'unreadable' })
})

it('gives a piece of a file a minute on a weak line', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  answer = (_request, response) => {
    // Client and server share one process, so this moves the client's time limit, too. It is set
    // by the size of the blob and must not run out within this minute.
    vi.advanceTimersByTime(60_000)
    response.end('{"received":524288}')
  }
  expect(await sendBinary('PUT', '/x', new Blob([new Uint8Array(524_288)]))).toEqual({ received: 524_288 })
})

it('downloads for as long as pieces of a file arrive', async () => {
  // Taken before the faking, since each piece needs real time to reach the client before the faked
  // clock jumps.
  const { setTimeout: wait } = globalThis
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  answer = async (_request, response) => {
    for (const piece of ['Ja', 'hr ', '20', '26']) {
      response.write(piece)
      await new Promise((later) => wait(later, 50))
      // Four jumps make 1600 s, while the download is given 120 s. It goes on because each piece
      // starts the wait anew, and that wait has to outlast a gap of 400 s.
      vi.advanceTimersByTime(400_000)
    }
    response.end()
  }
  expect(await (await fetchBlob('/year.zip')).text()).toBe('Jahr 2026')
})

it('saves no web page in place of a file, unless the file may be one', async () => {
  answer = (_request, response) =>
    void response
      .writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
      .end('<h1>Bitte anmelden</h1>')
  await expect(fetchBlob('/export.zip')).rejects.toMatchObject({ status: 502, code: 'unusable_answer' })
  // The same answer passes when the caller allows a page, as a file brought in by a user may be
  // HTML itself.
  expect((await fetchBlob('/mail.html', { mayBePage: true })).size).toBeGreaterThan(0)
})
