import type { Conversation } from '@vandrel/shared/wire/conversations'
import { computed, ref, shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { api } from '@/api/tables/api'
import { loadCache, saveCache } from '@/offline/listCache'
import { ignoring } from '@/platform/failures'
import type { RunTable } from './runTable'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  table: RunTable
  isOnline: () => boolean
  reattach: (conversationId: string) => void
}

export type ConversationList = ReturnType<typeof createConversationList>

const CACHE = 'conversations'
const CACHED_MAX = 50
const REATTACH_PAUSE_MS = 10_000

/** The user's conversations, and what each of them is doing. */
export function createConversationList({ thread, table, isOnline, reattach }: Parts) {
  const conversations = shallowRef<Conversation[]>([])
  /** When a run of a conversation last ended on this device. */
  const localActivity = shallowRef<Record<string, number>>({})
  /** When the list that is shown was asked for: it knows nothing of what came later. */
  const loadedAt = ref(0)
  const loads = { started: 0, shown: 0 }
  const reattachedAt = new Map<string, number>()
  /** The last activity of each conversation that this device has shown or taken part in. */
  const seenActivity = new Map<string, number>()
  /** Where this device has had an answer since: before its question, another one may have asked, too. */
  const ownAnswers = new Set<string>()

  const find = (id: string | null) => conversations.value.find((conversation) => conversation.id === id)
  const isUnloaded = () => conversations.value.length === 0 && loadedAt.value === 0

  async function showCached() {
    const cached = await loadCache<Conversation[]>(CACHE, sessionOwner()?.userId)
    if (Array.isArray(cached?.data) && isUnloaded()) conversations.value = cached.data
  }

  /** `own` is the conversation in which this device has just done something: that is no news to it. */
  async function load({ own }: { own?: string | null } = {}) {
    const [number, askedAt] = [++loads.started, Date.now()]
    if (isUnloaded()) await showCached()
    const list = await api.conversations.list().catch(ignoring(isApiError))
    if (!list || number < loads.shown) return
    loads.shown = number
    loadedAt.value = askedAt
    conversations.value = list
    const ownActivity = find(own ?? null)
    if (ownActivity && !ownActivity.running) {
      noteSeen(ownActivity)
      ownAnswers.add(ownActivity.id)
    }
    void saveCache(CACHE, sessionOwner()?.userId, list.slice(0, CACHED_MAX))
    if (isOnline()) list.filter(needsReattaching).forEach(reattachNow)
  }

  const runsAtServer = ({ id, running }: Conversation) =>
    running === true && (localActivity.value[id] ?? 0) <= loadedAt.value

  function needsReattaching(conversation: Conversation) {
    const { id } = conversation
    const isBeingOpened = thread.opening.value && thread.activeId.value === id
    const isPaused = Date.now() - (reattachedAt.get(id) ?? 0) < REATTACH_PAUSE_MS
    return runsAtServer(conversation) && !table.of(id) && !isBeingOpened && !isPaused
  }

  function reattachNow({ id }: Conversation) {
    reattachedAt.set(id, Date.now())
    reattach(id)
  }

  const serverActivity = ({ lastActivityAt, updatedAt }: Conversation) =>
    Date.parse(lastActivityAt ?? updatedAt) || 0
  const noteSeen = (conversation: Conversation) =>
    seenActivity.set(conversation.id, serverActivity(conversation))

  /** Somebody has gone on with the conversation on another device or in another tab. */
  function hasNews(id: string) {
    const listed = find(id)
    return !!listed && serverActivity(listed) > (seenActivity.get(id) ?? 0)
  }

  function noteOpened(opened: Conversation) {
    noteSeen(opened)
    ownAnswers.delete(opened.id)
    const listed = find(opened.id)
    if (!listed) conversations.value = [opened, ...conversations.value]
    else if (listed.unread) {
      conversations.value = conversations.value.map((other) =>
        other === listed ? { ...other, unread: false } : other,
      )
    }
  }

  function noteActivity(id: string) {
    localActivity.value = { ...localActivity.value, [id]: Date.now() }
  }

  const isRunning = (conversation: Conversation) =>
    table.runningIds.value.has(conversation.id) || runsAtServer(conversation)

  const isWaiting = (conversation: Conversation) => !!conversation.waiting && !isRunning(conversation)

  const isUnread = (conversation: Conversation) =>
    !!conversation.unread && !isRunning(conversation) && conversation.id !== thread.activeId.value

  const lastActivity = (conversation: Conversation) =>
    Math.max(serverActivity(conversation), localActivity.value[conversation.id] ?? 0)

  onSessionEnd(() => {
    conversations.value = []
    localActivity.value = {}
    loadedAt.value = 0
    seenActivity.clear()
  })

  return {
    conversations,
    isLoaded: computed(() => loadedAt.value > 0),
    localActivity,
    find,
    load,
    hasNews,
    hasOwnAnswer: (id: string) => ownAnswers.has(id),
    noteOpened,
    noteActivity,
    isRunning,
    isWaiting,
    isUnread,
    lastActivity,
  }
}
