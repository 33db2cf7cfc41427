/*
 * Checks that the server has a route for each call the web client's tables make. It first runs the
 * table functions with one value that passes for any argument, while `fetch` and `XMLHttpRequest`
 * only note method and path and then fail. Afterwards it registers the server's collected routes
 * in an empty Hono app and sends it the noted calls. No real handler runs, so only method and path
 * are compared.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Hono } from 'hono'
import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { collectRoutes } from './app'
import { openServer } from './core/server'
import { loadSubjects } from './core/subject'

const TABLES = new URL('../../web/src/api/tables/', import.meta.url)

const data = mkdtempSync(join(tmpdir(), 'vandrel-calls-'))
const stopping = new AbortController()
afterAll(() => {
  // The server gets this signal, so it is told to stop before its folder is deleted.
  stopping.abort()
  rmSync(data, { recursive: true, force: true })
})

/** Passes for whatever a call wants to be given: a text, a record, a list, a file, a signal. */
const anything: unknown = new Proxy(() => {}, {
  get(_target, key) {
    // With a callable `then`, `await` would take the value for a promise and wait forever. A
    // truthy `aborted` would look like a cancelled signal.
    if (key === 'then' || key === 'aborted') return undefined
    if (key === Symbol.iterator) return () => [].values()
    // In a template the value becomes `x`, so a path such as `/documents/x` still has its segment
    // filled.
    if (key === Symbol.toPrimitive) return (hint: string) => (hint === 'number' ? 1 : 'x')
    return key === 'toString' || key === 'toJSON' ? () => 'x' : anything
  },
  apply: () => anything,
  // An empty list is allowed only because the target is an arrow function; an ordinary one has a
  // fixed `prototype` key that a proxy must report.
  ownKeys: () => [],
})

const NO_NETWORK = 'fetch failed'
const called = new Set<string>()
const note = (method: string, url: string) =>
  called.add(`${method} ${new URL(url, 'http://server').pathname}`)

class NotedUpload {
  upload = {}
  open = note
  declare onerror: () => void
  declare onloadend: () => void
  setRequestHeader() {}
  send() {
    this.onerror()
    this.onloadend()
  }
}

class NoContent {
  append() {}
  *values() {}
  *[Symbol.iterator]() {}
}

beforeEach(() => {
  vi.stubGlobal('fetch', (url: string, { method = 'GET' }: RequestInit = {}) => {
    note(method, url)
    return Promise.reject(new TypeError(NO_NETWORK))
  })
  vi.stubGlobal('XMLHttpRequest', NotedUpload)
  for (const name of ['Blob', 'File', 'FormData']) vi.stubGlobal(name, NoContent)
  for (const name of ['location', 'navigator'])
    vi.stubGlobal(name, { origin: 'http://server', userAgent: '' })
})

/** Calls every function of a table; gives the calls and, of those that failed before they reached the network, why. */
function* callAll(name: string, part: unknown): Generator<Promise<string | undefined>> {
  if (typeof part === 'function') {
    // The async wrapper turns an error thrown at once into a rejection, so one failing function
    // doesn't end the whole run.
    const call = async () => void (await part(anything, anything, anything, anything))
    yield call().catch((error: Error) =>
      error.name === 'ApiError' || error.message === NO_NETWORK ? undefined : `${name}: ${error.message}`,
    )
  } else if (typeof part === 'object' && part !== null) {
    for (const [key, value] of Object.entries(part)) yield* callAll(`${name}.${key}`, value)
  }
}

it('has a route for every call in the client’s tables', { timeout: 60_000 }, async () => {
  const files = readdirSync(TABLES).filter((name) => !name.endsWith('.test.ts'))
  const tables = await Promise.all(files.map((file) => import(/* @vite-ignore */ new URL(file, TABLES).href)))
  const outcomes = await Promise.all(files.flatMap((file, at) => [...callAll(file, { ...tables[at] })]))
  // Has to hold first: a function that failed before the network left no call to compare.
  expect(outcomes.filter(Boolean)).toEqual([])

  const options = { data, client: data, tokenLifetimeS: 3600, readingDelayMs: 60_000, wordDelayMs: 0 }
  const server = openServer(options, stopping.signal)
  const { open, signedIn } = collectRoutes(server, [...(await loadSubjects()).values()])
  const routes = new Hono()
  for (const { method, path } of [...open, ...signedIn])
    routes.on(method, `/api${path}`, (c) => c.body(null, 204))

  const calls = [...called].filter((call) => call.includes(' /api/'))
  // Guards against passing with few or no calls noted.
  expect(calls.length).toBeGreaterThan(700)
  const missing = []
  for (const call of calls) {
    const [method, path] = call.split(' ') as [string, string]
    // Hono answers 404 where nothing matches, so 204 proves that a route was found.
    if ((await routes.request(path, { method })).status !== 204) missing.push(call)
  }
  expect(missing).toEqual([])
})
