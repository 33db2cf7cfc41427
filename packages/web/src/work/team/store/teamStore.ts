/*
 * Ties the messenger's parts together in one Pinia store: channel list, thread pages, read marks,
 * typing, outbox and realtime client. Events and the answers to own posts both go through
 * `applyMessage`, which updates the thread, ends the matching outbox record and then brings the
 * channel's entry up to date. While no socket is open, a timer catches up instead. `start` needs a
 * signed-in user and opens the outbox, then loads the channels, then starts the client; `stop`
 * ends all that runs, and `reset` also empties the state, as happens at the end of a session.
 */
import { clipText, lastMessageOf, mentionsToPlainText } from '@vandrel/shared'
import type { PresenceStatus, RealtimeEvent, TeamChannel, TeamMessage } from '@vandrel/shared/wire/team'
import { defineStore } from 'pinia'
import { computed, ref, shallowReactive, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { handInForMentions } from '@/mentions/handedIn'
import { isInUse, networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { router } from '@/router/router'
import { ROUTE_TEAM_CHANNEL } from '@/router/routes'
import { useAuthStore } from '@/stores/auth'
import { useToast } from '@/stores/toasts'
import { broadcastEditPresence } from '@/work/presence/useCollab'
import { createChannelList } from './channelList'
import { createMessageOperations } from './messageOperations'
import type { TeamOutboxRecord, TeamOutboxStore } from './outboxRecords'
import { createReadMarks } from './readMarks'
import { RealtimeClient, type RealtimeDependencies, type RealtimeStatus } from './realtimeClient'
import { createTeamOutbox, type NewTeamText } from './teamOutbox'
import { createThreadPages } from './threadPages'
import { createTyping, createTypingSignal } from './typing'
import { forgetUnread, isTeamStarted, refreshUnread, teamUnread } from './unreadSummary'

const POLL_MS = 25_000

/**
 * Mentions become plain text before the cut, so that it cannot split one and the length is that of
 * the text being read.
 */
const quoted = (text: string) => `„${clipText(mentionsToPlainText(text), 48)}“`

export interface TeamStartOptions {
  /** Instead of the device's own. */
  outbox?: TeamOutboxStore
  /**
   * False makes no client and leaves only the polling; an object replaces single dependencies of
   * the client.
   */
  realtime?: false | Partial<RealtimeDependencies>
  /** False leaves out network, resume and visibility. */
  watch?: boolean
}

/** The firm's messenger. Its lists and records are replaced, never changed in place. */
export const useTeamStore = defineStore('team', () => {
  const auth = useAuthStore()

  const activeId = ref<string | null>(null)
  /** The channel that was open when it left the list. */
  const removedChannel = ref<string | null>(null)
  // Holds only users who have been reported; whoever is missing counts as offline.
  const presence = shallowReactive(new Map<string, PresenceStatus>())
  const rtStatus = ref<RealtimeStatus>('idle')
  const online = ref(networkOnline())
  const started = isTeamStarted

  const me = computed(() => sessionOwner()?.userId ?? null)
  // `channelById` is bound further down. That works because a computed runs its getter only when
  // it is first read.
  const activeChannel = computed(() => channelById(activeId.value))
  const realtimeConnected = computed(() => rtStatus.value === 'open')
  const unreadTotal = computed(() => Math.max(0, teamUnread.value.unreadTotal))
  const mentioned = computed(() => teamUnread.value.mentioned)

  // Passed as a function because `client` is declared below, and is replaced by each start and
  // stop.
  const list = createChannelList(() => client)
  const { channels, channelsLoaded } = list.state
  const { channelById, loadChannels } = list.actions
  const pages = createThreadPages({
    isConnected: () => realtimeConnected.value,
    applyMessage,
    // Messages that a loaded page contains need no further sending, even if their post seemed to
    // fail.
    endDelivered(items) {
      for (const { clientId } of items) if (clientId) outbox.end(clientId)
    },
  })
  const { thread, catchUpUnheard } = pages
  const { scheduleRead, ...reads } = createReadMarks(list, pages)
  const { typing, ...typists } = createTyping()
  const typingSignal = createTypingSignal((channelId, on) => client?.typing(channelId, on))
  const outbox = createTeamOutbox({
    isOnline: () => online.value,
    onPosted(message) {
      applyMessage(message.channelId, message)
      // Without events, what colleagues wrote before it would show up only with the next poll.
      void catchUpUnheard(message.channelId)
    },
    onGivenUp: tellUnsent,
  })
  const operations = createMessageOperations({ ...pages, applyMessage })

  let client: RealtimeClient | null = null
  // Not reactive: it is only read at the moment a message or a catch-up arrives.
  let isVisible = document.visibilityState !== 'hidden'
  let listeners: (() => void)[] = []
  let pollTimer: ReturnType<typeof setInterval> | undefined
  /** Raised by every start and stop: what a former start still waits for no longer counts. */
  let run = 0

  /* ---------- Looking up ---------- */

  const presenceOf = (userId: string | null | undefined): PresenceStatus =>
    presence.get(userId ?? '') ?? 'offline'
  handInForMentions({ presenceOf })

  // Leaves out the user's own typing and entries whose time has run out.
  const typingIn = (channelId: string) =>
    [...(typing.get(channelId) ?? [])]
      .filter(([userId, { until }]) => userId !== me.value && until > Date.now())
      .map(([userId, { name }]) => ({ userId, name }))

  const pendingFor = (channelId: string) =>
    outbox.pending.value.filter((message) => message.channelId === channelId)

  // The last such toast. A new one replaces it, so they do not pile up.
  let unsentToast = 0
  /** Its writer has gone on, and would rely on what nobody has read. Where it stands, it says so itself. */
  function tellUnsent({
    channelId,
    text,
    lastError,
  }: Pick<TeamOutboxRecord, 'channelId' | 'text' | 'lastError'>) {
    // Who was taken out of the channel sees it there, too, and may just have sent it again.
    const isInSight = () => [activeId.value, router.currentRoute.value.params.channelId].includes(channelId)
    if (isInSight()) return
    const toast = useToast()
    // Includes the message being told of. With two failed it says „2 Nachrichten wurden nicht
    // gesendet.“, with one it quotes the text, and without text it says „Deine Nachricht“.
    const count = outbox.pending.value.filter(({ status }) => status === 'failed').length
    const what =
      count > 1 ? `${count} Nachrichten wurden` : `${text ? quoted(text) : 'Deine Nachricht'} wurde`
    toast.dismiss(unsentToast)
    const told = toast.error(`${what} nicht gesendet. ${lastError}`, {
      duration: 0,
      action: {
        label: 'Ansehen',
        onClick: () => router.push({ name: ROUTE_TEAM_CHANNEL, params: { channelId } }),
      },
    })
    // On a phone, it would lie over the message, and say the same after that was sent again.
    watch(isInSight, () => toast.dismiss(told), { once: true })
    unsentToast = told
  }

  /* ---------- Channels ---------- */

  function removeLocally(id: string) {
    list.removeChannel(id)
    pages.forget(id)
    // After `leaveChannel` the server may send `channel_removed` as well. By then no channel with
    // this id is active, so the second run leaves `removedChannel` as it is.
    if (activeId.value !== id) return
    removedChannel.value = id
    activeId.value = null
  }

  async function leaveChannel(id: string) {
    // If the server refuses, this throws and the channel stays in the list.
    await teamApi.leave(id)
    removeLocally(id)
  }

  /* ---------- Threads ---------- */

  async function openChannel(id: string) {
    // Set before anything is loaded, so that messages arriving meanwhile already count for the
    // open channel.
    activeId.value = id
    removedChannel.value = null
    if (!channelsLoaded.value) await loadChannels()
    if (activeId.value !== id) return // left again, or signed out
    client?.subscribe([id])
    // A thread that is already there only needs what is new.
    if (thread(id).loaded) await pages.catchUpQuietly(id)
    else await pages.loadLatest(id)
    // Whoever has left meanwhile, or got a failure instead, has read nothing.
    if (isVisible && activeId.value === id && thread(id).loaded) scheduleRead(id, 0)
  }

  function closeChannel(id?: string) {
    // With an id, only that channel is closed: closing `a` after `b` has been opened leaves `b`
    // open.
    if (!id || activeId.value === id) activeId.value = null
  }

  async function catchUpAll() {
    await pages.catchUpThreads()
    await loadChannels({ force: true })
    // Looked up after both waits, since the user may have changed channel or left the app by then.
    if (activeId.value && isVisible && isInUse()) scheduleRead(activeId.value)
  }

  function applyMessage(channelId: string, message: TeamMessage) {
    pages.showMessage(channelId, message)
    // Comes before the channel is looked up, so that an own message ends its record even in a
    // channel the list lacks.
    if (message.clientId) outbox.end(message.clientId)

    const channel = channelById(channelId)
    if (!channel) return list.reloadSoon()
    if (message.deletedAt && channel.unread > 0) list.reloadSoon() // it may have been one of the unread
    // With `lastSeq` 5, message 6 is new and counts, an edited 5 only renews the preview, and an
    // edited 3 leaves the entry alone.
    if (message.seq > channel.lastSeq) tellChannel(channel, message)
    else if (message.id === channel.lastMessage?.id) {
      list.patchChannel(channelId, { lastMessage: lastMessageOf(message) })
    }
  }

  function tellChannel({ id, unread, mentioned }: TeamChannel, message: TeamMessage) {
    const isOwn = message.kind === 'user' && message.author.id === me.value
    const isBeingRead = activeId.value === id && isVisible && isInUse()
    const isMention = !isBeingRead && !!me.value && message.mentions.includes(me.value)
    // With 2 unread, a colleague's message makes 3. If the channel is being read it stays at 2
    // until the read mark goes out, and an own message makes it 0. A mention likewise lasts until
    // something is read or written.
    list.patchChannel(id, {
      lastSeq: message.seq,
      lastMessage: lastMessageOf(message),
      updatedAt: message.createdAt,
      unread: isOwn ? 0 : unread + Number(!isBeingRead),
      mentioned: !isOwn && (mentioned || isMention),
    })
    // Who has sent a message is no longer typing it.
    if (message.author.id) typists.end(id, message.author.id)
    if (message.kind === 'pendro') typists.end(id, 'pendro')
    if (isBeingRead && !isOwn) scheduleRead(id)
  }

  /* ---------- Realtime ---------- */

  function handleEvent(event: RealtimeEvent) {
    switch (event.type) {
      case 'message':
      case 'message_updated':
        applyMessage(event.channelId, event.message)
        // Only events report their rev here. The answer to an own post does not, since it says
        // nothing about messages that came before it and were not heard.
        pages.noteTold(event.channelId, event.message.rev)
        break
      case 'read':
        reads.takeRead(event)
        break
      case 'channel_changed':
        list.reloadSoon()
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
        // The receiver gets the event without its `type`.
        const { type: _type, ...editPresence } = event
        broadcastEditPresence(editPresence)
      }
    }
  }

  function setStatus(status: RealtimeStatus) {
    rtStatus.value = status
    // Has to follow the new status, because the pages read the connection through
    // `realtimeConnected`.
    pages.noteConnection()
  }

  function connect(dependencies: Partial<RealtimeDependencies>) {
    const made: RealtimeClient = new RealtimeClient(
      { getTicket: () => teamApi.ticket(), isOnline: () => online.value, ...dependencies },
      {
        onEvent: handleEvent,
        // A client that has been replaced or stopped can still report, and must not change the
        // status of the present one.
        onStatus: (status) => made === client && setStatus(status),
        onReady({ presence: known, isReconnect }) {
          // The welcome brings the full state. Whoever went offline during a gap is missing from
          // it and would otherwise stay online.
          presence.clear()
          for (const { userId, status } of known) presence.set(userId, status)
          if (channels.value.length > 0) {
            const ids = channels.value.map(({ id }) => id)
            // The open channel may not be in the list. With `a` and `b` listed and `d` open, all
            // three are subscribed; with `b` open, the set drops the duplicate.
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
    // `??=` keeps a running timer, as `start` and `onDisabled` both call this. Each tick does
    // nothing while offline or while the socket is open.
    pollTimer ??= setInterval(() => {
      if (online.value && !realtimeConnected.value) void catchUpAll()
    }, POLL_MS)
  }

  /* ---------- Running ---------- */

  function setOnline(on: boolean) {
    // Comes first, since the outbox asks `isOnline` while it refreshes and sends.
    online.value = on
    outbox.refresh()
    if (on) {
      client?.online()
      // Does not wait for retries to come due, as they failed for want of a network.
      void outbox.flush({ force: true })
    } else client?.offline()
  }

  function setVisible(visible: boolean) {
    isVisible = visible
    client?.setPresence(visible ? 'online' : 'away')
    if (!visible) return
    // Coming back counts as reading, so unlike `catchUpAll` this does not ask `isInUse`.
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
    // The listeners only tell of changes, and the network may have changed since the store was
    // made.
    if (online.value !== networkOnline()) setOnline(networkOnline())
  }

  async function start({ outbox: storage, realtime = {}, watch = true }: TeamStartOptions = {}) {
    if (started.value || !auth.isAuthenticated) return
    // Raised before the first wait, so that a second call returns instead of starting everything
    // twice.
    started.value = true
    const ownRun = ++run
    await outbox.open(storage)
    // Stopped or signed out during the wait: going on would connect and poll for nobody.
    if (ownRun !== run) return
    const unsent = outbox.pending.value.find(({ status }) => status === 'failed')
    if (unsent) tellUnsent(unsent) // the app may have been closed before its writer saw that
    if (realtime) client = connect(realtime)
    if (watch) watchDevice()
    startPolling()
    // Comes before `client.start`, so that `onReady` finds the channels it has to subscribe to.
    await loadChannels()
    if (ownRun !== run) return
    client?.start()
    void outbox.flush({ force: true })
  }

  function stop() {
    // Comes first, so that a `start` still waiting gives up at its next check. The lists stay, and
    // only `reset` empties them.
    run += 1
    client?.stop()
    client = null
    clearInterval(pollTimer)
    pollTimer = undefined
    list.stop()
    reads.stop()
    typists.stop()
    outbox.stop()
    for (const release of listeners) release()
    listeners = []
    started.value = false
  }

  function reset() {
    // Timers and listeners have to end first, or they could fill again what is emptied below.
    stop()
    list.reset()
    pages.reset()
    activeId.value = null
    removedChannel.value = null
    presence.clear()
    typists.clear()
    // Forgets only what is in memory. The stored records stay for their writer's next start.
    outbox.forget()
    operations.localTranscripts.clear()
    rtStatus.value = 'idle'
    forgetUnread()
  }
  onSessionEnd(reset)
  // No event tells who may no longer see a channel's project.
  onOvertaken(() => started.value && list.reloadSoon())

  return {
    ...list.state,
    threads: pages.threads,
    activeId,
    removedChannel,
    presence,
    typing,
    rtStatus,
    online,
    started,
    me,
    pending: outbox.pending,

    activeChannel,
    unreadTotal,
    mentioned,
    realtimeConnected,

    ...list.actions,
    thread,
    findMessage: pages.findMessage,
    presenceOf,
    typingIn,
    pendingFor,

    refreshUnread,
    leaveChannel,

    openChannel,
    closeChannel,
    loadLatest: pages.loadLatest,
    loadOlder: pages.loadOlder,
    catchUp: pages.catchUp,
    catchUpAll,
    markRead: reads.markRead,
    handleEvent,
    applyMessage,
    typingSignal,

    send: (channelId: string, message: NewTeamText) => {
      // The message itself shows that the typing has ended, so colleagues are told before it goes
      // out.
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
