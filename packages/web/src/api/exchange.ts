import { API_MESSAGES, ApiError, apiErrorFrom } from './errors'
import { ensureReadable } from './fileBytes'
import { apiUrlWithQuery, isOwnServer, type Query } from './serverAddress'
import { noteServerTime } from './serverClock'
import { currentSession } from './session'
import { createTimeout } from './timeout'
import { currentToken, refreshIfDue } from './token'

/** What one request is sent with. Its answer may touch the session only while that still holds. */
export interface Exchange {
  url: string
  /** `false` for calls that need no sign-in: their 401 says nothing about the session. */
  auth: boolean
  token: string | null
  session: number
}

let endSession: (() => void) | null = null
let demandSetup: (() => void) | null = null

/** Registers what happens when the server no longer accepts the session. It may run several times. */
export function setUnauthorizedHandler(handler: () => void) {
  endSession = handler
}

export function signalUnauthorized() {
  endSession?.()
}

/** Registers what happens when the server asks for a second factor or a paired phone first. */
export function setSetupRequiredHandler(handler: () => void) {
  demandSetup = handler
}

/** The address and the token that hold now, without a refresh. */
export function exchangeNow(path: string, query?: Query, auth = true): Exchange {
  const url = apiUrlWithQuery(path, query)
  const token = auth && isOwnServer(url) ? currentToken() : null
  return { url, auth, token, session: currentSession() }
}

/** Refreshes a token that is due, then gives what to send with. A call never changes over to another user. */
export async function openExchange(
  path: string,
  query?: Query,
  auth = true,
  session = currentSession(),
): Promise<Exchange> {
  if (auth) {
    await refreshIfDue()
    if (session !== currentSession()) throw sessionEnded()
  }
  return exchangeNow(path, query, auth)
}

export const bearerHeader = ({ token }: Exchange): Record<string, string> =>
  token ? { Authorization: `Bearer ${token}` } : {}

/**
 * How a call of a former sign-in ends: aborted, so that screens stay silent. Never with status 0, which the capture
 * queue reads as the owner's own abort, whereupon it deletes the file.
 */
export const sessionEnded = () => new ApiError(401, 'aborted', API_MESSAGES.aborted)

/** Whether the sign-in that made this call is over. Calls that need none outlast it. */
export const isOfFormerSession = (sent: Exchange) => sent.auth && sent.session !== currentSession()

/** The error of an answer outside 200 to 299. Runs the handlers that it calls for. */
export function failureFor(status: number, body: unknown, sent: Exchange): ApiError {
  if (isOfFormerSession(sent)) return sessionEnded()

  if (status === 401 && sent.auth) {
    // An answer to an older token tells nothing about the one that replaced it.
    if (sent.token === currentToken()) signalUnauthorized()
    return new ApiError(401, 'unauthorized', API_MESSAGES.unauthorized)
  }
  const error = apiErrorFrom(status, body)
  if (error.code === 'http_401') return new ApiError(401, 'unauthorized', API_MESSAGES.badLogin)
  if (status === 403 && error.code === 'setup_required' && sent.session === currentSession()) demandSetup?.()
  return error
}

/** The error of a request without a usable answer. Only the caller's own abort counts as one. */
export function transportError(timedOut: boolean, signal?: AbortSignal | null): ApiError {
  if (timedOut) return new ApiError(0, 'timeout', API_MESSAGES.timeout)
  if (signal?.aborted) return new ApiError(0, 'aborted', API_MESSAGES.aborted)
  return new ApiError(0, 'network', API_MESSAGES.network)
}

export interface ExchangeOptions {
  signal?: AbortSignal | null
  timeoutMs: number
}

/** On a weak line, a page full of photos takes longer than a server may take to begin with it. */
const READING_TAKES = 4

/**
 * Sends a request and reads its answer; the time-out covers both, unless `read` asks to wait on. A former sign-in gets no
 * answer.
 */
export async function exchange<T>(
  sent: Exchange,
  init: RequestInit,
  { signal, timeoutMs }: ExchangeOptions,
  read: (response: Response, wait: () => void) => Promise<T>,
): Promise<{ response: Response; body: T }> {
  const timeout = createTimeout(signal, timeoutMs)
  try {
    const response = await fetch(sent.url, { ...init, signal: timeout.signal })
    noteServerTime(response)
    const wait = () => timeout.extend(timeoutMs * READING_TAKES)
    wait()
    const body = await read(response, wait)
    if (!isOfFormerSession(sent)) return { response, body }
  } catch {
    if (!isOfFormerSession(sent)) {
      await ensureReadable(init.body)
      throw transportError(timeout.timedOut(), signal)
    }
  } finally {
    timeout.dispose()
  }
  throw sessionEnded()
}
