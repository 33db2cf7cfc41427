/*
 * Sets up a chat for tests with real stores, on top of a played server, a queue in memory and a
 * fake clock. `chatScene` replaces `fetch`: requests that stream are held open as `playedStream`
 * objects until the test writes to them, ends them or cuts them, and other calls are recorded and
 * answered at once. The helpers that act return a promise of `settle`, so a test awaits them
 * before it looks at the thread. Cleaning up is registered with the running test, so the scene has
 * to be opened inside one.
 */
import type {
  AskRequest,
  AskStreamEvent,
  Conversation,
  StoredMessage,
} from '@vandrel/shared/wire/conversations'
import type { UploadFields } from '@vandrel/shared/wire/documents'
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { beginNextSession } from '@/api/session'
import { memoryQueueStore } from '@/offline/memoryQueueStore'
import { useAuthStore } from '@/stores/auth'
import { useChatStore } from '@/stores/chat'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { sessionOf } from './sessions'

/** Lets all that doesn't wait for a timer come to rest. */
export async function settle() {
  // `setImmediate` stays real under the fake clock of `chatScene`, so these turns pass while the
  // timers stand still. Several are needed, since one answer may set off further steps.
  for (let turn = 0; turn < 12; turn++) await new Promise((resolve) => setImmediate(resolve))
}

export async function pass(ms: number) {
  await vi.advanceTimersByTimeAsync(ms)
  await settle()
}

export const conversationOf = (id: string, given?: Partial<Conversation>): Conversation => ({
  id,
  title: `Titel ${id}`,
  pinned: false,
  caseId: null,
  kind: 'chat',
  updatedAt: '2026-05-04T08:00:00Z',
  ...given,
})

/** A stored message; its id tells its role: `q…` for a question. */
export const storedOf = (id: string, content: string, given?: Partial<StoredMessage>): StoredMessage => ({
  id,
  role: id.startsWith('q') ? 'user' : 'assistant',
  content,
  status: 'done',
  createdAt: '2026-05-04T08:00:00Z',
  ...given,
})

export const refusal = (status: number) =>
  Response.json({ error: { message: 'Das geht gerade nicht.' } }, { status })

/** A stream that the client has opened, and that the test plays. */
function playedStream(path: string, request: AskRequest | undefined, signal?: AbortSignal | null) {
  // Assigned by the time it is used: the `start` of a stream runs during its construction, as does
  // the function given to a promise.
  let writer!: ReadableStreamDefaultController<Uint8Array>
  const body = new ReadableStream<Uint8Array>({ start: (controller) => void (writer = controller) })
  let respond!: (response: Response) => void
  let fail!: (failure: unknown) => void
  const response = new Promise<Response>((resolve, reject) => ([respond, fail] = [resolve, reject]))
  // Rejects as a real `fetch` does. Once the response has been given, this has no effect.
  signal?.addEventListener('abort', () => fail(new DOMException('Aborted', 'AbortError')))

  const andSettle =
    <Args extends unknown[]>(act: (...args: Args) => void) =>
    (...args: Args) => {
      act(...args)
      return settle()
    }

  function write(events: AskStreamEvent[]) {
    // Only the first write opens the response, since a promise settles once; later writes just add
    // to the body.
    respond({ ok: true, status: 200, headers: new Headers(), body } as Response)
    if (signal?.aborted) return
    writer.enqueue(
      new TextEncoder().encode(events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join('')),
    )
  }

  return {
    path,
    request,
    signal,
    response,
    tell: andSettle((...events: AskStreamEvent[]) => write(events)),
    end: andSettle((...events: AskStreamEvent[]) => {
      write(events)
      writer.close()
    }),
    cut: andSettle(() => {
      // Covers both moments of a break: before the response the request itself fails, after it the
      // reading of the body does.
      fail(new TypeError('Failed to fetch'))
      writer.error(new TypeError('network error'))
    }),
    answer: andSettle((status: number) =>
      respond(status === 204 ? new Response(null, { status }) : refusal(status)),
    ),
  }
}

