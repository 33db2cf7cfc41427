import { watch } from 'vue'
import { onSessionEnd, watchSession } from '@/api/session'
import { withDeviceLock } from '@/offline/outbox'
import { useAuthStore } from '../auth'
import { useOfflineStore } from '../offline'
import { changeMessage, makeAnswerPlaceholder, makeQuestion, type ThreadMessage } from './messages'
import {
  attachmentOf,
  hasContent,
  isAwaited,
  isReady,
  requestFor,
  withDayAsked,
  withFiles,
  withUpload,
  type ChatOutboxEntry,
  type OutboxFile,
} from './outboxEntries'
import type { RunDriver } from './runDriver'
import type { RunTable } from './runTable'
import { createStoredOutbox } from './storedOutbox'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  table: RunTable
  driver: RunDriver
  isBusy: () => boolean
  /** Ends once the answers are known that the server is giving: a question would cut off the one before it. */
  knowRunning: () => unknown
  /** Asks a question that stands in the open thread. */
  askInThread: (
    message: ThreadMessage,
    entry: ChatOutboxEntry,
    options: { canWait: boolean },
  ) => Promise<boolean>
}

export type Outbox = ReturnType<typeof createOutbox>

/** After a question that the line did not carry, although the device believes it is online. */
const RETRY_MS = 15_000

/** A window in view goes first: its user waits there for the answer. */
const HIDDEN_WAIT_MS = 2000

