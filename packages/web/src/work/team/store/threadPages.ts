import type { TeamAttachment, TeamMessage } from '@vandrel/shared/wire/team'
import { shallowReactive } from 'vue'
import { errorMessage, isAbortError, isApiError } from '@/api/errors'
import { teamApi } from '@/api/tables/teamApi'
import { ignoring, reportUnless } from '@/platform/failures'
import { EMPTY_THREAD, mergeMessages, type TeamThreadState } from './threads'

const PAGE_SIZE = 50
const CATCH_UP_SIZE = 100
const CATCH_UP_ROUNDS = 20

export type ThreadPages = ReturnType<typeof createThreadPages>

interface ThreadPagesHost {
  isConnected: () => boolean
  /** Takes a message that a catch-up has brought. */
  applyMessage: (channelId: string, message: TeamMessage) => void
  /** A message whose answer was lost may first be seen again in a page. */
  endDelivered: (items: readonly TeamMessage[]) => void
}

/** The messages of the channels, page by page, and what tells whether one is missing. */
export function createThreadPages({ isConnected, applyMessage, endDelivered }: ThreadPagesHost) {
  const threads = shallowReactive(new Map<string, TeamThreadState>())

  /**
   * Up to which `rev` each thread is complete. `lastRev` can't tell: the answer to one's own message lifts it above
   * those that colleagues wrote while the connection was cut.
   */
  const completeTo = new Map<string, number>()
  /** The threads whose every change this connection has told since their last catch-up. */
  const followed = new Set<string>()
  /** Raised whenever the connection opens or ends: what was asked before may lack what no event has told. */
  let connection = 0

  const thread = (id: string | null | undefined): Readonly<TeamThreadState> =>
    threads.get(id ?? '') ?? EMPTY_THREAD

  function findMessage(id: string): TeamMessage | null {
    for (const { items } of threads.values()) {
      const found = items.findLast((message) => message.id === id)
      if (found) return found
    }
    return null
  }

  /** Nothing for a thread that has left meanwhile. */
  function patchThread(id: string, patch: Partial<TeamThreadState>) {
    const current = threads.get(id)
    if (current) threads.set(id, { ...current, ...patch })
  }

  /** Notes up to where a thread is complete, and whether events alone keep it so. */
  function markComplete(id: string, rev: number, askedOn: number) {
    completeTo.set(id, Math.max(rev, completeTo.get(id) ?? 0))
    if (isConnected() && askedOn === connection) followed.add(id)
  }

  async function loadLatest(id: string) {
    if (thread(id).loading) return
    threads.set(id, { ...thread(id), loading: true, error: null })
    const askedOn = connection
    try {
      const { items, nextCursor = null, lastRev } = await teamApi.messages(id, { limit: PAGE_SIZE })
      const current = threads.get(id)
      if (!current) return
      endDelivered(items)
      // A page that is loaded anew leaves a gap behind the former ones, which only a catch-up closes.
      if (!current.loaded) markComplete(id, lastRev, askedOn)
      patchThread(id, {
        items: mergeMessages(current.items, items),
        nextCursor,
        hasOlder: !!nextCursor,
        lastRev: Math.max(current.lastRev, lastRev),
        loaded: true,
        loading: false,
      })
      // It was asked for before the events began: what came between is in neither.
      if (isConnected() && !followed.has(id)) void catchUpQuietly(id)
    } catch (failure) {
      reportUnless(failure, isApiError)
      if (!isAbortError(failure)) patchThread(id, { loading: false, error: errorMessage(failure) })
    }
  }

  async function loadOlder(id: string): Promise<boolean> {
    const { hasOlder, nextCursor: before, loadingOlder } = thread(id)
    if (!hasOlder || !before || loadingOlder) return false
    patchThread(id, { loadingOlder: true, error: null })
    try {
      const { items, nextCursor = null } = await teamApi.messages(id, { before, limit: PAGE_SIZE })
      endDelivered(items)
      patchThread(id, {
        items: mergeMessages(thread(id).items, items),
        nextCursor,
        hasOlder: !!nextCursor,
        loadingOlder: false,
      })
      return items.length > 0
    } catch (failure) {
      reportUnless(failure, isApiError)
      if (!isAbortError(failure)) patchThread(id, { loadingOlder: false, error: errorMessage(failure) })
      return false
    }
  }

  async function catchUp(id: string) {
    if (!thread(id).loaded) return
    const askedOn = connection
    let since = completeTo.get(id) ?? 0
    for (let round = 0; round < CATCH_UP_ROUNDS; round++) {
      const { items, hasMore, lastRev } = await teamApi.messages(id, { since, limit: CATCH_UP_SIZE })
      if (!threads.has(id)) return
      for (const message of items) applyMessage(id, message)
      since = Math.max(since, lastRev)
      completeTo.set(id, Math.max(since, completeTo.get(id) ?? 0))
      patchThread(id, { lastRev: Math.max(since, thread(id).lastRev) })
      if (!hasMore || items.length === 0) return markComplete(id, since, askedOn)
    }
  }

  const catchUpQuietly = (id: string) => catchUp(id).catch(ignoring(isApiError))

  /** For when no event tells of what is new. */
  async function catchUpUnheard(id: string) {
    if (!isConnected()) await catchUpQuietly(id)
  }

  /** Also those whose first page has failed: the network may be back. */
  const catchUpThreads = () =>
    Promise.all([...threads].map(([id, { loaded }]) => (loaded ? catchUpQuietly(id) : loadLatest(id))))

  function showMessage(channelId: string, message: TeamMessage) {
    const current = threads.get(channelId)
    if (!current) return
    const items = mergeMessages(current.items, [message])
    const lastRev = Math.max(current.lastRev, message.rev)
    if (items !== current.items || lastRev !== current.lastRev) patchThread(channelId, { items, lastRev })
  }

  /** An event has told of a change. */
  function noteTold(channelId: string, rev: number) {
    if (followed.has(channelId)) markComplete(channelId, rev, connection)
  }

  function noteConnection() {
    connection += 1
    followed.clear()
  }

  /** In the first message that has it. */
  function replaceAttachment(attachment: TeamAttachment) {
    const isIt = ({ id }: TeamAttachment) => id === attachment.id
    for (const [id, { items }] of threads) {
      const at = items.findIndex(({ attachments }) => attachments.some(isIt))
      const message = items[at]
      if (!message) continue
      const attachments = message.attachments.map((one) => (isIt(one) ? attachment : one))
      return patchThread(id, { items: items.with(at, { ...message, attachments }) })
    }
  }

  function forget(id: string) {
    threads.delete(id)
    completeTo.delete(id)
    followed.delete(id)
  }

  function reset() {
    threads.clear()
    completeTo.clear()
    followed.clear()
  }

  return {
    threads,
    thread,
    findMessage,
    loadLatest,
    loadOlder,
    catchUp,
    catchUpQuietly,
    catchUpUnheard,
    catchUpThreads,
    showMessage,
    noteTold,
    noteConnection,
    replaceAttachment,
    forget,
    reset,
  }
}
