import { scope } from './scope'

const SHELL_PREFIX = 'zandro-shell-'
const FETCHES_AT_ONCE = 6
const START_PAGES = ['/', '/index.html']

const { version, urls } = scope.__PRECACHE__ ?? { version: 'dev', urls: [] }
const SHELL_CACHE = SHELL_PREFIX + version
const paths = new Set(urls)

/** Whether this worker keeps the app itself; in development it doesn't. */
export const keepsShell = urls.length > 0

export const isShellPath = (path: string) => path.startsWith('/assets/') || paths.has(path)

let filling: Promise<boolean> | undefined

/**
 * Loads what is still missing of this version; gives whether that is all there now. A file that fails, or has not
 * come when `signal` ends the work, is left out and comes from the network until the next time.
 */
export const fillShellCache = (signal?: AbortSignal): Promise<boolean> =>
  (filling ??= loadMissing(signal).finally(() => {
    filling = undefined
  }))

async function loadMissing(signal?: AbortSignal) {
  if (!keepsShell) return true
  const cache = await caches.open(SHELL_CACHE)
  const kept = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname))
  const missing = urls.filter((path) => !kept.has(path))
  let isWhole = true
  async function fetchNext(): Promise<void> {
    const path = missing.shift()
    if (path === undefined) return
    if (!(await addFresh(cache, path, signal).catch(() => false))) isWhole = false
    return fetchNext()
  }
  // A few at a time, and after what the page itself needs.
  await Promise.all(Array.from({ length: FETCHES_AT_ONCE }, fetchNext))
  return isWhole
}

/** The page of a guest Wi-Fi or a proxy comes in place of any answer. */
export const isWebPage = ({ ok, headers }: Response) =>
  ok && (headers.get('Content-Type') ?? '').startsWith('text/html')

/** Whether this is what was asked for. Another page, once kept, would open at every start until the next version. */
export async function isOwnFile(path: string, answer: Response): Promise<boolean> {
  if (!isWebPage(answer)) return answer.ok
  return START_PAGES.includes(path) && (await answer.clone().text()).includes('id="app"')
}

async function addFresh(cache: Cache, path: string, signal?: AbortSignal): Promise<boolean> {
  const answer = await fetch(path, { cache: 'reload', priority: 'low', signal })
  if (!(await isOwnFile(path, answer))) return false
  // Browsers refuse to open a page from an answer that came by a redirect.
  await cache.put(path, answer.redirected ? new Response(answer.body, { headers: answer.headers }) : answer)
  return true
}

export async function dropOldShells() {
  const names = await caches.keys()
  const old = names.filter((name) => name.startsWith(SHELL_PREFIX) && name !== SHELL_CACHE)
  await Promise.all(old.map((name) => caches.delete(name)))
}

/** Every address of the app opens its start page, which needs no network. */
export async function navigate(request: Request): Promise<Response> {
  return (await held('/index.html')) ?? (await held('/')) ?? fetch(request)
}

export async function shellAsset(request: Request): Promise<Response> {
  return (await held(request)) ?? fetch(request)
}

async function held(request: Request | string) {
  try {
    return await (await caches.open(SHELL_CACHE)).match(request, { ignoreSearch: true })
  } catch {
    return undefined
  }
}
