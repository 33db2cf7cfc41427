/*
 * Lets a test talk to the chat and read its answer while it streams. Asking anew and following a
 * running conversation both give a reader that gathers events. A test can stop at a chosen event,
 * read on later, or cut the connection. `ask` goes the whole way and merges the first and last
 * events into one result.
 */
import type { AskDoneEvent, AskRequest, AskStreamEvent } from '@vandrel/shared/wire/conversations'
import type { TestServer } from './startTestServer'

/** Reads the events of a stream as they come. */
function readEvents(response: Response) {
  const reader = response.body!.pipeThrough(new TextDecoderStream()).getReader()
  const events: AskStreamEvent[] = []
  let unread = ''

  /** All events so far, once `isEnough` holds or the stream has ended. */
  async function until(isEnough: (events: AskStreamEvent[]) => boolean = () => false) {
    while (!isEnough(events)) {
      const { value, done } = await reader.read()
      if (done) break
      // A chunk may end inside a frame. From `data: {}\n\nda` the last piece, `da`, is kept and
      // put before the next chunk; a chunk that ends on the blank line leaves an empty rest.
      const frames = (unread + value).split('\n\n')
      unread = frames.pop()!
      events.push(
        ...frames.filter((frame) => frame.startsWith('data: ')).map((frame) => JSON.parse(frame.slice(6))),
      )
    }
    // Later calls add to this same array, so `isEnough` also sees events from earlier calls.
    return events
  }
  return { until, cut: () => reader.cancel() }
}

export const startOf = ([start]: AskStreamEvent[]) => start as Extract<AskStreamEvent, { type: 'start' }>

export const textOf = (events: AskStreamEvent[]) =>
  events.map((event) => (event.type === 'token' ? event.text : '')).join('')

/** The chat as someone of the demo firm uses it. */
export async function chatOf(server: TestServer, person: Parameters<TestServer['tokenOf']>[0]) {
  const token = await server.tokenOf(person)
  const headers = { Authorization: `Bearer ${token}` }
  const call = (method: string, path: string, body?: unknown) => server.call(method, path, body, token)
  const begin = async (request: AskRequest) =>
    readEvents(
      await fetch(`${server.url}/api/ask`, { method: 'POST', headers, body: JSON.stringify(request) }),
    )

  return {
    call,
    get: async (path: string) => (await call('GET', path)).body,
    begin,
    follow: async (conversationId: string) =>
      readEvents(await fetch(`${server.url}/api/chat/conversations/${conversationId}/live`, { headers })),
    /** Waits for the whole answer. */
    async ask(question: string, more: Partial<AskRequest> = {}) {
      const events = await (await begin({ question, ...more })).until()
      // Where both events have a field, such as `type`, the last event wins.
      return { ...startOf(events), ...(events.at(-1) as Required<AskDoneEvent>) }
    },
  }
}

export type Chat = Awaited<ReturnType<typeof chatOf>>
