import type { Conversation } from '@vandrel/shared/wire/conversations'

const ALWAYS_RECENT = 5
const RECENT_MS = 3 * 24 * 60 * 60 * 1000

const activityOf = ({ lastActivityAt, updatedAt }: Conversation) =>
  Date.parse(lastActivityAt ?? updatedAt) || 0

/** The conversations whose faces keep their colour: the latest few, and all of the last days. */
export function recentConversationIds(conversations: readonly Conversation[], now = Date.now()): Set<string> {
  const recent = conversations
    .map((conversation) => ({ id: conversation.id, at: activityOf(conversation) }))
    .sort((a, b) => b.at - a.at)
    .filter(({ at }, place) => place < ALWAYS_RECENT || now - at <= RECENT_MS)
  return new Set(recent.map(({ id }) => id))
}
