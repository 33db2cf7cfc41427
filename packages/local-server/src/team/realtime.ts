/*
 * Keeps the open sockets of each server and pushes events to them. A socket has to send a ticket
 * first; then it joins the set of connections, is welcomed, and its frames are heard. Each event
 * is made per receiver, from a session looked up at that moment, so changed rights count at once
 * and a connection whose epoch is outdated gets closed. Presence isn't stored per person but
 * worked out from the connections.
 */
import { CLOSE_CODES, isRecord } from '@vandrel/shared'
import type { PresenceStatus, RealtimeEvent, ServerFrame, UserPresence } from '@vandrel/shared/wire/team'
import type { WebSocket } from 'ws'
import { perServer, type Server } from '../core/server'
import { sessionOf, type Firm, type Session } from '../core/session'
import { channels } from './channels'

const TICKET = 'team'
const TICKET_LIFETIME_MS = 60_000
const AUTH_WITHIN_MS = 10_000
const HEARTBEAT_MS = 25_000
const MOST_WAITING_BYTES = 2 ** 20

interface Connection {
  socket: WebSocket
  tenantId: string
  userId: string
  /** Of the account's sessions: once they were ended, this one is over, too. */
  epoch: number
  status: 'online' | 'away'
  /** Those of which it doesn't want to hear. */
  muted: Set<string>
}

const connections = perServer(() => new Set<Connection>())

export const issueTicket = ({ server, tenant, account }: Session) =>
  server.tickets.issue({ u: account.id, k: TICKET, for: tenant.id }, TICKET_LIFETIME_MS)

function send({ socket }: Connection, frame: ServerFrame) {
  // A client that reads too slowly is cut off once more than 1 MiB is waiting, so that unsent
  // frames don't pile up in memory.
  if (socket.bufferedAmount > MOST_WAITING_BYTES) socket.close(CLOSE_CODES.slowConsumer)
  else socket.send(JSON.stringify(frame))
}

/** Whose connection it is, with the rights of this moment. */
function sessionBehind(server: Server, { socket, tenantId, userId, epoch }: Connection) {
  const session = sessionOf(server, tenantId, userId)
  if (session?.account.sessionEpoch === epoch) return session
  socket.close(CLOSE_CODES.unauthorized)
  return null
}

/** Tells everyone in the firm what `eventFor` gives for them; nothing for null. */
export function tellFirm({ server, tenant }: Firm, eventFor: (session: Session) => RealtimeEvent | null) {
  for (const connection of connections(server)) {
    const session = connection.tenantId === tenant.id ? sessionBehind(server, connection) : null
    const event = session && eventFor(session)
    const channel = event && 'channelId' in event ? event.channelId : undefined
    // Whoever was taken out, and is in it again, has to hear of that.
    const isMuted = channel && event?.type !== 'channel_changed' && connection.muted.has(channel)
    if (event && !isMuted) send(connection, { type: 'event', event, channel })
  }
}

export function tellChannel(
  firm: Firm,
  channelId: string,
  eventFor: (session: Session) => RealtimeEvent | null,
) {
  // The receiver's own session decides whether the channel is found, so the event goes to those
  // who can see it at this moment.
  tellFirm(firm, (session) => (channels(session).get(channelId) ? eventFor(session) : null))
}

export const tellChanged = (firm: Firm, channelId: string) =>
  tellChannel(firm, channelId, () => ({ type: 'channel_changed', channelId }))

export function presenceIn({ server, tenant }: Firm, userId: string): PresenceStatus {
  // One person may have several connections: a single online one outweighs those that are away.
  const own = [...connections(server)].filter((one) => one.tenantId === tenant.id && one.userId === userId)
  if (own.some(({ status }) => status === 'online')) return 'online'
  return own.length > 0 ? 'away' : 'offline'
}

function presenceOfAll(firm: Firm): UserPresence[] {
  // Connections of other firms turn into an empty id, which the filter below drops; the Set leaves
  // one entry for a person with two windows.
  const ids = [...connections(firm.server)].map(({ tenantId, userId }) =>
    tenantId === firm.tenant.id ? userId : '',
  )
  return [...new Set(ids)].filter(Boolean).map((userId) => ({ userId, status: presenceIn(firm, userId) }))
}

