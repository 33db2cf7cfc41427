import { isProxyFailure } from '@/platform/proxyFailure'
import { toHex } from '@/platform/sha256'
import { KEPT_AT } from '@/platform/workerLists'
import { API_CACHE } from '../apiCacheName'
import type { FetchEvent } from './scope'

const API_FRESH_MS = 20_000
const MUTATION_GRACE_MS = 30_000
const API_MAX_AGE_MS = 7 * 24 * 60 * 60 * 1000

/** The lists of the main screens. Nothing else the server answers is ever kept. */
const API_PATHS = new Set([
  '/api/today',
  '/api/cases',
  '/api/documents',
  '/api/forms',
  '/api/actions',
  '/api/actions/library',
  '/api/calendar',
  '/api/conversations',
])

/** When something was last changed at the server, as far as this worker has seen. */
let mutatedAt = 0

export const isCachedList = (path: string, request: Request) =>
  API_PATHS.has(path) && request.headers.has('Authorization')

/**
 * A change may concern every list: none is shown in place of the server's. They go when the page says that the change
 * has arrived; until then they may be all that the device has.
 */
export function noteMutation() {
  mutatedAt = Date.now()
}

export const dropApiCache = () => caches.delete(API_CACHE)

/** The address with a mark of the token: nobody sees what was stored for somebody else. */
export async function cacheKey(request: Request): Promise<string> {
  const token = new TextEncoder().encode(request.headers.get('Authorization') ?? '')
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', token))
  const url = new URL(request.url)
  url.searchParams.set('__sw_u', toHex(digest.subarray(0, 12)))
  return url.href
}

function stampOf(answer: Response): number {
  const storedAt = Number(answer.headers.get(KEPT_AT))
  return Number.isFinite(storedAt) && storedAt > 0 ? storedAt : 0
}

function isFresh(answer: Response): boolean {
  const storedAt = stampOf(answer)
  return Date.now() - storedAt < API_FRESH_MS && storedAt > mutatedAt + MUTATION_GRACE_MS
}

const isTooOld = (answer: Response) => Date.now() - stampOf(answer) >= API_MAX_AGE_MS

async function stamp(answer: Response): Promise<Response> {
  const { status, statusText } = answer
  const headers = new Headers(answer.headers)
  headers.set(KEPT_AT, String(Date.now()))
  return new Response(await answer.arrayBuffer(), { status, statusText, headers })
}

const isCacheable = ({ status, headers }: Response) =>
  status === 200 &&
  (headers.get('Content-Type') ?? '').includes('application/json') &&
  !/no-store/i.test(headers.get('Cache-Control') ?? '')

async function fromNetwork(request: Request, key: string): Promise<Response> {
  const answer = await fetch(request)
  const copy = isCacheable(answer) && (await stamp(answer.clone())) // a line that breaks here has brought no answer
  try {
    if (copy) await (await caches.open(API_CACHE)).put(key, copy)
    if (answer.status === 401 || answer.status === 403) await (await caches.open(API_CACHE)).delete(key)
  } catch {
    // The device is full: the answer itself is here.
  }
  return answer
}

/** A list: at once when it is seconds old, else from the server, and the last one known when no answer comes. */
export async function apiGet(event: Pick<FetchEvent, 'request' | 'waitUntil'>): Promise<Response> {
  const { request } = event
  let key: string
  let hit: Response | undefined
  try {
    key = await cacheKey(request)
    hit = await (await caches.open(API_CACHE)).match(key)
  } catch {
    return fetch(request)
  }

  if (hit && isFresh(hit)) {
    const again = new Request(request.url, { headers: request.headers }) // goes on when the page leaves
    event.waitUntil(fromNetwork(again, key).catch(() => {}))
    return hit
  }
  const known = hit && !isTooOld(hit) ? hit : undefined
  try {
    const answer = await fromNetwork(request, key)
    return (isProxyFailure(answer.status) && known) || answer
  } catch (failure) {
    if (known && !request.signal.aborted) return known
    throw failure
  }
}

export async function pruneApiCache() {
  try {
    const cache = await caches.open(API_CACHE)
    for (const key of await cache.keys()) {
      const answer = await cache.match(key)
      if (!answer || isTooOld(answer)) await cache.delete(key)
    }
  } catch {
    // Old lists are never offered, kept or not.
  }
}
