/*
 * Holds the channels and people in reactive state and keeps them in step with the server, the
 * cached copy and the realtime connection. A load shows the cached copy while the answer is on its
 * way, then merges the answer with newer messages already known, subscribes and saves. Single
 * changes go through upserting or removing, which also raise a counter that makes a load under way
 * ask again. Resetting at the end of a session disowns the running load, so its late answer is
 * dropped.
 */
import { sortChannels } from '@vandrel/shared'
import type { NewTeamChannel, TeamChannel, TeamChannelPatch, TeamPerson } from '@vandrel/shared/wire/team'
import { computed, ref, shallowRef, watchSyncEffect } from 'vue'
import { errorMessage, isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { loadCache, saveCache, type CachedList } from '@/offline/listCache'
import { ignoring, reportUnless } from '@/platform/failures'
import type { RealtimeClient } from './realtimeClient'
import { countedUnread } from './unreadSummary'

const RELOAD_WAIT_MS = 300
const CACHE = 'team'

export type ChannelList = ReturnType<typeof createChannelList>

/** The channels and the people of the firm. The connection hears of each channel that comes or goes. */
export function createChannelList(connection: () => RealtimeClient | null) {
  const channels = shallowRef<TeamChannel[]>([])
  const channelsLoaded = ref(false)
  const channelsLoading = ref(false)
  const channelsError = ref<string | null>(null)
  const people = shallowRef<TeamPerson[]>([])
  const peopleLoaded = ref(false)
  const sortedChannels = computed(() => sortChannels(channels.value))

  let reloadTimer: ReturnType<typeof setTimeout> | undefined
  let runningLoad: Promise<void> | null = null
  /** Raised whenever the list changes by other ways than a load: an answer asked for before knows nothing of it. */
  let changes = 0

  // Runs synchronously with each change, so the total never lags behind the list. Until a load has
  // succeeded it is null rather than zero, even while cached channels are shown.
  watchSyncEffect(() => {
    countedUnread.value = channelsLoaded.value
      ? {
          unreadTotal: channels.value.reduce((sum, { unread }) => sum + Math.max(0, unread), 0),
          mentioned: channels.value.some((channel) => channel.mentioned && channel.unread > 0),
        }
      : null
  })

  function channelById(id: string | null | undefined): TeamChannel | null {
    return channels.value.find((channel) => channel.id === id) ?? null
  }

  /** Nothing for a channel that has left meanwhile. */
  function patchChannel(id: string, patch: Partial<TeamChannel>) {
    // The list is a shallow ref: only a new array is noticed, so nothing may be changed in place.
    channels.value = channels.value.map((channel) => (channel.id === id ? { ...channel, ...patch } : channel))
  }

  /** An answer that was on its way while a message came knows nothing of it. */
  function withNewerMessage(answered: TeamChannel): TeamChannel {
    const known = channelById(answered.id)
    // Known at 12 and answered at 10, the channel keeps its own message fields and unread state
    // and takes the rest from the answer. With equal numbers the answer wins whole.
    if (!known || known.lastSeq <= answered.lastSeq) return answered
    const { lastSeq, lastMessage, updatedAt, unread, mentioned } = known
    return { ...answered, lastSeq, lastMessage, updatedAt, unread, mentioned }
  }

  async function askForChannels(): Promise<TeamChannel[]> {
    // If the counter moved while the request ran, the answer is thrown away and asked for anew,
    // until one comes back with no change in between.
    const before = changes
    const answer = await teamApi.channels()
    return before === changes ? answer.channels : askForChannels()
  }

  const keptChannels = () => loadCache<TeamChannel[]>(CACHE, sessionOwner()?.userId)
  const keepChannels = () =>
    channelsLoaded.value && void saveCache(CACHE, sessionOwner()?.userId, channels.value)

  /** Without them, nobody could write a message for when the network is back. */
  function showKept(kept: CachedList<TeamChannel[]> | null) {
    // Only fills an empty list; a copy read late must not replace channels that are already there.
    if (kept && channels.value.length === 0) channels.value = kept.data
  }

  function loadChannels({ force = false }: { force?: boolean } = {}): Promise<void> {
    if (channelsLoaded.value && !force) return Promise.resolve()
    // A forced call joins the running load too. Nothing is missed after a reload request, as its
    // raised counter makes that load ask again.
    if (runningLoad) return runningLoad
    channelsLoading.value = true
    const load: Promise<void> = withCopyMeanwhile(askForChannels(), keptChannels, showKept)
      .then((answered) => {
        // After a reset, or once another load has taken its place, this one may no longer touch
        // the state.
        if (runningLoad !== load) return
        channels.value = answered.map(withNewerMessage)
        channelsLoaded.value = true
        channelsError.value = null
        connection()?.setSubscriptions(channels.value.map(({ id }) => id))
        keepChannels()
      })
      .catch(async (failure) => {
        reportUnless(failure, isApiError)
        const kept = await keptChannels()
        // Checked again, because the session may have ended while the copy was being read. The
        // loaded flag isn't raised here, so after a failed first load the next call tries again.
        if (runningLoad !== load) return
        showKept(kept)
        channelsError.value = errorMessage(failure)
      })
      .finally(() => {
        if (runningLoad !== load) return // of a former session
        runningLoad = null
        channelsLoading.value = false
      })
    return (runningLoad = load)
  }

  function reloadSoon() {
    changes += 1
    // The first call sets the time; others within the 300 ms share its timer and cause one reload
    // together.
    reloadTimer ??= setTimeout(() => {
      reloadTimer = undefined
      void loadChannels({ force: true })
    }, RELOAD_WAIT_MS)
  }

  async function loadPeople() {
    const answer = await teamApi.people().catch(ignoring(isApiError))
    // Without an answer the former people stay, and the flag is left as it was.
    if (!answer) return
    people.value = answer
    peopleLoaded.value = true
  }

  function upsert({ channel }: { channel: TeamChannel }) {
    // Must be raised with every change made here, or a load begun earlier could overwrite it with
    // a list that lacks it.
    changes += 1
    if (channelById(channel.id)) patchChannel(channel.id, withNewerMessage(channel))
    else channels.value = [channel, ...channels.value]
    // Writes nothing before the first successful load, so an incomplete list never replaces the
    // saved copy.
    keepChannels()
    connection()?.subscribe([channel.id])
    return channel
  }

  function removeChannel(id: string) {
    changes += 1
    channels.value = channels.value.filter((channel) => channel.id !== id)
    keepChannels()
    connection()?.unsubscribe([id])
  }

  const createChannel = async (body: NewTeamChannel) => upsert(await teamApi.createChannel(body))
  const openDirect = async (userId: string) => upsert(await teamApi.direct(userId))
  const updateChannel = async (id: string, patch: TeamChannelPatch) =>
    upsert(await teamApi.patchChannel(id, patch))

  function stop() {
    clearTimeout(reloadTimer)
    reloadTimer = undefined
  }

  function reset() {
    stop()
    runningLoad = null
    channels.value = []
    channelsLoaded.value = channelsLoading.value = false
    channelsError.value = null
    people.value = []
    peopleLoaded.value = false
  }

  return {
    state: { channels, channelsLoaded, channelsLoading, channelsError, people, peopleLoaded, sortedChannels },
    actions: { channelById, loadChannels, loadPeople, createChannel, openDirect, updateChannel },
    patchChannel,
    reloadSoon,
    removeChannel,
    stop,
    reset,
  }
}