/** Runs what may change a person's presence, and tells the firm when it has. */
function watchingPresence(firm: Firm, userId: string, change: () => void) {
  const before = presenceIn(firm, userId)
  // `change` has to run between the two readings. Closing one of two online windows gives online
  // before and after, so nobody is told.
  change()
  const status = presenceIn(firm, userId)
  if (status !== before) tellFirm(firm, () => ({ type: 'presence', userId, status }))
}

function frameIn(data: unknown): Record<string, unknown> {
  try {
    const frame: unknown = JSON.parse(String(data))
    return isRecord(frame) ? frame : {}
  } catch {
    // Unreadable frames become empty ones: their type is undefined, so a sign-in fails and `hear`
    // ignores them.
    return {}
  }
}

const idsIn = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((id): id is string => typeof id === 'string') : []

export function openRealtime(server: Server, socket: WebSocket) {
  const waiting = setTimeout(() => socket.close(CLOSE_CODES.authTimeout), AUTH_WITHIN_MS)
  socket.once('close', () => clearTimeout(waiting))
  socket.once('message', (data) => {
    clearTimeout(waiting)
    const { type, ticket } = frameIn(data)
    const read = type === 'auth' && typeof ticket === 'string' ? server.tickets.read(ticket, TICKET) : null
    const session = read && sessionOf(server, read.for ?? '', read.u)
    if (!session) return socket.close(CLOSE_CODES.unauthorized)
    // Spent only once a session was found, and before the welcome, so that a second socket with
    // this ticket is refused.
    server.tickets.spend(read)
    welcome(session, socket)
  })
}

function welcome({ server, tenant, account }: Session, socket: WebSocket) {
  const { id: userId, sessionEpoch: epoch } = account
  const connection: Connection = {
    ...{ socket, tenantId: tenant.id, userId, epoch },
    status: 'online',
    muted: new Set(),
  }
  const firm = { server, tenant }
  // Added before the welcome is built, so its presence list counts this connection, too.
  watchingPresence(firm, userId, () => connections(server).add(connection))
  socket.once('close', () => watchingPresence(firm, userId, () => connections(server).delete(connection)))
  socket.on('message', (data) => hear(server, connection, frameIn(data)))

  const session = sessionBehind(server, connection)
  if (!session) return
  // It hears of all its channels from now on, so that nothing falls between the welcome and the first `sub`.
  send(connection, {
    type: 'welcome',
    userId,
    channels: channels(session)
      .list()
      .map(({ id }) => id),
    presence: presenceOfAll(firm),
    heartbeatMs: HEARTBEAT_MS,
  })
}

function hear(server: Server, connection: Connection, frame: Record<string, unknown>) {
  const session = sessionBehind(server, connection)
  if (!session) return
  const { id: userId, name } = session.account
  switch (frame.type) {
    case 'ping':
      // A `t` that is no number goes back as null, as JSON has no NaN.
      return send(connection, { type: 'pong', t: Number(frame.t) })
    case 'sub':
      // This only lifts a mute: naming a foreign channel gives no access, since tellChannel asks
      // for the rights anew.
      return idsIn(frame.channels).forEach((id) => connection.muted.delete(id))
    case 'unsub':
      return idsIn(frame.channels).forEach((id) => connection.muted.add(id))
    case 'presence':
      return watchingPresence(session, userId, () => {
        connection.status = frame.status === 'away' ? 'away' : 'online'
      })
    case 'typing': {
      const channelId = channels(session).get(String(frame.channel))?.id
      if (!channelId || session.role === 'guest') return
      const typing = { type: 'typing', channelId, userId, name, on: frame.on === true } as const
      // The typing person's own connections, in other windows too, don't get it back.
      return tellChannel(session, channelId, ({ account }) => (account.id === userId ? null : typing))
    }
  }
}
