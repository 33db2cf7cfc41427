// @vitest-environment node
import type { ServerResponse } from 'node:http'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { setApiBaseUrl, setToken, setUnauthorizedHandler } from './client'
import { API_MESSAGES } from './errors'
import { createSseParser, parseStreamEvent, type SseFrame, STREAM_IDLE_TEXT, streamEvents } from './stream'
import { type Answer, refuse, startTestServer } from '@/testing/testServer'

describe('frames', () => {
  // A carriage return at the end of a chunk may be half of a line end, so the parser can't treat a
  // following line feed as a second one. `data` without a colon is an empty line, and only one
  // blank after the colon is dropped: `data:  y` keeps the other.
  it.each<[string, string[], Partial<SseFrame>[]]>([
    ['a line end split over chunks', ['data: a', '\r', '\ndata: b\r\n\r\n'], [{ data: 'a\nb' }]],
    ['lone carriage returns', ['data: a\r\rdata: b\r', '\r'], [{ data: 'a' }, { data: 'b' }]],
    ['an unfinished last frame', ['data: x'], [{ data: 'x' }]],
    ['an empty data line and kept blanks', ['data\ndata:  y\n\n'], [{ data: '\n y' }]],
    [
      'the last name and id',
      ['event: a\nevent: b\nid: 1\nid: 2\ndata: z\n\n'],
      [{ event: 'b', id: '2', data: 'z' }],
    ],
    ['comments, unknown fields, frames without data', [': hi\n\nretry: 5\n\nevent: a\n\n \n'], []],
  ])('read %s', (_case, chunks, frames) => {
    const read: SseFrame[] = []
    const parser = createSseParser((frame) => read.push(frame))
    // `forEach` hands over `push` without its object and adds index and array, so `push` may
    // neither use `this` nor take further parameters.
    chunks.forEach(parser.push)
    // Without `flush`, a last frame that no blank line closes would be lost.
    parser.flush()
    expect(read).toMatchObject(frames)
    expect(read).toHaveLength(frames.length)
  })

  it('are the same however the network cuts them', () => {
    // Holds three frames, the second with two data lines; the comment gives none. Size 1 splits
    // each pair of carriage return and line feed.
    const text = 'event: token\r\ndata: {"text":"Grüße"}\r\n\r\n: ping\n\ndata: 1\rdata: 2\r\r\ndata: last'
    const cutInto = (size: number) => {
      const read: SseFrame[] = []
      const parser = createSseParser((frame) => read.push(frame))
      for (let at = 0; at < text.length; at += size) parser.push(text.slice(at, at + size))
      parser.flush()
      return read
    }
    const whole = cutInto(text.length)
    expect(whole).toHaveLength(3)
    for (let size = 1; size < text.length; size++) expect(cutInto(size)).toEqual(whole)
  })
})

// The frame's event name serves as type only where the data names none. Data that isn't a JSON
// object gives null instead of an error.
it.each([
  ['{"text":"Hi"}', { type: 'token', text: 'Hi' }],
  ['{"type":"step"}', { type: 'step' }],
  ['[1]', null],
  ['null', null],
  ['Hi', null],
])('reads the event %s', (data, event) => {
  expect(parseStreamEvent({ event: 'token', data })).toEqual(event)
})

