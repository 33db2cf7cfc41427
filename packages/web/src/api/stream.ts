import { isRecord } from '@vandrel/shared'
import { API_MESSAGES, ApiError, unusableAnswer } from './errors'
import { bearerHeader, failureFor, isOfFormerSession, openExchange, sessionEnded } from './exchange'
import { readBody } from './readBody'
import { onSessionEnd } from './session'

export const STREAM_IDLE_TEXT = 'Die Verbindung wurde unterbrochen. Bitte frag noch einmal.'
const BROKEN_TEXT = 'Die Verbindung wurde unterbrochen.'
const IDLE_TIMEOUT_MS = 45_000

export interface SseFrame {
  event: string
  data: string
  id?: string
}

/** An event of the server: its type and whatever belongs to it. */
export interface StreamEvent {
  type: string
  [member: string]: unknown
}

export interface StreamOptions {
  method?: 'GET' | 'POST'
  /** The longest silence, from sending the request on. */
  idleTimeoutMs?: number
}

/**
 * Hands over the events of a stream as they arrive. Ends without an error when the caller aborts, and as
 * an aborted call when the session ends.
 */
export async function streamEvents(
  path: string,
  body: unknown,
  onEvent: (event: StreamEvent) => void,
  signal?: AbortSignal | null,
  { method = 'POST', idleTimeoutMs = IDLE_TIMEOUT_MS }: StreamOptions = {},
): Promise<void> {
  const sent = await openExchange(path)
  const controller = new AbortController()
  const abort = () => controller.abort()
  if (signal?.aborted) abort()
  else signal?.addEventListener('abort', abort, { once: true })
  const releaseSession = onSessionEnd(abort)

  let isIdle = false
  let idleTimer: ReturnType<typeof setTimeout> | undefined
  const heard = () => {
    clearTimeout(idleTimer)
    idleTimer = setTimeout(() => {
      isIdle = true
      abort()
    }, idleTimeoutMs)
  }

  /** What the listener threw: a bug of ours, which must not look like a broken line. */
  const faults: unknown[] = []
  function deliver(event: StreamEvent) {
    try {
      onEvent(event)
    } catch (fault) {
      faults.push(fault)
      throw fault
    }
  }

  let refusal: ApiError | null = null
  let failureText: string = API_MESSAGES.network
  try {
    heard()
    const response = await fetch(sent.url, {
      method,
      headers: {
        Accept: 'text/event-stream',
        ...(method === 'POST' && { 'Content-Type': 'application/json' }),
        ...bearerHeader(sent),
      },
      body: method === 'POST' ? JSON.stringify(body ?? {}) : undefined,
      signal: controller.signal,
    })
    failureText = BROKEN_TEXT
    if (!response.ok) {
      refusal = failureFor(response.status, await readBody(response).catch(() => null), sent)
      throw refusal
    }
    if (response.status === 204) return
    // Taken for an answer without events, the page of a guest Wi-Fi would cost a question that waited for the network.
    if (response.headers.get('Content-Type')?.startsWith('text/html')) throw (refusal = unusableAnswer())

    const parser = createSseParser((frame) => {
      const event = parseStreamEvent(frame)
      if (isOfFormerSession(sent)) abort()
      if (event && !controller.signal.aborted) deliver(event)
    })
    await readText(response, controller.signal, heard, parser.push)
    parser.flush()
  } catch {
    if (refusal) throw refusal
    if (faults.length > 0) throw faults[0]
    if (isOfFormerSession(sent)) throw sessionEnded()
    if (isIdle) throw new ApiError(0, 'network', STREAM_IDLE_TEXT)
    if (!signal?.aborted) throw new ApiError(0, 'network', failureText)
  } finally {
    clearTimeout(idleTimer)
    releaseSession()
    signal?.removeEventListener('abort', abort)
  }
  if (isOfFormerSession(sent)) throw sessionEnded()
}

async function readText(
  response: Response,
  signal: AbortSignal,
  heard: () => void,
  push: (text: string) => void,
) {
  if (!response.body) return push(await response.text())

  const reader = response.body.getReader()
  const decoder = new TextDecoder()
  try {
    for (;;) {
      heard()
      const { done, value } = await readChunk(reader, signal)
      if (done) break
      push(decoder.decode(value, { stream: true }))
    }
    push(decoder.decode())
  } catch (error) {
    void reader.cancel().catch(() => undefined)
    throw error
  } finally {
    reader.releaseLock()
  }
}

/** The next chunk of a body. Fails as soon as the signal aborts, even where the platform keeps waiting. */
export function readChunk<T>(
  reader: ReadableStreamDefaultReader<T>,
  signal: AbortSignal,
): Promise<ReadableStreamReadResult<T>> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(new DOMException('Aborted', 'AbortError'))
    if (signal.aborted) return abort()
    signal.addEventListener('abort', abort, { once: true })
    reader
      .read()
      .then(resolve, reject)
      .finally(() => signal.removeEventListener('abort', abort))
  })
}

/** Cuts the text of a stream into frames, however the network splits it. */
export function createSseParser(onFrame: (frame: SseFrame) => void) {
  let buffer = ''
  let heldBack = ''

  function push(text: string) {
    const received = heldBack + text
    // A carriage return at the end may be the first half of one line end.
    heldBack = received.endsWith('\r') ? '\r' : ''
    append(received.slice(0, received.length - heldBack.length))
  }

  function append(text: string) {
    let searchFrom = Math.max(0, buffer.length - 1)
    buffer += text.replace(/\r\n?/g, '\n')
    for (;;) {
      const end = buffer.indexOf('\n\n', searchFrom)
      if (end < 0) return
      const frame = buffer.slice(0, end)
      buffer = buffer.slice(end + 2)
      searchFrom = 0
      deliver(frame)
    }
  }

  function deliver(text: string) {
    const frame = parseSseFrame(text)
    if (frame) onFrame(frame)
  }

  /** The stream has ended: what is left counts as a frame, too. */
  function flush() {
    append(heldBack)
    const rest = buffer
    heldBack = buffer = ''
    if (rest.trim()) deliver(rest)
  }

  return { push, flush }
}

function parseSseFrame(text: string): SseFrame | null {
  const frame: SseFrame = { event: 'message', data: '' }
  const data: string[] = []
  for (const line of text.split('\n')) {
    const colon = line.indexOf(':')
    const field = colon < 0 ? line : line.slice(0, colon)
    const value = colon < 0 ? '' : line.slice(colon + 1).replace(/^ /, '')
    if (field === 'data') data.push(value)
    else if (field === 'event') frame.event = value
    else if (field === 'id') frame.id = value
  }
  return data.length > 0 ? { ...frame, data: data.join('\n') } : null
}

/** Reads a frame as an event, named by the frame unless it names itself. Anything but a JSON object gives none. */
export function parseStreamEvent({ event, data }: SseFrame): StreamEvent | null {
  try {
    const value: unknown = JSON.parse(data)
    return isRecord(value) ? { type: event, ...value } : null
  } catch {
    return null
  }
}
