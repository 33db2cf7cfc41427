import { KEPT_AT } from '@/platform/workerLists'
import { changesNothing, noteChange, noteNews, noteOvertaken, noteRefusal } from './changes'
import { isApiError, isUnreached, unusableAnswer } from './errors'
import {
  bearerHeader,
  exchange,
  type Exchange,
  type ExchangeOptions,
  failureFor,
  openExchange,
} from './exchange'
import { poll } from './poll'
import { readBody } from './readBody'
import { type Query } from './serverAddress'
import { currentSession } from './session'
import { DEFAULT_TIMEOUT_MS } from './timeout'
import { currentToken, refreshSessionToken } from './token'
import { isRefusal, unsureCalls } from './unsureCalls'
import { uploadTimeoutFor } from './uploadDocument'

export { setSetupRequiredHandler, setUnauthorizedHandler, signalUnauthorized } from './exchange'
export { apiBaseUrl, apiUrl, apiUrlWithQuery, setApiBaseUrl, type Query } from './serverAddress'
export { createTimeout, DEFAULT_TIMEOUT_MS, type Timeout } from './timeout'
export { currentToken, onTokenRefreshed, refreshSessionToken, refreshIfDue, setToken } from './token'
export {
  runAfterUploadHook,
  setAfterUploadHook,
  uploadDocument,
  type UploadOptions,
  uploadTimeoutFor,
} from './uploadDocument'

const DOWNLOAD_TIMEOUT_MS = 120_000
/** From here on, files lie in a call, or pictures in a text. On a slow line, they would never get through in less time. */
const HEAVY_BYTES = 100_000
/** The service worker also gives lists of the last seconds, while it asks for them anew. */
const KEPT_OLD_MS = 60_000

export interface RequestOptions {
  query?: Query
  /** Sent as JSON; a `null` is sent, too. */
  body?: unknown
  /** Sent instead of `body`. */
  form?: FormData
  /** `false` for calls before the sign-in: no token, no refresh, and a 401 doesn't end the session. */
  auth?: boolean
  signal?: AbortSignal | null
  timeoutMs?: number
  /** The caller joins its change with a colleague's by itself: a refusal makes no screen load anew. */
  merges?: boolean
  /** Read from an entry on the screen: when it is gone, that screen shows an old state. */
  isListed?: boolean
}

type TransferOptions = Pick<RequestOptions, 'signal' | 'query'>

interface DownloadOptions extends TransferOptions {
  /** For files that users have brought in: one of them may be a web page itself. */
  mayBePage?: boolean
}

/** Calls the server and gives the parsed answer. Every failure is an `ApiError`. What makes something takes `post`. */
export async function apiRequest<T = unknown>(
  method: 'GET' | 'PUT' | 'PATCH' | 'DELETE',
  path: string,
  options?: RequestOptions,
): Promise<T> {
  if (method === 'GET') return sendRequest<T>(method, path, options)

  const unsure = unsureCalls()
  const content = JSON.stringify([method, path, options?.query])
  try {
    const answer = await sendRequest<T>(method, path, options)
    unsure.delete(content)
    return answer
  } catch (failure) {
    if (isUnreached(failure) && !options?.merges) lookWhenAnswered(path)
    if (method !== 'DELETE') throw failure
    const isGone = isApiError(failure) && [404, 410].includes(failure.status)
    if (isGone && unsure.delete(content)) return {} as T // the first try has done it, and only its answer got lost
    if (!isRefusal(failure)) unsure.set(content, () => Promise.resolve())
    throw failure
  }
}

/** For `apiRequest` and `post` only. */
export async function sendRequest<T>(method: string, path: string, options: RequestOptions = {}): Promise<T> {
  const askedAt = Date.now()
  let sent = await openExchange(path, options.query, options.auth)
  let answer = await send(method, sent, options)
  if (answer.response.status === 401 && (await isRenewed(sent))) {
    sent = await openExchange(path, options.query, options.auth, sent.session)
    answer = await send(method, sent, options)
  }
  if (!answer.response.ok) {
    if ((method !== 'GET' || options.isListed) && !options.merges)
      noteRefusal(path, answer.response.status, askedAt)
    throw failureFor(answer.response.status, answer.body, sent)
  }
  if (isWebPage(answer)) throw unusableAnswer()
  if (method !== 'GET') noteChange(path)
  const keptAt = Number(answer.response.headers.get(KEPT_AT))
  if (keptAt && Date.now() - keptAt > KEPT_OLD_MS && answer.body instanceof Object)
    kept.set(answer.body, keptAt)
  return answer.body as T
}

const kept = new WeakMap<object, number>()

/** Without network the service worker answers with what it keeps: when the server said so. Null for its word of now. */
export const keptSince = (answer: object) => kept.get(answer) ?? null

