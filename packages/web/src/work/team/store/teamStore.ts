import { lastMessageOf, sortChannels } from '@vandrel/shared'
import type {
  NewTeamChannel,
  PresenceStatus,
  RealtimeEvent,
  TeamAttachment,
  TeamChannel,
  TeamChannelPatch,
  TeamMessage,
  TeamPerson,
} from '@vandrel/shared/wire/team'
import { defineStore } from 'pinia'
import { computed, ref, shallowReactive, shallowRef, watchSyncEffect } from 'vue'
import { errorMessage, isAbortError, isApiError } from '@/api/errors'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { handInForMentions } from '@/mentions/handedIn'
import { ignoring, reportUnless } from '@/platform/failures'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { useAuthStore } from '@/stores/auth'
import { broadcastEditPresence } from '@/work/presence/useCollab'
import { createMessageOperations } from './messageOperations'
import type { TeamOutboxStore } from './outboxRecords'
import { RealtimeClient, type RealtimeDependencies, type RealtimeStatus } from './realtimeClient'
import { createTeamOutbox, type NewTeamText } from './teamOutbox'
import { EMPTY_THREAD, mergeMessages, type TeamThreadState } from './threads'
import { createTyping, createTypingSignal } from './typing'
import { countedUnread, forgetUnread, isTeamStarted, refreshUnread, teamUnread } from './unreadSummary'

const PAGE_SIZE = 50
const CATCH_UP_SIZE = 100
const CATCH_UP_ROUNDS = 20
const POLL_MS = 25_000
const RELOAD_WAIT_MS = 300
const READ_WAIT_MS = 400

export interface TeamStartOptions {
  /** Instead of the device's own. */
  outbox?: TeamOutboxStore
  realtime?: false | Partial<RealtimeDependencies>
  /** False leaves out network, resume and visibility. */
  watch?: boolean
}

