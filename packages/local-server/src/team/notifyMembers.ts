import { setTimeout as wait } from 'node:timers/promises'
import { todayIso } from '@vandrel/shared'
import { lastDayOf } from '../absences/absences'
import { inBackground } from '../core/background'
import { sessionIn, type Firm, type Session } from '../core/session'
import { notifications, notify, settle } from '../notifications/notifications'
import { wantsToHearOf } from '../notifications/pushRoutes'
import { absenceToday } from '../people/standIns'
import { channels, membersOf, type StoredChannel } from './channels'
import type { StoredMessage } from './messages'
import { presenceIn } from './realtime'

const pathOf = ({ id }: Pick<StoredChannel, 'id'>) => `/team/${id}`

const unreadOn = (session: Session, channel: Pick<StoredChannel, 'id'>) =>
  notifications(session)
    .where('href', pathOf(channel))
    .filter(({ read }) => !read)

/** Whoever is connected may look at another screen, or have left the office. By then, a reader has read. */
const READ_WITHIN_MS = 3000

/** A notice that was left unread doesn't silence the channel for longer. */
const QUIET_MS = 3_600_000

/** One a day is enough on leave, but for its last day: the talk may be of tomorrow. */
function quietMsFor(firm: Firm, userId: string) {
  const leave = absenceToday(firm, userId)
  return leave && lastDayOf(leave) > todayIso() ? 24 * QUIET_MS : QUIET_MS
}

/** Tells whoever is mentioned. Of other messages hears who doesn't read them, once an hour until they have read the channel. */
export function notifyMembers(
  session: Session,
  channel: StoredChannel,
  message: StoredMessage,
  readers = membersOf(session, channel).map((member) => member.account.id),
) {
  const { server, account } = session
  const place = channel.kind === 'direct' ? '' : ` in „${channel.name}“`

  function tell(id: string) {
    const member = sessionIn(session, id)
    const now = member && channels(member).get(channel.id)
    if (!now) return
    const isMentioned = message.mentions.includes(id)
    const quietSince = Date.now() - quietMsFor(session, id)
    const hasRung = unreadOn(member, channel).some(({ createdAt }) => Date.parse(createdAt) > quietSince)
    const isKnown = hasRung || (now.read[id]?.seq ?? 0) >= message.seq
    if (!wantsToHearOf(server, id, isMentioned ? 'mention' : 'message') || (!isMentioned && isKnown)) return
    notify(session, id, {
      kind: 'info',
      title: `${account.name} ${isMentioned ? 'erwähnt Dich' : 'schreibt'}${place}`,
      href: pathOf(channel),
    })
  }

  for (const id of readers) {
    if (id === account.id) continue
    if (message.mentions.includes(id) || presenceIn(session, id) !== 'online') tell(id)
    else
      void inBackground(server, 'Neue Nachricht', async () => {
        await wait(READ_WITHIN_MS, null, { signal: server.stopped })
        tell(id)
      })
  }
}

/** What was said in a channel that the person has read is no news any more. */
export const settleNotifications = (session: Session, channel: Pick<StoredChannel, 'id'>) =>
  settle(session, unreadOn(session, channel))