/**
 * A change without an answer may have been made all the same, while the screen shows nothing of it. Once the server
 * speaks again, those who show the old state load anew.
 */
export function lookWhenAnswered(path = '') {
  if (changesNothing(path)) return
  unansweredPath ||= path
  answers.start()
}

let unansweredPath = ''
const answers = poll(
  async (signal) => {
    await sendRequest('GET', '/api/health', { signal, auth: false })
    if (unansweredPath) noteOvertaken(unansweredPath)
    else noteNews()
    unansweredPath = ''
    return null
  },
  { immediate: false },
)

function send(method: string, sent: Exchange, { body, form, signal, timeoutMs }: RequestOptions) {
  const isJson = !form && body !== undefined
  const content = isJson ? JSON.stringify(body) : form
  const size = typeof content === 'string' ? content.length : sizeOf(content)
  const sendingMs = size > HEAVY_BYTES ? uploadTimeoutFor(size) : 0
  const headers = {
    Accept: 'application/json',
    ...(isJson && { 'Content-Type': 'application/json' }),
    ...bearerHeader(sent),
  }
  return exchange(
    sent,
    { method, headers, body: content },
    { signal, timeoutMs: Math.max(timeoutMs ?? DEFAULT_TIMEOUT_MS, sendingMs) },
    async (response) => (response.status === 204 ? undefined : readBody(response)),
  )
}

const sizeOf = (form?: FormData) =>
  [...(form?.values() ?? [])].reduce((sum, value) => sum + (value instanceof Blob ? value.size : 0), 0)

/** The page of a guest Wi-Fi or a proxy. Taken for the server's yes, a change would be called saved and be lost. */
const isWebPage = ({ response, body }: { response: Response; body: unknown }) =>
  typeof body === 'string' && response.headers.get('Content-Type')?.startsWith('text/html')

/** After a 401: whether the same session now holds another token, with which the call may succeed. */
async function isRenewed({ token, session }: Exchange) {
  if (!token) return false
  const isFresh = currentToken() !== token || (await refreshSessionToken())
  return isFresh && currentToken() !== null && session === currentSession()
}

/** A year's papers take an hour on a weak line: with every piece that arrives, the wait begins anew. */
function fileOf(response: Response, wait: () => void): Promise<Blob> {
  const pieces = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, file) {
      wait()
      file.enqueue(piece)
    },
  })
  const { headers } = response
  return response.body ? new Response(response.body.pipeThrough(pieces), { headers }).blob() : response.blob()
}

/** Downloads a file. */
export async function fetchBlob(
  path: string,
  { signal, query, mayBePage = false }: DownloadOptions = {},
): Promise<Blob> {
  const sent = await openExchange(path, query)
  const file = await transfer(
    sent,
    { headers: bearerHeader(sent) },
    { signal, timeoutMs: DOWNLOAD_TIMEOUT_MS },
    fileOf,
  )
  if (!mayBePage && file.type.startsWith('text/html')) throw unusableAnswer()
  return file
}

/** Sends raw bytes. */
export async function sendBinary<T = unknown>(
  method: 'PUT',
  path: string,
  blob: Blob,
  { signal, query }: TransferOptions = {},
): Promise<T> {
  const sent = await openExchange(path, query)
  const headers = {
    Accept: 'application/json',
    'Content-Type': blob.type || 'application/octet-stream',
    ...bearerHeader(sent),
  }
  const options = { signal, timeoutMs: uploadTimeoutFor(blob.size) }
  return (await transfer(sent, { method, headers, body: blob }, options, readBody)) as T
}

/** Sends JSON and gives the file that the server makes of it, with the answer's headers. Nothing may stay there. */
export async function postForBlob(
  path: string,
  body: unknown,
  { accept, signal }: { accept: string; signal?: AbortSignal | null },
): Promise<{ blob: Blob; headers: Headers }> {
  const sent = await openExchange(path)
  const headers = { Accept: accept, 'Content-Type': 'application/json', ...bearerHeader(sent) }
  return transfer(
    sent,
    { method: 'POST', headers, body: JSON.stringify(body) },
    { signal, timeoutMs: DEFAULT_TIMEOUT_MS },
    async (response) => ({ blob: await response.blob(), headers: response.headers }),
  )
}

/** One exchange without a retry. */
async function transfer<T>(
  sent: Exchange,
  init: RequestInit,
  options: ExchangeOptions,
  read: (response: Response, wait: () => void) => Promise<T>,
): Promise<T> {
  const { response, body } = await exchange<unknown>(sent, init, options, (response, wait) =>
    response.ok ? read(response, wait) : readBody(response).catch(() => null),
  )
  if (!response.ok) throw failureFor(response.status, body, sent)
  return body as T
}
