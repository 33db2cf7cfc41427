// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { fakeCaches } from '@/testing/fakeCaches'
import type { WorkerScope } from './scope'

const ORIGIN = 'https://app.test'
/**
 * Must lie well past the clock's zero: `mutatedAt` starts at 0, and a list only counts as fresh
 * when it was stored more than 30 seconds after that.
 */
const START = Date.UTC(2026, 4, 4, 8)

type Listener = (event: object) => void

let listeners: Record<string, Listener>
/**
 * Stands in for `fetch`. It outlives a restart of the worker within a test, so its calls add up
 * across `startWorker`.
 */
let network: ReturnType<typeof vi.fn<(request: Request | string) => Promise<Response>>>
/**
 * Read when `matchAll` is called, so a test may set it after the worker has started.
 */
let windows: object[]
let scope: {
  registration: { active: object | null; showNotification: ReturnType<typeof vi.fn> }
  skipWaiting: ReturnType<typeof vi.fn>
  clients: {
    openWindow: ReturnType<typeof vi.fn>
    claim: () => Promise<void>
    matchAll: () => Promise<object[]>
  }
}

/** Starts the worker anew, as the platform does after a pause. */
async function startWorker(precache?: WorkerScope['__PRECACHE__']) {
  // A new start registers its listeners again; those of the former worker must not get the next
  // event.
  listeners = {}
  scope = {
    registration: { active: null, showNotification: vi.fn(async () => {}) },
    skipWaiting: vi.fn(async () => {}),
    clients: { openWindow: vi.fn(async () => null), claim: async () => {}, matchAll: async () => windows },
  }
  // Has to be in place before the import, because `shellCache` reads it once while loading. Left
  // undefined, the version is 'dev' and the list of files empty, so the worker keeps no shell.
  vi.stubGlobal('__PRECACHE__', precache)
  vi.stubGlobal('location', new URL(ORIGIN))
  vi.stubGlobal('addEventListener', (type: string, listener: Listener) => (listeners[type] = listener))
  // The worker takes `globalThis` for its scope, so each part must be a global of its own.
  for (const [name, value] of Object.entries(scope)) vi.stubGlobal(name, value)
  // Without this the import would give back the loaded modules, with their old `mutatedAt` and
  // list of files. The stubbed `caches` stay, as real storage outlives a worker.
  vi.resetModules()
  await import('./worker')
}

/** Hands an event to the worker and waits for all it does; gives the answer, if it answers. */
async function send(type: string, event: object = {}): Promise<Response | undefined> {
  const work: Promise<unknown>[] = []
  let answer: Promise<Response> | undefined
  listeners[type]!({
    ...event,
    waitUntil: (promise: Promise<unknown>) => work.push(promise),
    respondWith: (promise: Promise<Response>) => (answer = promise),
  })
  // The answer comes first, because `apiGet` may call `waitUntil` only while working on it, and
  // `Promise.all` sees just what is in `work` by then. If the answer fails, `send` fails here.
  // Undefined means that the worker left the request to the browser.
  const given = await answer
  await Promise.all(work)
  return given
}

/**
 * An absolute `path` replaces `ORIGIN`, which is how a request to another server is made. An empty
 * `token` leaves the `Authorization` header out.
 */
const ask = (path: string, init: RequestInit & { mode?: RequestMode } = {}, token = 'mia') => {
  const { mode, ...rest } = init
  const request = new Request(new URL(path, ORIGIN), {
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    ...rest,
  })
  // The constructor of `Request` throws for the mode 'navigate', so it is put on afterwards.
  if (mode) Object.defineProperty(request, 'mode', { value: mode })
  return send('fetch', { request })
}

const text = async (answer: Promise<Response | undefined>) => (await answer)?.text()
/**
 * Makes a new answer on each call, since a body can be read only once.
 */
const hotelPage = () =>
  new Response('<h1>Bitte anmelden</h1>', { headers: { 'Content-Type': 'text/html; charset=utf-8' } })
const passTime = (ms: number) => vi.setSystemTime(Date.now() + ms)

