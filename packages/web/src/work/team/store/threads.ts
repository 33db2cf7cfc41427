import type { TeamMessage } from '@vandrel/shared/wire/team'

/** What is loaded of a channel. */
export interface TeamThreadState {
  /** By `seq`. */
  items: readonly TeamMessage[]
  /** Leads to the next older page. */
  nextCursor: string | null
  hasOlder: boolean
  /** The highest `rev` that was applied. */
  lastRev: number
  loaded: boolean
  loading: boolean
  loadingOlder: boolean
  /** German message of the last failure. */
  error: string | null
}

export const EMPTY_THREAD: Readonly<TeamThreadState> = Object.freeze({
  items: [],
  nextCursor: null,
  hasOlder: false,
  lastRev: 0,
  loaded: false,
  loading: false,
  loadingOlder: false,
  error: null,
})

/** Takes messages in, whichever way and order they come; the same list when nothing has changed. */
export function mergeMessages(
  items: readonly TeamMessage[],
  incoming: readonly TeamMessage[],
): readonly TeamMessage[] {
  const merged = [...items]
  let hasChanged = false
  for (const message of incoming) {
    const at = merged.findLastIndex(({ id }) => id === message.id)
    if (at >= 0 && merged[at]!.rev > message.rev) continue
    hasChanged = true
    if (at >= 0) merged[at] = message
    else merged.splice(merged.findLastIndex(({ seq }) => seq <= message.seq) + 1, 0, message)
  }
  return hasChanged ? merged : items
}