describe('a stream', () => {
  let answer: Answer
  let server: Awaited<ReturnType<typeof startTestServer>>
  const unauthorized = vi.fn()

  beforeEach(async () => {
    unauthorized.mockClear()
    setUnauthorizedHandler(unauthorized)
    // Looks up `answer` at each request, so a test can change it between two streams.
    server = await startTestServer((request, response) => answer(request, response))
    setApiBaseUrl(server.url)
    setToken('t')
  })
  afterEach(() => server.close())

  const eventTypes: string[] = []
  const listen = (signal?: AbortSignal, idleTimeoutMs?: number) => {
    // The list is shared and emptied here, so it holds only what the latest stream brought.
    eventTypes.length = 0
    return streamEvents('/ask', { question: 'Wo?' }, ({ type }) => eventTypes.push(type), signal, {
      idleTimeoutMs,
    })
  }

  it('hands over each event as soon as it is complete, umlauts cut in half included', async () => {
    let stream: ServerResponse | undefined
    answer = (_request, response) => void (stream = response).write('data: {"type":"start"}\n\n')
    const done = listen()
    // The response is still open here, which proves that an event doesn't wait for the end of the
    // stream.
    await vi.waitFor(() => expect(eventTypes).toEqual(['start']))

    const bytes = Buffer.from('data: {"type":"Grüße"}')
    // `ü` takes two bytes in UTF-8, and `indexOf` finds the first; one further cuts between them.
    const half = bytes.indexOf('ü') + 1
    stream?.write(bytes.subarray(0, half))
    // The pause keeps the halves from arriving as one chunk.
    await new Promise((resolve) => setTimeout(resolve, 20))
    stream?.end(bytes.subarray(half))
    await done
    expect(eventTypes).toEqual(['start', 'Grüße'])
    expect(server.seen[0]).toMatchObject({
      method: 'POST',
      body: '{"question":"Wo?"}',
      headers: { accept: 'text/event-stream', authorization: 'Bearer t' },
    })
  })

  it('ends quietly when the caller aborts, also from within an event', async () => {
    // Both events come in one write, so the second may already be there when the first one aborts.
    // It must still be held back.
    answer = (_request, response) => void response.write('data: {"type":"a"}\n\ndata: {"type":"b"}\n\n')
    const controller = new AbortController()
    const seen: string[] = []
    await streamEvents(
      '/ask',
      null,
      ({ type }) => {
        seen.push(type)
        controller.abort()
      },
      controller.signal,
    )
    expect(seen).toEqual(['a'])
    await expect(listen(AbortSignal.abort())).resolves.toBeUndefined()
  })

  it('gives up after silence, before the answer and within it; a comment is no silence', async () => {
    // No answer at all: the silence counts from the request on.
    answer = () => undefined
    await expect(listen(undefined, 60)).rejects.toMatchObject({ code: 'network', message: STREAM_IDLE_TEXT })

    answer = (_request, response) => {
      // Comments come every 50 ms for 400 ms, against a limit of 300 ms. If they didn't count as
      // signs of life, the stream would fail after about 300 ms, not later than 400.
      const beats = setInterval(() => response.write(': still here\n\n'), 50)
      setTimeout(() => clearInterval(beats), 400)
    }
    const begun = Date.now()
    await expect(listen(undefined, 300)).rejects.toMatchObject({ message: STREAM_IDLE_TEXT })
    expect(Date.now() - begun).toBeGreaterThan(400)
  })

  it('tells a broken stream from a server out of reach', async () => {
    answer = (_request, response) => {
      response.write('data: {"type":"a"}\n\n')
      // The event gets through first, so the break falls within a stream that had begun and has
      // its own message. The closed server below gives the general one.
      setTimeout(() => response.destroy(), 30)
    }
    await expect(listen()).rejects.toMatchObject({ message: 'Die Verbindung wurde unterbrochen.' })
    expect(eventTypes).toEqual(['a'])

    await server.close()
    await expect(listen()).rejects.toMatchObject({ message: API_MESSAGES.network })
  })

  it('takes no web page for an answer without events, as a guest Wi-Fi gives one to every question', async () => {
    // The status is 200, so only the content type tells this page from a stream without events.
    answer = (_request, response) =>
      void response.writeHead(200, { 'Content-Type': 'text/html' }).end('<h1>Bitte anmelden</h1>')
    await expect(listen()).rejects.toMatchObject({ status: 502, code: 'unusable_answer' })
  })

  it('has no events on 204, and ends the session on 401 without a retry', async () => {
    answer = (_request, response) => refuse(response, 204)
    await expect(listen()).resolves.toBeUndefined()
    answer = (_request, response) => refuse(response, 401)
    await expect(listen()).rejects.toMatchObject({ status: 401 })
    expect(unauthorized).toHaveBeenCalledOnce()
    // One request for each of the two streams: the 401 was not tried again.
    expect(server.seen).toHaveLength(2)
  })
})