/** The firm's messenger. Its lists and records are replaced, never changed in place. */
export const useTeamStore = defineStore('team', () => {
  const auth = useAuthStore()

  const channels = shallowRef<TeamChannel[]>([])
  const channelsLoaded = ref(false)
  const channelsLoading = ref(false)
  const channelsError = ref<string | null>(null)
  const people = shallowRef<TeamPerson[]>([])
  const peopleLoaded = ref(false)
  const threads = shallowReactive(new Map<string, TeamThreadState>())
  const activeId = ref<string | null>(null)
  /** The channel that was open when it left the list. */
  const removedChannel = ref<string | null>(null)
  const presence = shallowReactive(new Map<string, PresenceStatus>())
  const rtStatus = ref<RealtimeStatus>('idle')
  const online = ref(networkOnline())
  const started = isTeamStarted

  const me = computed(() => sessionOwner()?.userId ?? null)
  const sortedChannels = computed(() => sortChannels(channels.value))
  const activeChannel = computed(() => channelById(activeId.value))
  const realtimeConnected = computed(() => rtStatus.value === 'open')
  const unreadTotal = computed(() => Math.max(0, teamUnread.value.unreadTotal))
  const mentioned = computed(() => teamUnread.value.mentioned)

  watchSyncEffect(() => {
    countedUnread.value = channelsLoaded.value
      ? {
          unreadTotal: channels.value.reduce((sum, { unread }) => sum + Math.max(0, unread), 0),
          mentioned: channels.value.some((channel) => channel.mentioned && channel.unread > 0),
        }
      : null
  })

  const { typing, ...typists } = createTyping()
  const typingSignal = createTypingSignal((channelId, on) => client?.typing(channelId, on))
  const outbox = createTeamOutbox({
    isOnline: () => online.value,
    onPosted(message) {
      applyMessage(message.channelId, message)
      // Without events, what colleagues wrote before it would show up only with the next poll.
      void catchUpUnheard(message.channelId)
    },
  })
  const operations = createMessageOperations({
    findMessage,
    applyMessage,
    replaceAttachment,
    catchUpUnheard,
  })

  let client: RealtimeClient | null = null
  let isVisible = document.visibilityState !== 'hidden'
  let listeners: (() => void)[] = []
  let pollTimer: ReturnType<typeof setInterval> | undefined
  let reloadTimer: ReturnType<typeof setTimeout> | undefined
  const readTimers = new Map<string, ReturnType<typeof setTimeout>>()
  let runningLoad: Promise<void> | null = null
  /** Raised by every start and stop: what a former start still waits for no longer counts. */
  let run = 0

  /**
   * Up to which `rev` each thread is complete. `lastRev` can't tell: the answer to one's own message lifts it above
   * those that colleagues wrote while the connection was cut.
   */
  const completeTo = new Map<string, number>()
  /** The threads whose every change this connection has told since their last catch-up. */
  const followed = new Set<string>()
  /** Raised whenever the connection opens or ends: what was asked before may lack what no event has told. */
  let connection = 0
  /** Raised whenever the list changes by other ways than a load: an answer asked for before knows nothing of it. */
  let listChanges = 0

  /* ---------- Looking up ---------- */

  function channelById(id: string | null | undefined): TeamChannel | null {
    return channels.value.find((channel) => channel.id === id) ?? null
  }

  const thread = (id: string | null | undefined): Readonly<TeamThreadState> =>
    threads.get(id ?? '') ?? EMPTY_THREAD

  function findMessage(id: string): TeamMessage | null {
    for (const { items } of threads.values()) {
      const found = items.findLast((message) => message.id === id)
      if (found) return found
    }
    return null
  }

  const presenceOf = (userId: string | null | undefined): PresenceStatus =>
    presence.get(userId ?? '') ?? 'offline'
  handInForMentions({ presenceOf })

  const typingIn = (channelId: string) =>
    [...(typing.get(channelId) ?? [])]
      .filter(([userId, { until }]) => userId !== me.value && until > Date.now())
      .map(([userId, { name }]) => ({ userId, name }))

  const pendingFor = (channelId: string) =>
    outbox.pending.value.filter((message) => message.channelId === channelId)

  /* ---------- Channels ---------- */

  /** Nothing for a channel or thread that has left meanwhile. */
  function patchChannel(id: string, patch: Partial<TeamChannel>) {
    channels.value = channels.value.map((channel) => (channel.id === id ? { ...channel, ...patch } : channel))
  }

  function patchThread(id: string, patch: Partial<TeamThreadState>) {
    const current = threads.get(id)
    if (current) threads.set(id, { ...current, ...patch })
  }

  /** An answer that was on its way while a message came knows nothing of it. */
  function withNewerMessage(answered: TeamChannel): TeamChannel {
    const known = channelById(answered.id)
    if (!known || known.lastSeq <= answered.lastSeq) return answered
    const { lastSeq, lastMessage, updatedAt, unread, mentioned } = known
    return { ...answered, lastSeq, lastMessage, updatedAt, unread, mentioned }
  }

  async function askForChannels(): Promise<TeamChannel[]> {
    const before = listChanges
    const answer = await teamApi.channels()
    return before === listChanges ? answer.channels : askForChannels()
  }

  function loadChannels({ force = false }: { force?: boolean } = {}): Promise<void> {
    if (channelsLoaded.value && !force) return Promise.resolve()
    if (runningLoad) return runningLoad
    channelsLoading.value = true
    const load: Promise<void> = askForChannels()
      .then((answered) => {
        if (runningLoad !== load) return
        channels.value = answered.map(withNewerMessage)
        channelsLoaded.value = true
        channelsError.value = null
        client?.setSubscriptions(channels.value.map(({ id }) => id))
      })
      .catch((failure) => {
        reportUnless(failure, isApiError)
        if (runningLoad === load) channelsError.value = errorMessage(failure)
      })
      .finally(() => {
        if (runningLoad !== load) return // of a former session
        runningLoad = null
        channelsLoading.value = false
      })
    return (runningLoad = load)
  }

  function reloadSoon() {
    listChanges += 1
    reloadTimer ??= setTimeout(() => {
      reloadTimer = undefined
      void loadChannels({ force: true })
    }, RELOAD_WAIT_MS)
  }

  async function loadPeople({ force = false }: { force?: boolean } = {}) {
    if (peopleLoaded.value && !force) return
    const answer = await teamApi.people().catch(ignoring(isApiError))
    if (!answer) return
    people.value = answer
    peopleLoaded.value = true
  }

  function upsert({ channel }: { channel: TeamChannel }) {
    listChanges += 1
    if (channelById(channel.id)) patchChannel(channel.id, withNewerMessage(channel))
    else channels.value = [channel, ...channels.value]
    client?.subscribe([channel.id])
    return channel
  }

  function removeLocally(id: string) {
    listChanges += 1
    channels.value = channels.value.filter((channel) => channel.id !== id)
    threads.delete(id)
    completeTo.delete(id)
    followed.delete(id)
    client?.unsubscribe([id])
    if (activeId.value !== id) return
    removedChannel.value = id
    activeId.value = null
  }

  const createChannel = async (body: NewTeamChannel) => upsert(await teamApi.createChannel(body))
  const openDirect = async (userId: string) => upsert(await teamApi.direct(userId))
  const updateChannel = async (id: string, patch: TeamChannelPatch) =>
    upsert(await teamApi.patchChannel(id, patch))

  async function leaveChannel(id: string) {
    await teamApi.leave(id)
    removeLocally(id)
  }

  /* ---------- Threads ---------- */

  async function openChannel(id: string) {
    activeId.value = id
    removedChannel.value = null
    if (!channelsLoaded.value) await loadChannels()
    if (activeId.value !== id) return // left again, or signed out
    client?.subscribe([id])
    if (thread(id).loaded) await catchUp(id).catch(ignoring(isApiError))
    else await loadLatest(id)
    // Whoever has left meanwhile, or got a failure instead, has read nothing.
    if (isVisible && activeId.value === id && thread(id).loaded) scheduleRead(id, 0)
  }

  function closeChannel(id?: string) {
    if (!id || activeId.value === id) activeId.value = null
  }

  /** Notes up to where a thread is complete, and whether events alone keep it so. */
  function markComplete(id: string, rev: number, askedOn: number) {
    completeTo.set(id, Math.max(rev, completeTo.get(id) ?? 0))
    if (realtimeConnected.value && askedOn === connection) followed.add(id)
  }

  /** A message whose answer was lost may first be seen again in a page. */
  function endDelivered(items: readonly TeamMessage[]) {
    for (const { clientId } of items) if (clientId) outbox.end(clientId)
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
      if (realtimeConnected.value && !followed.has(id)) void catchUp(id).catch(ignoring(isApiError))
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

  /** For when no event tells of what is new. */
  async function catchUpUnheard(id: string) {
    if (!realtimeConnected.value) await catchUp(id).catch(ignoring(isApiError))
  }

  async function catchUpAll() {
    const loaded = [...threads].filter(([, { loaded }]) => loaded)
    await Promise.all(loaded.map(([id]) => catchUp(id).catch(ignoring(isApiError))))
    await loadChannels({ force: true })
    if (activeId.value && isVisible) scheduleRead(activeId.value)
  }

  function applyMessage(channelId: string, message: TeamMessage) {
    const current = threads.get(channelId)
    if (current) {
      const items = mergeMessages(current.items, [message])
      const lastRev = Math.max(current.lastRev, message.rev)
      if (items !== current.items || lastRev !== current.lastRev) patchThread(channelId, { items, lastRev })
    }
    if (message.clientId) outbox.end(message.clientId)

    const channel = channelById(channelId)
    if (!channel) return reloadSoon()
    if (message.seq > channel.lastSeq) tellChannel(channel, message)
    else if (message.id === channel.lastMessage?.id) {
      patchChannel(channelId, { lastMessage: lastMessageOf(message) })
    }
  }

  function tellChannel({ id, unread, mentioned }: TeamChannel, message: TeamMessage) {
    const isOwn = message.kind === 'user' && message.author.id === me.value
    const isBeingRead = activeId.value === id && isVisible
    const isMention = !isBeingRead && !!me.value && message.mentions.includes(me.value)
    patchChannel(id, {
      lastSeq: message.seq,
      lastMessage: lastMessageOf(message),
      updatedAt: message.createdAt,
      unread: isOwn ? 0 : unread + Number(!isBeingRead),
      mentioned: !isOwn && (mentioned || isMention),
    })
    if (message.author.id) typists.end(id, message.author.id)
    if (message.kind === 'pendro') typists.end(id, 'pendro')
    if (isBeingRead && !isOwn) scheduleRead(id)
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

  /* ---------- Read marks ---------- */

  function scheduleRead(id: string, waitMs = READ_WAIT_MS) {
    clearTimeout(readTimers.get(id))
    readTimers.set(
      id,
      setTimeout(() => {
        readTimers.delete(id)
        void markRead(id)
      }, waitMs),
    )
  }

  function setReadMark(channel: TeamChannel, userId: string, seq: number, readAt?: string) {
    return channel.members.map((member) =>
      member.id === userId
        ? { ...member, lastReadSeq: Math.max(member.lastReadSeq, seq), readAt: readAt ?? member.readAt }
        : member,
    )
  }

  async function markRead(id: string) {
    const channel = channelById(id)
    if (!channel) return
    const seq = Math.max(channel.lastSeq, thread(id).items.at(-1)?.seq ?? 0)
    const own = channel.members.find((member) => member.id === me.value)
    if (channel.unread === 0 && !channel.mentioned && (own?.lastReadSeq ?? 0) >= seq) return

    patchChannel(id, { unread: 0, mentioned: false, members: setReadMark(channel, me.value ?? '', seq) })
    if (seq <= 0) return
    const answer = await teamApi.read(id, seq).catch(ignoring(isApiError))
    // A message that came meanwhile is not in the answer's count.
    if (answer && channelById(id)?.lastSeq === channel.lastSeq) patchChannel(id, { unread: answer.unread })
  }

  /* ---------- Realtime ---------- */

  function handleEvent(event: RealtimeEvent) {
    switch (event.type) {
      case 'message':
      case 'message_updated':
        applyMessage(event.channelId, event.message)
        if (followed.has(event.channelId)) markComplete(event.channelId, event.message.rev, connection)
        break
      case 'read': {
        const channel = channelById(event.channelId)
        if (!channel) break
        const { userId, seq, readAt } = event
        const isAllRead = userId === me.value && seq >= channel.lastSeq
        patchChannel(channel.id, {
          members: setReadMark(channel, userId, seq, readAt),
          ...(isAllRead && { unread: 0, mentioned: false }),
        })
        break
      }
      case 'channel_changed':
        reloadSoon()
        break
      case 'channel_removed':
        removeLocally(event.channelId)
        break
      case 'typing':
        if (event.on) typists.begin(event.channelId, event.userId, event.name)
        else typists.end(event.channelId, event.userId)
        break
      case 'presence':
        presence.set(event.userId, event.status)
        break
      case 'edit_presence': {
        const { type: _type, ...editPresence } = event
        broadcastEditPresence(editPresence)
      }
    }
  }

  function setStatus(status: RealtimeStatus) {
    rtStatus.value = status
    connection += 1
    followed.clear()
  }

  function connect(dependencies: Partial<RealtimeDependencies>) {
    const made: RealtimeClient = new RealtimeClient(
      { getTicket: () => teamApi.ticket(), isOnline: () => online.value, ...dependencies },
      {
        onEvent: handleEvent,
        onStatus: (status) => made === client && setStatus(status),
        onReady({ presence: known, isReconnect }) {
          presence.clear()
          for (const { userId, status } of known) presence.set(userId, status)
          if (channels.value.length > 0) {
            const ids = channels.value.map(({ id }) => id)
            made.setSubscriptions([...new Set(activeId.value ? [...ids, activeId.value] : ids)])
          }
          void catchUpAll()
          void outbox.flush({ force: isReconnect })
        },
        onDisabled: startPolling,
      },
    )
    return made
  }

  function startPolling() {
    pollTimer ??= setInterval(() => {
      if (online.value && !realtimeConnected.value) void catchUpAll()
    }, POLL_MS)
  }

  /* ---------- Running ---------- */

  function setOnline(on: boolean) {
    online.value = on
    outbox.refresh()
    if (on) {
      client?.online()
      void outbox.flush({ force: true })
    } else client?.offline()
  }

  function setVisible(visible: boolean) {
    isVisible = visible
    client?.setPresence(visible ? 'online' : 'away')
    if (!visible) return
    if (activeId.value) scheduleRead(activeId.value)
    if (!realtimeConnected.value) void catchUpAll()
    void outbox.flush()
  }

  function watchDevice() {
    const look = () => setVisible(document.visibilityState !== 'hidden')
    document.addEventListener('visibilitychange', look)
    listeners = [
      onNetworkChange(setOnline),
      onAppResume(() => setVisible(true)),
      () => document.removeEventListener('visibilitychange', look),
    ]
    if (online.value !== networkOnline()) setOnline(networkOnline())
  }

  async function start({ outbox: storage, realtime = {}, watch = true }: TeamStartOptions = {}) {
    if (started.value || !auth.isAuthenticated) return
    started.value = true
    const ownRun = ++run
    await outbox.open(storage)
    if (ownRun !== run) return
    if (realtime) client = connect(realtime)
    if (watch) watchDevice()
    startPolling()
    await loadChannels()
    if (ownRun !== run) return
    client?.start()
    void outbox.flush({ force: true })
  }

  function stop() {
    run += 1
    client?.stop()
    client = null
    clearInterval(pollTimer)
    clearTimeout(reloadTimer)
    pollTimer = reloadTimer = undefined
    for (const timer of readTimers.values()) clearTimeout(timer)
    readTimers.clear()
    typists.stop()
    outbox.stop()
    for (const release of listeners) release()
    listeners = []
    started.value = false
  }

  function reset() {
    stop()
    runningLoad = null
    channels.value = []
    channelsLoaded.value = channelsLoading.value = false
    channelsError.value = null
    people.value = []
    peopleLoaded.value = false
    threads.clear()
    completeTo.clear()
    followed.clear()
    activeId.value = null
    removedChannel.value = null
    presence.clear()
    typists.clear()
    outbox.forget()
    operations.localTranscripts.clear()
    rtStatus.value = 'idle'
    forgetUnread()
  }
  onSessionEnd(reset)

  return {
    channels,
    channelsLoaded,
    channelsLoading,
    channelsError,
    people,
    peopleLoaded,
    threads,
    activeId,
    removedChannel,
    presence,
    typing,
    rtStatus,
    online,
    started,
    me,
    pending: outbox.pending,

    sortedChannels,
    activeChannel,
    unreadTotal,
    mentioned,
    realtimeConnected,

    channelById,
    thread,
    findMessage,
    presenceOf,
    typingIn,
    pendingFor,

    loadChannels,
    refreshUnread,
    loadPeople,
    createChannel,
    openDirect,
    updateChannel,
    leaveChannel,

    openChannel,
    closeChannel,
    loadLatest,
    loadOlder,
    catchUp,
    catchUpAll,
    markRead,
    handleEvent,
    applyMessage,
    typingSignal,

    send: (channelId: string, message: NewTeamText) => {
      typingSignal(channelId, false)
      return outbox.send(channelId, message)
    },
    flushOutbox: outbox.flush,
    retryPending: outbox.retry,
    discardPending: outbox.discard,

    ...operations,

    start,
    stop,
    reset,
    setOnline,
    setVisible,
  }
})
