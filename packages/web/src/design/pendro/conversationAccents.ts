import { fnv1a, isRecord } from '@vandrel/shared'
import { shallowReactive, shallowRef } from 'vue'
import { readLocalJson, writeLocalJson } from '@/platform/localText'
import { ACCENT_IDS, isAccentId, type AccentId } from '@/stores/device/accents'

/* A conversation keeps the colour that the empty chat showed when it began. */

const STORAGE_KEY = 'vandrel.chatColors'

function readRemembered(): [string, AccentId][] {
  const stored = readLocalJson(STORAGE_KEY)
  if (!isRecord(stored)) return []
  return Object.entries(stored).filter((entry): entry is [string, AccentId] => isAccentId(entry[1]))
}

const remembered = shallowReactive(new Map(readRemembered()))
/** Held for the next new conversation. */
const reserved = shallowRef<AccentId | null>(null)

const hashAccent = (id: string) => ACCENT_IDS[fnv1a(id) % ACCENT_IDS.length]!

export function rerollNextAccent(): AccentId {
  reserved.value = ACCENT_IDS[Math.floor(Math.random() * ACCENT_IDS.length)]!
  return reserved.value
}

export const nextConversationAccent = (): AccentId => reserved.value ?? rerollNextAccent()

/** Without an id: the accent of the next new conversation. One begun elsewhere has the same on every device. */
export const conversationAccent = (id?: string | null): AccentId =>
  id ? (remembered.get(id) ?? hashAccent(id)) : nextConversationAccent()

/** Gives the reserved accent to a conversation that has just begun. */
export function claimConversationAccent(id: string): AccentId {
  const known = remembered.get(id)
  if (known) return known
  const accent = reserved.value ?? hashAccent(id)
  remembered.set(id, accent)
  reserved.value = null
  writeLocalJson(STORAGE_KEY, Object.fromEntries(remembered))
  return accent
}
