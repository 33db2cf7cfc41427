/*
 * Moves the marks that tell how far each member has read a channel. Own reading is marked after a
 * short wait, shown in the channel at once and then sent to the server, whose unread count is
 * taken over. Read events from the server go through the same merge, so a mark doesn't move back
 * on either path. The channels live in the channel list; the state held here is one timer per
 * channel.
 */
import type { RealtimeEvent, TeamChannel } from '@vandrel/shared/wire/team'
import { isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { ignoring } from '@/platform/failures'
import type { ChannelList } from './channelList'
import type { ThreadPages } from './threadPages'

const READ_WAIT_MS = 400

type ReadEvent = Extract<RealtimeEvent, { type: 'read' }>

/** Who has read up to where. */
export function createReadMarks({ actions, patchChannel }: ChannelList, { thread }: ThreadPages) {
  const { channelById } = actions
  const timers = new Map<string, ReturnType<typeof setTimeout>>()

  // A further call for the same channel starts the wait again: calls at 0 and 300 ms lead to one
  // mark at 700 ms.
  function scheduleRead(id: string, waitMs = READ_WAIT_MS) {
    clearTimeout(timers.get(id))
    timers.set(
      id,
      setTimeout(() => {
        timers.delete(id)
        void markRead(id)
      }, waitMs),
    )
  }

  // The higher number wins, so a late event with 9 leaves a mark of 12 in place. Without a
  // `readAt` the former time stays.
  function withReadMark(channel: TeamChannel, userId: string, seq: number, readAt?: string) {
    return channel.members.map((member) =>
      member.id === userId
        ? { ...member, lastReadSeq: Math.max(member.lastReadSeq, seq), readAt: readAt ?? member.readAt }
        : member,
    )
  }

  async function markRead(id: string) {
    const channel = channelById(id)
    if (!channel) return
    const me = sessionOwner()?.userId ?? ''
    // The loaded thread can be ahead of the channel: with a `lastSeq` of 40 and a last item of 42,
    // 42 is marked. An empty thread counts as 0.
    const seq = Math.max(channel.lastSeq, thread(id).items.at(-1)?.seq ?? 0)
    const own = channel.members.find((member) => member.id === me)
    // The own mark is checked as well: with no unread messages but a mark that lags behind, the
    // server must still be told.
    if (channel.unread === 0 && !channel.mentioned && (own?.lastReadSeq ?? 0) >= seq) return

    patchChannel(id, { unread: 0, mentioned: false, members: withReadMark(channel, me, seq) })
    if (seq <= 0) return
    const answer = await teamApi.read(id, seq).catch(ignoring(isApiError))
    // A message that came meanwhile is not in the answer's count.
    if (answer && channelById(id)?.lastSeq === channel.lastSeq) patchChannel(id, { unread: answer.unread })
  }

  function takeRead({ channelId, userId, seq, readAt }: ReadEvent) {
    const channel = channelById(channelId)
    if (!channel) return
    // Reading done elsewhere by the same user clears the badges too, but only once it reaches the
    // channel's last message.
    const isAllRead = userId === sessionOwner()?.userId && seq >= channel.lastSeq
    patchChannel(channelId, {
      members: withReadMark(channel, userId, seq, readAt),
      ...(isAllRead && { unread: 0, mentioned: false }),
    })
  }

  function stop() {
    for (const timer of timers.values()) clearTimeout(timer)
    timers.clear()
  }

  return { scheduleRead, markRead, takeRead, stop }
}