/** The server's side of the chat, below the real road of requests and streams. */
function playedServer() {
  const server = {
    /** "POST /api/…", with its body. */
    calls: [] as { call: string; body: unknown }[],
    streams: [] as ReturnType<typeof playedStream>[],
    list: [] as Conversation[],
    stored: {} as Record<string, StoredMessage[]>,
    /** Answers by call: a value goes as JSON. Any other call is answered with an empty record. */
    answers: {} as Record<string, () => unknown>,
    uploads: [] as { name: string; fields: UploadFields }[],
    /** Runs before a file is taken, and may refuse it. */
    beforeUpload: (_file: File): unknown => undefined,
    /** The stream that was opened last. */
    get stream() {
      return server.streams.at(-1)!
    },
    // Streams that were opened without a body drop out here.
    get asked() {
      return server.streams.flatMap(({ request }) => request ?? [])
    },
    bodiesOf: (call: string) => server.calls.filter((seen) => seen.call === call).map(({ body }) => body),
  }

  // A conversation needs an entry in `stored`, even an empty one, or it is answered with 404. It
  // may be missing from `list`, and is then made up from its id.
  function usualAnswer(call: string) {
    if (call === 'GET /api/conversations') return server.list
    const id = /^GET \/api\/conversations\/(.+)/.exec(call)?.[1]
    if (!id) return {}
    const conversation = server.list.find((listed) => listed.id === id) ?? conversationOf(id)
    return server.stored[id] ? { conversation, messages: server.stored[id] } : refusal(404)
  }

  vi.stubGlobal('fetch', async (url: string, { method, body: text, signal }: RequestInit) => {
    // The base only serves to parse relative addresses. The query is dropped, so the keys of
    // `answers` are written without one.
    const { pathname } = new URL(url, 'http://firm')
    const body = typeof text === 'string' ? JSON.parse(text) : undefined
    // Streams go to `streams` and not to `calls`.
    if (pathname === '/api/ask' || pathname.endsWith('/live')) {
      server.streams.push(playedStream(pathname, body, signal))
      return server.stream.response
    }
    const call = `${method} ${pathname}`
    server.calls.push({ call, body })
    // An answer function that returns null or undefined falls back to the usual answer.
    const answer = await (server.answers[call]?.() ?? usualAnswer(call))
    // A ready `Response`, such as a `refusal`, keeps its status.
    return answer instanceof Response ? answer : Response.json(answer)
  })
  return server
}

/** A device on which Mia looks at the chat, a server that the test plays, and a clock that it turns. */
export async function chatScene() {
  localStorage.clear()
  // `setImmediate` is left out on purpose: `settle` would hang if it were faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const server = playedServer()
  // Shared by all windows of the scene, so a second one finds the captures that the first left.
  const captures = memoryQueueStore()
  const windows: (() => void)[] = []

  async function upload(file: File, fields: UploadFields) {
    // When this throws, the file isn't recorded: `uploads` holds only what was taken.
    await server.beforeUpload(file)
    server.uploads.push({ name: file.name, fields })
    return { document: { id: `doc-${file.name}`, docType: 'rechnung', mime: file.type } }
  }

  async function openWindow({ online = true } = {}) {
    const pinia = createPinia()
    setActivePinia(pinia)
    const auth = useAuthStore()
    await auth.init()
    if (!auth.isAuthenticated) await auth.setSession(sessionOf('mia'))
    const offline = useOfflineStore()
    // Has to come before `init`, so that the store starts with the wanted state of the network.
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(online)
    await offline.init({ store: captures, upload, probe: async () => true, watchNetwork: false })
    const chat = useChatStore()
    chat.setViewing(true)
    await chat.initOutbox()
    await settle()

    function close() {
      offline.dispose()
      disposePinia(pinia)
    }
    // The list keeps the function, so a window that a test closes itself is closed again at the
    // end.
    windows.push(close)

    return {
      auth,
      offline,
      chat,
      close,
      setOnline(isOnline: boolean) {
        offline.setOnline(isOnline)
        return settle()
      },
      /** Asks without waiting for the answer. */
      ask(...question: Parameters<typeof chat.ask>) {
        // Not awaited, because the answer comes only when the test plays the stream.
        void chat.ask(...question)
        return settle()
      },
      /** The thread in short: each text, with its state unless that is `done`. */
      lines: () =>
        chat.messages.map(({ text, status, pending }) => {
          // A pending message shows as such whatever its status: `Hallo` becomes `Hallo<pending>`.
          const state = pending ? 'pending' : status
          return state === 'done' ? text : `${text}<${state}>`
        }),
    }
  }

  onTestFinished(() => {
    // The session ends while the windows are still open. The real clock and `fetch` return only
    // after they are closed.
    beginNextSession()
    windows.forEach((close) => close())
    vi.useRealTimers()
    vi.restoreAllMocks()
    vi.unstubAllGlobals()
  })

  const toasts = () => useToast().toasts.map(({ text }) => text)
  // The first window is opened here and its members lie on the scene itself; `openWindow` gives
  // further ones.
  return { server, captures, toasts, openWindow, ...(await openWindow()) }
}

export const started = (runId = 'r1', conversationId = 'c1') =>
  ({ type: 'start', runId, conversationId }) as const
export const token = (text: string) => ({ type: 'token', text }) as const
/**
 * Fields in `given` can add to the event or replace its defaults.
 */
export const done = (messageId = 'a1', given?: object) => ({ type: 'done', messageId, ...given }) as const
