/*
 * Holds who is typing in each channel, and limits how often the user's own typing is sent on.
 * Entries carry an expiry time, and one interval, shared by all channels, drops those that have
 * run out. The sending half keeps its own times and shares nothing with the first.
 */
import { shallowReactive } from 'vue'

const SHOWN_MS = 6000
const SWEEP_MS = 1000
const SIGNAL_MS = 3000

export interface Typist {
  name: string
  /** Nobody says when they stop for good. */
  until: number
}

/** Who writes where, as colleagues see it. */
export function createTyping() {
  const typing = shallowReactive(new Map<string, ReadonlyMap<string, Typist>>())
  let sweep: ReturnType<typeof setInterval> | undefined

  // Inner maps are replaced, not altered, because shallowReactive tracks only the outer map.
  // Removing a channel without typists lets the interval end once the outer map is empty.
  function setTypists(channelId: string, typists: Map<string, Typist>) {
    if (typists.size > 0) typing.set(channelId, typists)
    else typing.delete(channelId)
    if (typing.size === 0) {
      clearInterval(sweep)
      sweep = undefined
    } else sweep ??= setInterval(dropExpired, SWEEP_MS)
  }

  function dropExpired() {
    const now = Date.now()
    for (const [channelId, typists] of [...typing]) {
      const left = new Map([...typists].filter(([, { until }]) => until > now))
      if (left.size < typists.size) setTypists(channelId, left)
    }
  }

  return {
    typing,
    begin(channelId: string, userId: string, name: string) {
      const typist = { name, until: Date.now() + SHOWN_MS }
      setTypists(channelId, new Map(typing.get(channelId)).set(userId, typist))
    },
    end(channelId: string, userId: string) {
      if (!typing.get(channelId)?.has(userId)) return
      const left = new Map(typing.get(channelId))
      left.delete(userId)
      setTypists(channelId, left)
    },
    // The entries stay; the next `begin` starts the interval again because `sweep` is unset.
    stop() {
      clearInterval(sweep)
      sweep = undefined
    },
    clear() {
      typing.clear()
      clearInterval(sweep)
      sweep = undefined
    },
  }
}

/** Tells the others now and then that the user is typing, and once that they have stopped. */
export function createTypingSignal(send: (channelId: string, on: boolean) => void) {
  const sentAt = new Map<string, number>()
  return function signal(channelId: string, on: boolean) {
    const last = sentAt.get(channelId)
    if (!on && last === undefined) return
    // Signals at 0, 1000 and 3000 ms send the first and the third. A sent stop forgets the time,
    // so typing again is told at once.
    if (on && last !== undefined && Date.now() - last < SIGNAL_MS) return
    if (on) sentAt.set(channelId, Date.now())
    else sentAt.delete(channelId)
    send(channelId, on)
  }
}
