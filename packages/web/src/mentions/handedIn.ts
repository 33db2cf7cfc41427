import { shallowReactive, type Component } from 'vue'

export type Presence = 'online' | 'away' | 'offline'

/** What mentions show of rooms that lie above them. */
interface HandedIn {
  /** Draws a document small; props `doc` (`MentionThumb` with its id) and `iconSize`. */
  docThumb: Component | null
  presenceOf: (userId: string) => Presence
}

export const handedIn = shallowReactive<HandedIn>({ docThumb: null, presenceOf: () => 'offline' })

/** Called once by the rooms that have them. */
export function handInForMentions(parts: Partial<HandedIn>) {
  Object.assign(handedIn, parts)
}
