/*
 * Reports this user's place in the current target at a fixed interval and on each change of place,
 * and takes the answer as the new state. Presences broadcast in between reach the same state
 * through a shared set of listeners. A change of target leaves the old one before joining the
 * next.
 */
import { COLLAB_INTERVAL_MS } from '@vandrel/shared'
import type { EditPresence, PresenceHeartbeat } from '@vandrel/shared/wire/presence'
import { computed, onScopeDispose, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { isApiError } from '@/api/errors'
import { sessionOwner, watchSession } from '@/api/session'
import { collabApi } from '@/api/tables/collabApi'
import { ignoring } from '@/platform/failures'
import { collabLine, othersOf } from './collabLine'

/**
 * Shared by all users of useCollab; join adds a listener and leave removes it.
 */
const listeners = new Set<(presence: EditPresence) => void>()

/** Hands a presence that came between two heartbeats to the screens that show its target. */
export function broadcastEditPresence(presence: EditPresence) {
  for (const hear of listeners) hear(presence)
}

const send = (target: string, body: PresenceHeartbeat) =>
  collabApi.heartbeat(target, body).catch(ignoring(isApiError))

/** Tells colleagues where this user works in a document or form, and learns the same of them. Fails in silence. */
export function useCollab(target: MaybeRefOrGetter<string | null>) {
  const state = shallowRef<EditPresence | null>(null)
  const denied = shallowRef<unknown>(null)
  const others = computed(() => othersOf(state.value, sessionOwner()?.userId))
  const isSameSession = watchSession()

  // The target being reported, or null. Answers and broadcasts are measured against it.
  let joined: string | null = null
  let place: { block: string | null; lock: boolean } = { block: null, lock: false }
  let timer: ReturnType<typeof setInterval> | undefined

  async function heartbeat() {
    const asked = joined
    if (!asked || !isSameSession()) return
    const answer = await send(asked, place)
    // An answer for editor:a that comes after the switch to editor:b is dropped, and so is one
    // without editors; the state then stays as it was.
    if (asked !== joined || !Array.isArray(answer?.editors)) return
    state.value = answer
    denied.value = answer.denied ?? null
  }

  function hear(presence: EditPresence) {
    if (presence.target === joined) state.value = presence
  }

  function join(next: string) {
    joined = next
    listeners.add(hear)
    timer = setInterval(() => void heartbeat(), COLLAB_INTERVAL_MS)
    void heartbeat()
  }

  function leave(lastWords: PresenceHeartbeat = {}) {
    // Sent before joined is cleared, and not at all once the session has changed, so that nobody
    // is signed off under another's session.
    if (joined && isSameSession()) void send(joined, { ...lastWords, leave: true })
    clearInterval(timer)
    listeners.delete(hear)
    joined = state.value = null
    place = { block: null, lock: false }
  }

  function moveTo(block: string | null, lock: boolean) {
    if (block === place.block && lock === place.lock) return
    // Set before the heartbeat, which reads it.
    place = { block, lock }
    void heartbeat()
  }

  watch(
    () => toValue(target),
    (next) => {
      // On the first run nothing is joined yet, so this sends nothing.
      leave()
      if (next) join(next)
    },
    { immediate: true },
  )
  // Here the last place goes along with the leave.
  onScopeDispose(() => leave(place))

  return {
    state,
    denied,
    others,
    line: computed(() => collabLine(others.value)),
    enter: (block: string, lock = true) => moveTo(block, lock),
    leaveBlock: () => moveTo(null, false),
    /** A colleague's lock on the block. */
    lockedBy: (block: string) =>
      state.value?.locks.find((lock) => lock.block === block && lock.userId !== sessionOwner()?.userId) ??
      null,
  }
}