beforeEach(async () => {
  // Only the date is faked: real timers go on, so nothing that waits for one gets stuck.
  vi.useFakeTimers({ toFake: ['Date'], now: START })
  vi.stubGlobal('caches', fakeCaches())
  vi.stubGlobal('navigator', { onLine: true })
  let answers = 0
  // Numbered, so that a test can tell which fetch an answer came from. Answers set with
  // `mockResolvedValueOnce` don't advance the number. The quotes in the expected texts come from
  // the JSON.
  network = vi.fn(async () => Response.json(`answer ${++answers}`))
  vi.stubGlobal('fetch', network)
  windows = []
  await startWorker()
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Lasts until the mock gets another implementation, but answers queued for one call still come
 * first.
 */
const offline = () => network.mockRejectedValue(new TypeError('Failed to fetch'))

describe('a list of the main screens', () => {
  it('shows at once for 20 seconds while a fresh copy is fetched, then waits for the server', async () => {
    expect(await text(ask('/api/today'))).toBe('"answer 1"')
    // At 19 seconds the copy is still fresh, so 'answer 1' is shown while 'answer 2' is fetched
    // and stored. At 40 seconds that second copy is 21 seconds old, over the limit of 20, and the
    // page waits for 'answer 3'.
    passTime(19_000)
    expect(await text(ask('/api/today'))).toBe('"answer 1"')
    expect(network).toHaveBeenCalledTimes(2)
    passTime(21_000)
    expect(await text(ask('/api/today'))).toBe('"answer 3"')
  })

  it('is there for a week without network or with a server that restarts, and never in place of an answer', async () => {
    await ask('/api/cases?status=active')
    // One millisecond short of the limit. Neither the 429 nor the 502 is stored, so the copy keeps
    // its first stamp, and the one millisecond added below makes it exactly seven days old, which
    // already counts as too old.
    passTime(7 * 86_400_000 - 1)
    network.mockResolvedValueOnce(new Response('busy', { status: 429 }))
    // A 429 is the server's own word and is passed on; the 502 below speaks only for a proxy, so
    // the known list takes its place.
    expect((await ask('/api/cases?status=active'))?.status).toBe(429)
    network.mockResolvedValueOnce(new Response('Bad Gateway', { status: 502 }))
    expect(await text(ask('/api/cases?status=active'))).toBe('"answer 1"')
    offline()
    expect(await text(ask('/api/cases?status=active'))).toBe('"answer 1"')
    // The query and the token are both part of the key: the same path without its query finds
    // nothing, and neither does another user.
    await expect(ask('/api/cases')).rejects.toThrow('Failed to fetch')
    await expect(ask('/api/cases?status=active', {}, 'tom')).rejects.toThrow()
    passTime(1)
    await expect(ask('/api/cases?status=active')).rejects.toThrow()
    await send('activate')
    expect(await (await caches.open('zandro-api-v1')).keys()).toEqual([])
  })

  it('is not fresh for half a minute after a change', async () => {
    await ask('/api/today')
    expect(await ask('/api/tasks/7/action', { method: 'POST' })).toBeUndefined()
    // The copies are only 10 seconds old, yet both rounds go to the server: stored at 0 and at 10
    // seconds, neither is later than the change at 0 plus 30 seconds.
    for (const answer of ['"answer 2"', '"answer 3"']) {
      passTime(10_000)
      expect(await text(ask('/api/today'))).toBe(answer)
    }
    offline()
    expect(await text(ask('/api/today'))).toBe('"answer 3"')
  })

  it('is loaded anew once the page has heard of news, and still counts without network', async () => {
    await ask('/api/calendar')
    await send('message', { data: { type: 'LISTS_OUTDATED' } })
    // No time has passed, so only the message can have made the copy stale.
    expect(await text(ask('/api/calendar'))).toBe('"answer 2"')
    offline()
    expect(await text(ask('/api/calendar'))).toBe('"answer 2"')
  })

  it('survives a change that can not have reached the server', async () => {
    await ask('/api/today')
    offline()
    await ask('/api/tasks/7/action', { method: 'POST' })
    // The change makes the copy stale but doesn't delete it, so it can still step in when the
    // network fails.
    expect(await text(ask('/api/today'))).toBe('"answer 1"')
  })

  it('is there when the answer of the server breaks off', async () => {
    await ask('/api/today')
    passTime(21_000)
    // Status and type look fine and only the body fails. `fromNetwork` reads the whole copy before
    // it returns, so the break shows up in time to fall back on the stored list.
    const broken = new ReadableStream({ pull: (body) => body.error(new TypeError('network error')) })
    network.mockResolvedValueOnce(new Response(broken, { headers: { 'Content-Type': 'application/json' } }))
    expect(await text(ask('/api/today'))).toBe('"answer 1"')
  })

  // The last row has a path from the list and a token, so only its origin can rule it out.
  it.each([
    ['a list without a sign-in', '/api/today', ''],
    ['a single record', '/api/documents/7', 'mia'],
    ['another list', '/api/tasks', 'mia'],
    ['another server', 'https://elsewhere.test/api/today', 'mia'],
  ])('is all that is kept: not %s', async (_case, path, token) => {
    expect(await ask(path, {}, token)).toBeUndefined()
  })

  it.each([
    ['says no-store', Response.json(1, { headers: { 'Cache-Control': 'private, No-Store' } })],
    ['is no JSON', new Response('<html>')],
    ['refuses the user', Response.json(1, { status: 403 })],
  ])('is not kept when the answer %s', async (_case, answer) => {
    network.mockResolvedValueOnce(answer)
    await ask('/api/today')
    // With the network gone, a stored copy would be shown; the failure proves that there is none.
    offline()
    await expect(ask('/api/today')).rejects.toThrow()
  })

  it.each([
    ['when the server refuses the user', () => ask('/api/today')],
    [
      'after a change that has arrived, and at logout',
      () => send('message', { data: { type: 'CLEAR_API_CACHE' } }),
    ],
  ])('is forgotten %s', async (_case, forget) => {
    await ask('/api/today')
    passTime(21_000)
    network.mockResolvedValueOnce(new Response('', { status: 401 }))
    await forget()
    // The message row asks for no list, so its 401 is still queued and would answer the last
    // request in place of the failure.
    network.mockReset()
    offline()
    await expect(ask('/api/today')).rejects.toThrow()
  })
})

describe('the app itself', () => {
  const urls = ['/', '/index.html', '/assets/main.js', '/icon.svg', '/assets/gone.js']

  beforeEach(async () => {
    // `addFresh` fetches by path, while a request that isn't in the cache is passed on as a
    // `Request`. The plain text type of these answers lets `isOwnFile` take them without looking
    // for the app's markup.
    network.mockImplementation(async (request) => {
      const path = request instanceof Request ? new URL(request.url).pathname : request
      return path === '/assets/gone.js' ? new Response('', { status: 404 }) : new Response(`file ${path}`)
    })
    await caches.open('zandro-shell-0ld')
    // The start in the outer `beforeEach` had no list of files, and the list is read only while
    // loading.
    await startWorker({ version: '1234abcd', urls })
    await send('install')
  })

  it('starts without network on every address', async () => {
    offline()
    expect(await text(ask('/dokument/7?page=2', { mode: 'navigate' }, ''))).toBe('file /index.html')
    expect(await text(ask('/assets/main.js?v=1', {}, ''))).toBe('file /assets/main.js')
    expect(await text(ask('/icon.svg', {}, ''))).toBe('file /icon.svg')
    // Its 404 was not kept at install, so it depends on the network.
    await expect(ask('/assets/gone.js', {}, '')).rejects.toThrow()
    expect(await ask('/api/documents/7/file', { mode: 'navigate' }, '')).toBeUndefined()
    expect(await ask('/robots.txt', {}, '')).toBeUndefined()
    expect(await ask('/rechtliches/agb', { mode: 'navigate' }, '')).toBeUndefined()
    expect(await ask('/outlook/done.html', { mode: 'navigate' }, '')).toBeUndefined()
    // Begins like the '/outlook/' address above but is a page of the app, so a looser comparison
    // of prefixes would break it.
    expect(await text(ask('/outlook-verbinden', { mode: 'navigate' }, ''))).toBe('file /index.html')
  })

  it('takes over at once only on the first installation, and clears away its former versions', async () => {
    expect(scope.skipWaiting).toHaveBeenCalledTimes(1)
    // Plays an older version that is in charge: the new one then has to wait until the page sends
    // SKIP_WAITING.
    scope.registration.active = {}
    await send('install')
    expect(scope.skipWaiting).toHaveBeenCalledTimes(1)
    await send('message', { data: { type: 'SKIP_WAITING' } })
    expect(scope.skipWaiting).toHaveBeenCalledTimes(2)
    await send('activate')
    // No list was asked for here: opening the list cache, as `pruneApiCache` does, is enough to
    // make it exist.
    expect(await caches.keys()).toEqual(['zandro-shell-1234abcd', 'zandro-api-v1'])
  })

  it('loads with a later start what the line did not let through, and nothing twice', async () => {
    // The cache filled in `beforeEach` would leave nothing but the missing file to load.
    vi.stubGlobal('caches', fakeCaches())
    // Hits '/', the first of the missing files; the others are still fetched.
    network.mockRejectedValueOnce(new TypeError('Failed to fetch'))
    await send('install')
    network.mockClear()
    await ask('/heute', { mode: 'navigate' }, '')
    // Just the two gaps are fetched. The page itself opens from the stored '/index.html' and
    // causes no request of its own.
    expect(network.mock.calls.map(([path]) => path)).toEqual(['/', '/assets/gone.js'])
    offline()
    expect(await text(ask('/assets/main.js', {}, ''))).toBe('file /assets/main.js')
  })

  it('keeps nothing that a guest Wi-Fi sends in its place, and is not replaced by that', async () => {
    vi.stubGlobal('caches', fakeCaches())
    // Comes with status 200 for scripts and start pages alike. Scripts are refused for the HTML
    // type, the start pages because `id="app"` isn't in the text.
    network.mockImplementation(async () => hotelPage())
    await send('install')
    expect(await (await caches.open('zandro-shell-1234abcd')).keys()).toEqual([])
    scope.registration.active = {}
    // A first installation may go through with an empty cache, but here an older version is in
    // charge: a failed install makes the browser drop the new worker and keep the old one.
    await expect(send('install')).rejects.toThrow('out of reach')
  })

  it('is not replaced by half a version when the line has gone', async () => {
    scope.registration.active = {}
    vi.stubGlobal('caches', fakeCaches())
    offline()
    // `loadMissing` turns failed fetches into a plain false, so the install itself has to refuse.
    await expect(send('install')).rejects.toThrow('Failed to fetch')
  })

  it('comes from the network in development', async () => {
    await startWorker()
    expect(await ask('/heute', { mode: 'navigate' }, '')).toBeUndefined()
  })
})

describe('a share', () => {
  async function share(names: string[], referrer = '') {
    const form = new FormData()
    for (const name of names)
      form.append('files', new File([`bytes of ${name}`], name, { type: 'image/png' }))
    // `keepShare` takes only files from this field, so the text must not raise the `count`.
    form.append('files', 'a text in the wrong place')
    form.append('title', 'Baustelle')
    const request = new Request(`${ORIGIN}/erfassen`, { method: 'POST', body: form })
    // The Fetch standard turns a foreign referrer given to the constructor into the default one,
    // so it is put on by hand.
    Object.defineProperty(request, 'referrer', { value: referrer })
    return (await send('fetch', { request }))!.headers.get('Location')
  }
  const kept = async (path: string) => (await caches.open('zandro-share-target')).match(path)

  it('waits for the capture screen, and only the last one does', async () => {
    await share(['1.png', '2.png', '3.png'])
    // 'about:client' counts as no referrer. The three files of the share before must be gone,
    // which the missing `file/1` shows below.
    expect(await share(['Maß & Zahl.png'], 'about:client')).toBe(`${ORIGIN}/erfassen?shared=1`)
    expect(await (await kept('/__shared__/meta'))!.json()).toEqual({
      title: 'Baustelle',
      text: '',
      url: '',
      count: 1,
    })
    const file = (await kept('/__shared__/file/0'))!
    expect(decodeURIComponent(file.headers.get('X-File-Name')!)).toBe('Maß & Zahl.png')
    expect([file.headers.get('Content-Type'), await file.text()]).toEqual([
      'image/png',
      'bytes of Maß & Zahl.png',
    ])
    expect(await kept('/__shared__/file/1')).toBeUndefined()
  })

  it('is not taken from a page of another site', async () => {
    // Redirected without `shared=1`, so the capture screen isn't told of a share that was never
    // kept.
    expect(await share(['1.png'], 'https://elsewhere.test/form')).toBe(`${ORIGIN}/erfassen`)
    expect(await kept('/__shared__/meta')).toBeUndefined()
  })

  it('still opens the capture screen when it can not be kept', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    vi.stubGlobal('caches', { open: () => Promise.reject(new Error('full')) })
    expect(await share(['1.png'])).toBe(`${ORIGIN}/erfassen?shared=1`)
  })
})

describe('a push message', () => {
  const push = async (data: unknown) => {
    const message = {
      // A text that is no JSON throws here, as a real message does, and sends `pushData` to its
      // fallback.
      json: () => (typeof data === 'string' ? JSON.parse(data) : data),
      text: () => String(data),
    }
    await send('push', { data: data === null ? null : message })
    return scope.registration.showNotification.mock.lastCall!
  }

  it('shows what it says, cut to size, and stays when it asks for a decision', async () => {
    const [title, options] = await push({
      title: 'x'.repeat(130),
      body: 'y'.repeat(310),
      url: '/aufgaben?id=7#a',
      tag: '',
      type: 'approval',
    })
    // Cut from 130 to 120 and from 310 to 300. The empty `tag` must give way to the default,
    // because `renotify` needs one.
    expect([title.length, options.body.length]).toEqual([120, 300])
    expect(options).toMatchObject({
      tag: 'zandro',
      renotify: true,
      requireInteraction: true,
      data: { url: '/aufgaben?id=7#a', type: 'approval' },
    })
  })

  it.each([
    ['plain text', 'Rechnung da', 'Rechnung da'],
    ['nothing', null, 'Es gibt etwas Neues.'],
  ])('is shown when it carries %s', async (_case, data, body) => {
    const [title, options] = await push(data)
    expect([title, options.body, options.data.url, options.requireInteraction]).toEqual([
      'Vandrel',
      body,
      '/ereignisse',
      false,
    ])
  })

  // The third address begins with a single slash and passes the first check, but URL parsing reads
  // a backslash as a slash and so finds another host; only the comparison of origins stops it.
  it.each(['//elsewhere.test/x', 'https://elsewhere.test', '/\\elsewhere.test', 'heute', undefined])(
    'never leads out of the app: %s',
    async (url) => {
      expect((await push({ url }))[1].data.url).toBe('/ereignisse')
    },
  )

  const click = (url: string) =>
    send('notificationclick', { notification: { close: vi.fn(), data: { url } } })
  const appWindow = (url: string, navigate?: () => Promise<unknown>) => {
    const opened = { url: ORIGIN + url, focus: vi.fn(async () => {}), navigate, postMessage: vi.fn() }
    // The foreign window comes first, so taking the first window without comparing origins would
    // fail.
    windows = [{ url: 'https://elsewhere.test/' }, opened]
    return opened
  }

  it('opens its page in the window that is there', async () => {
    const navigate = vi.fn(async () => null)
    const app = appWindow('/heute', navigate)
    // The window already shows this page: it is brought to the front but not loaded again, which
    // could lose what the user has typed.
    await click('/heute')
    expect([app.focus.mock.calls.length, navigate.mock.calls.length]).toEqual([1, 0])
    await click('/aufgaben?id=7')
    expect(navigate).toHaveBeenCalledWith('/aufgaben?id=7')
    expect([app.postMessage, scope.clients.openWindow].flatMap((call) => call.mock.calls)).toEqual([])
  })

  it('asks the page to go there when the worker can not, and opens a window when there is none', async () => {
    // `focus` still works, but `navigate` rejects, as it does for a window that this worker
    // doesn't control.
    const app = appWindow('/heute', () => Promise.reject(new TypeError('not controlled')))
    await click('/aufgaben')
    expect(app.postMessage).toHaveBeenCalledWith({ type: 'PUSH_OPEN', url: '/aufgaben' })
    windows = []
    await click('/aufgaben')
    expect(scope.clients.openWindow).toHaveBeenCalledWith('/aufgaben')
  })
})