/** The questions that wait for the network or for their files. They go out one by one, in their order. */
export function createOutbox({ thread, table, driver, isBusy, knowRunning, askInThread }: Parts) {
  const auth = useAuthStore()
  const offline = useOfflineStore()
  const { entries, change } = createStoredOutbox(mirrorInThread)

  /** The entry that this window is about to ask: its message stays when it leaves the outbox. */
  let leavingId: string | null = null
  let isFlushing = false
  let retryTimer: ReturnType<typeof setTimeout> | undefined

  function messageFor({ id, text, label, files }: ChatOutboxEntry): ThreadMessage {
    const attachments = files.map((file) => attachmentOf(file))
    return thread.find(id) ?? makeQuestion({ text, label, attachments, pending: true }, id)
  }

  const waitingQuestions = (conversationId: string | null) =>
    entries.value.filter((entry) => entry.conversationId === conversationId).map(messageFor)

  /** Other windows change the outbox, too. */
  function mirrorInThread(former: readonly ChatOutboxEntry[]) {
    const isGone = (id: string) => id !== leavingId && !entries.value.some((entry) => entry.id === id)
    thread.removeWhere(({ key }) => former.some(({ id }) => id === key) && isGone(key))

    for (const { id, files } of entries.value) {
      const message = thread.find(id)
      changeMessage(message, {
        attachments: files.map((file, at) => attachmentOf(file, message?.attachments[at])),
      })
    }
    if (thread.opening.value) return
    thread.append(...waitingQuestions(thread.activeId.value).filter((message) => !thread.has(message)))
  }

  const changeEach = (apply: (entry: ChatOutboxEntry) => ChatOutboxEntry) => change((all) => all.map(apply))

  const add = (entry: ChatOutboxEntry) => change((all) => [...all, entry])

  const changeFile = (clientId: string, state: { documentId: string } | { failed: true }) =>
    changeEach((entry) =>
      withFiles(entry, (file) => (file.clientId === clientId ? { ...file, ...state } : file)),
    )

  /** The questions that wait in a new conversation follow the first one there. */
  const moveInto = (conversationId: string) =>
    changeEach((entry) => (entry.conversationId ? entry : { ...entry, conversationId }))

  async function discard(key: string) {
    thread.removeWhere((message) => message.key === key)
    await change((all) => all.filter(({ id }) => id !== key))
    flushIfReady()
  }

  /** Unlike a question that is stopped, this one is not wanted any more, and its files are nobody else's business. */
  async function discardWithFiles(key: string) {
    const files = entries.value.find(({ id }) => id === key)?.files ?? []
    await discard(key)
    const unsent = files.filter(({ documentId }) => !documentId) // also those that the server refused
    await Promise.all(unsent.map(({ clientId }) => offline.discard(clientId)))
  }

  /** A file that the queue has given up on must not hold back the questions after its own. */
  const isOnItsWay = ({ clientId }: OutboxFile) =>
    !offline.ready ||
    offline.items.some((item) => item.clientId === clientId && item.status !== 'failed') ||
    offline.lastUploaded.some((upload) => upload.clientId === clientId)

  /** "Und was kostet das?" makes no sense before the question with the photo. */
  function waitsForEarlier({ id, conversationId }: ChatOutboxEntry) {
    const inLine = entries.value.filter((entry) => entry.conversationId === conversationId)
    const first = inLine.find((entry) => entry.id === id || entry.files.filter(isAwaited).some(isOnItsWay))
    return first !== undefined && first.id !== id
  }

  const canGo = (entry: ChatOutboxEntry) =>
    isReady(entry) &&
    !waitsForEarlier(entry) &&
    !table.of(entry.conversationId) &&
    !(thread.opening.value && thread.activeId.value === entry.conversationId)

  /** Takes an entry out, unless another window was quicker or it has to wait. */
  async function take(id: string): Promise<ChatOutboxEntry | undefined> {
    const isSameSession = watchSession()
    let taken: ChatOutboxEntry | undefined
    await change((all) => {
      taken = isSameSession() ? all.find((entry) => entry.id === id && canGo(entry)) : undefined
      leavingId = taken?.id ?? null
      return all.filter((entry) => entry !== taken)
    })
    return isSameSession() ? taken : undefined
  }

  /** What was to go out by itself goes on waiting when the line fails: it must not cost the question. */
  function ask(entry: ChatOutboxEntry, message: ThreadMessage | undefined): Promise<boolean> {
    if (message && thread.activeId.value === entry.conversationId) {
      return askInThread(message, entry, { canWait: true })
    }
    thread.removeWhere((other) => other === message)
    const run = table.register(makeAnswerPlaceholder(entry.text), entry.conversationId)
    return driver.send(run, requestFor(entry), { canWait: true })
  }

  /** Asks an entry and waits for its answer. False when it did not get through: it then waits again. */
  async function dispatch(entry: ChatOutboxEntry): Promise<boolean> {
    const message = thread.find(entry.id)
    const question = withDayAsked(entry)
    changeMessage(message, { text: question.text, pending: false })
    if (!hasContent(question) || (await ask(question, message))) return true

    changeMessage(message, { pending: true })
    await change((all) => [entry, ...all])
    clearTimeout(retryTimer)
    retryTimer = setTimeout(() => void flush(), RETRY_MS)
    return false
  }

  const canFlush = () => auth.isAuthenticated && offline.online && !isBusy()

  async function sendInTurn() {
    if (entries.value.length > 0) await knowRunning()
    for (;;) {
      await change((all) => all) // what the last answer or another window has changed
      const next = canFlush() && entries.value.find(canGo)
      if (!next) return
      const entry = await take(next.id)
      if (entry && !(await dispatch(entry))) return
    }
  }

  async function flush() {
    if (isFlushing || !canFlush()) return
    isFlushing = true
    try {
      if (document.hidden) await new Promise((resolve) => setTimeout(resolve, HIDDEN_WAIT_MS))
      await withDeviceLock('chat-flush', sendInTurn) // a question from another window would end this one's answer
    } finally {
      isFlushing = false
    }
  }

  function flushIfReady() {
    if (entries.value.some(isReady)) void flush()
  }

  const applyUploads = () =>
    changeEach((entry) => withFiles(entry, (file) => withUpload(file, offline.lastUploaded)))

  /** A file that has left the capture queue without a document will never come. */
  async function giveUpLostFiles() {
    const isSameSession = watchSession()
    const awaited = entries.value.flatMap(({ files }) => files.filter(isAwaited))
    if (!offline.ready || awaited.length === 0) return
    const queued = await offline.list()
    await applyUploads()
    const lost = awaited.filter(({ clientId }) => !queued.some((item) => item.clientId === clientId))
    const isLost = (clientId: string) => isSameSession() && lost.some((file) => file.clientId === clientId)
    await changeEach((entry) =>
      withFiles(entry, (file) =>
        isAwaited(file) && isLost(file.clientId) ? { ...file, failed: true } : file,
      ),
    )
  }

  /** Reads the outbox of whoever is signed in, and sends what can go. */
  async function load() {
    await applyUploads()
    await giveUpLostFiles()
    flushIfReady()
  }

  function followQueue() {
    watch(
      () => offline.lastUploaded,
      (uploads) => uploads.length > 0 && void applyUploads().then(flushIfReady),
    )
    watch([() => offline.online, () => offline.pendingCount], flushIfReady)
    watch(() => offline.ready, load)
  }

  onSessionEnd(() => clearTimeout(retryTimer))

  return {
    entries,
    waitingQuestions,
    add,
    changeFile,
    moveInto,
    discard,
    discardWithFiles,
    take,
    dispatch,
    flush,
    flushIfReady,
    load,
    followQueue,
  }
}
