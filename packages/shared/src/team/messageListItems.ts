/*
 * Turns messages into a flat list of rows in one pass, keeping the order in which they come.
 * `previous` is the message row pushed last, and a day row or the unread mark clears it, so no
 * group runs across either.
 */
import type { TeamMessage } from '../wire/team'
import { dayKey, dayLabel } from './teamTimes'

export type TeamListItem =
  | { type: 'day'; key: string; label: string }
  | { type: 'unread'; key: string }
  /** `first` and `last` of the messages that one person wrote in one go. */
  | { type: 'msg'; key: string; msg: TeamMessage; first: boolean; last: boolean }

const GROUP_MAX_MS = 300_000

function belongTogether(one: TeamMessage, next: TeamMessage) {
  if (one.kind !== next.kind || one.kind === 'system') return false
  const isSameAuthor = one.kind === 'pendro' || (!!one.author.id && one.author.id === next.author.id)
  // The five minutes count from one message to the next, so a group as a whole may last longer.
  return isSameAuthor && Date.parse(next.createdAt) - Date.parse(one.createdAt) <= GROUP_MAX_MS
}

/** The messages with the days between them, and a mark before the first that is unread. */
export function messageListItems(
  messages: readonly TeamMessage[],
  { unreadAfterSeq, now }: { unreadAfterSeq?: number | null; now?: Date } = {},
): TeamListItem[] {
  const items: TeamListItem[] = []
  let previous: Extract<TeamListItem, { type: 'msg' }> | undefined
  let lastDay = ''
  // Without a number to go by, the mark counts as already set and none appears.
  let isMarked = unreadAfterSeq == null

  for (const msg of messages) {
    const day = dayKey(msg.createdAt)
    if (day !== lastDay) {
      items.push({ type: 'day', key: `day-${day}`, label: dayLabel(msg.createdAt, now) })
      lastDay = day
      previous = undefined
    }
    if (!isMarked && msg.seq > unreadAfterSeq!) {
      items.push({ type: 'unread', key: `unread-${msg.seq}` })
      isMarked = true
      previous = undefined
    }
    const joins = !!previous && belongTogether(previous.msg, msg)
    // That row is already in `items`; changing the same object there ends its claim to be last.
    if (previous && joins) previous.last = false
    previous = { type: 'msg', key: msg.id, msg, first: !joins, last: true }
    items.push(previous)
  }
  return items
}
