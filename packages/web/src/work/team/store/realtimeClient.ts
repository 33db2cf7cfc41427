/*
 * Keeps one WebSocket to the server alive and passes its events to the handlers. An attempt
 * fetches a ticket, opens the socket, sends the ticket and counts as open once the server's
 * welcome arrives. Each attempt has its own generation number, so a slow ticket or an old socket
 * can't disturb a newer one. A cut or a long silence leads to another attempt after a wait, until
 * the client is stopped. The wanted channels outlive the socket and are sent again after each
 * welcome.
 */
import { CLOSE_CODES } from '@vandrel/shared'
import type {
  ClientFrame,
  RealtimeEvent,
  RealtimeTicket,
  ServerFrame,
  UserPresence,
  WelcomeFrame,
} from '@vandrel/shared/wire/team'
import { isApiError } from '@/api/errors'
import { apiBaseUrl, publicOrigin } from '@/api/serverAddress'
import { reportUnless } from '@/platform/failures'
import { networkOnline } from '@/platform/network'

const FIRST_DELAY_MS = 1000
const LONGEST_DELAY_MS = 30_000
const PING_MAX_MS = 25_000
const PING_MIN_MS = 5000
const SILENCE_MAX_MS = 70_000
const DISABLED_RETRY_MS = 300_000

export type RealtimeStatus = 'idle' | 'connecting' | 'open' | 'waiting' | 'offline' | 'stopped' | 'disabled'

export interface RealtimeReady {
  userId: string
  channels: string[]
  presence: UserPresence[]
  /** It was connected before, or the line was dead at the start. */
  isReconnect: boolean
}

export interface RealtimeDependencies {
  getTicket: () => Promise<RealtimeTicket>
  isOnline?: () => boolean
  /** Used when the ticket names no address. */
  defaultUrl?: () => string
  createSocket?: (url: string) => WebSocket
  /** From 0 to 1: keeps the devices of a firm from returning all at once. */
  random?: () => number
}

export interface RealtimeHandlers {
  onEvent: (event: RealtimeEvent, channel?: string) => void
  onReady?: (ready: RealtimeReady) => void
  onStatus?: (status: RealtimeStatus) => void
  onDisabled?: () => void
}

/**
 * Only the leading `http` is replaced, so `https` turns into `wss`. Trailing slashes go, or the
 * path would start with two.
 */
const defaultRealtimeUrl = () =>
  `${(apiBaseUrl() || publicOrigin()).replace(/\/+$/, '').replace(/^http/i, 'ws')}/rt`

/**
 * Doubles with each attempt and is then spread by a factor of 0.7 to 1.3: attempt 2 gives 4000 ms,
 * spread from 2800 to 5200. The cap comes before the spread, so the longest wait is 39 seconds,
 * not 30.
 */
export const reconnectDelay = (attempt: number, random: () => number = Math.random) =>
  Math.round(Math.min(LONGEST_DELAY_MS, FIRST_DELAY_MS * 2 ** attempt) * (0.7 + 0.6 * random()))

/**
 * Gives null for binary or unreadable data instead of throwing inside the socket's handler. The
 * shape of a parsed frame is not checked here.
 */
function frameIn(data: unknown): ServerFrame | null {
  if (typeof data !== 'string') return null
  try {
    return JSON.parse(data) as ServerFrame | null
  } catch {
    return null
  }
}

/** The one connection on which the server tells of messages. It comes back by itself, whatever has cut it. */
export class RealtimeClient {
  private status: RealtimeStatus = 'idle'
  private socket: WebSocket | null = null
  private attempt = 0
  private wasWelcomed = false
  /**
   * True at first, so that `start` works once and a second call doesn't open another connection.
   */
  private isStopped = true
  /** Raised by every attempt: what belongs to a former one no longer counts. */
  private generation = 0
  private lastFrameAt = 0
  private reconnectTimer?: ReturnType<typeof setTimeout>
  private pingTimer?: ReturnType<typeof setInterval>
  private presence: 'online' | 'away' = 'online'
  private readonly wanted = new Set<string>()

  constructor(
    private readonly dependencies: RealtimeDependencies,
    private readonly handlers: RealtimeHandlers,
  ) {}

  get state() {
    return this.status
  }

  get connected() {
    return this.status === 'open'
  }

  get subscriptions(): string[] {
    return [...this.wanted]
  }

  start() {
    if (!this.isStopped) return
    this.isStopped = false
    void this.connect()
  }

  stop() {
    this.isStopped = true
    this.hangUp('bye')
    this.setStatus('stopped')
  }

  /**
   * Skips the rest of a wait, also the long one after `disabled`. The timer must be cleared, or it
   * would start a second attempt beside this one.
   */
  online() {
    if (this.isStopped || this.status === 'open' || this.status === 'connecting') return
    this.attempt = 0
    clearTimeout(this.reconnectTimer)
    void this.connect()
  }

  offline() {
    if (this.isStopped) return
    this.hangUp('offline')
    this.setStatus('offline')
  }

  /**
   * While the line is down the ids are just remembered, and the welcome sends them. Those already
   * wanted are not sent again.
   */
  subscribe(ids: readonly string[]) {
    const added = [...new Set(ids)].filter((id) => !this.wanted.has(id))
    for (const id of added) this.wanted.add(id)
    if (added.length > 0 && this.connected) this.send({ type: 'sub', channels: added })
  }

  unsubscribe(ids: readonly string[]) {
    // `delete` is true just for ids that were there, so this removes and filters in one step.
    const removed = ids.filter((id) => this.wanted.delete(id))
    if (removed.length > 0 && this.connected) this.send({ type: 'unsub', channels: removed })
  }

  /**
   * Channels that stay cause no traffic: going from a and b to b and c sends `unsub` for a and
   * `sub` for c.
   */
  setSubscriptions(ids: readonly string[]) {
    this.unsubscribe(this.subscriptions.filter((id) => !ids.includes(id)))
    this.subscribe(ids)
  }

  typing(channelId: string, on: boolean) {
    if (this.connected && this.wanted.has(channelId)) this.send({ type: 'typing', channel: channelId, on })
  }

  setPresence(status: 'online' | 'away') {
    this.presence = status
    if (this.connected) this.send({ type: 'presence', status })
  }

  private setStatus(status: RealtimeStatus) {
    if (status === this.status) return
    this.status = status
    this.handlers.onStatus?.(status)
  }

  private send(frame: ClientFrame) {
    if (this.socket?.readyState !== WebSocket.OPEN) return
    try {
      this.socket.send(JSON.stringify(frame))
    } catch {
      // The close that follows leads to the next attempt.
    }
  }

  private isDeviceOnline = () => this.dependencies.isOnline?.() ?? networkOnline()

  private dropSocket(code: number, reason: string) {
    const { socket } = this
    this.socket = null
    // Raised before the close, so the socket's own `onclose` and a ticket still on its way no
    // longer count. Otherwise a deliberate hang-up would lead to a reconnect.
    this.generation += 1
    clearInterval(this.pingTimer)
    try {
      if (socket && socket.readyState <= WebSocket.OPEN) socket.close(code, reason)
    } catch {
      // It is gone in any case.
    }
  }

  private hangUp(reason: string) {
    clearTimeout(this.reconnectTimer)
    this.dropSocket(1000, reason)
  }

  private reconnect(delay?: number) {
    if (this.isStopped) return
    clearTimeout(this.reconnectTimer)
    // No timer is set while the device is offline; a call to `online` gets things going again.
    if (!this.isDeviceOnline()) return this.setStatus('offline')
    // The count is used before it is raised, so the first wait is reckoned with 0. A given delay
    // of 0 is kept, and such an attempt counts too.
    const wait = delay ?? reconnectDelay(this.attempt, this.dependencies.random)
    this.attempt += 1
    this.setStatus('waiting')
    this.reconnectTimer = setTimeout(() => void this.connect(), wait)
  }

  private async connect() {
    if (this.isStopped) return
    if (!this.isDeviceOnline()) return this.setStatus('offline')
    const generation = ++this.generation
    const isCurrent = () => generation === this.generation && !this.isStopped
    this.setStatus('connecting')

    let ticket: RealtimeTicket
    try {
      ticket = await this.dependencies.getTicket()
    } catch (failure) {
      if (isCurrent()) this.afterRefusedTicket(failure)
      return
    }
    // The client may have been stopped, or a newer attempt begun, while the ticket was on its way.
    if (!isCurrent()) return
    if (ticket.enabled === false) return this.disable()
    this.open(ticket, isCurrent)
  }

  /**
   * A 401 or 403 stops the client until someone starts it again, and a 404 or 501 makes it ask
   * again after five minutes. Everything else, including a failure without a status, is tried
   * again with growing waits.
   */
  private afterRefusedTicket(failure: unknown) {
    reportUnless(failure, isApiError)
    const status = isApiError(failure) ? failure.status : 0
    if (status === 401 || status === 403) this.stop()
    else if (status === 404 || status === 501) this.disable()
    else this.reconnect()
  }

  private disable() {
    this.setStatus('disabled')
    this.handlers.onDisabled?.()
    clearTimeout(this.reconnectTimer)
    this.reconnectTimer = setTimeout(() => void this.connect(), DISABLED_RETRY_MS)
  }

  private open({ url, ticket = '' }: RealtimeTicket, isCurrent: () => boolean) {
    const { createSocket = (address) => new WebSocket(address), defaultUrl = defaultRealtimeUrl } =
      this.dependencies
    let socket: WebSocket
    try {
      socket = createSocket(url || defaultUrl())
    } catch {
      return this.reconnect() // the address is none
    }
    this.socket = socket
    // From here on, and not only after the welcome: a socket that opens half would hang for ever.
    this.lastFrameAt = Date.now()
    // Before the welcome this just watches for silence; no ping is sent, as the client doesn't
    // count as connected yet.
    this.watchSilence(PING_MAX_MS)

    socket.onopen = () => {
      if (!isCurrent()) return
      this.lastFrameAt = Date.now()
      this.send({ type: 'auth', ticket })
    }
    socket.onmessage = ({ data }) => {
      if (!isCurrent()) return
      this.lastFrameAt = Date.now()
      const frame = frameIn(data)
      if (frame?.type === 'welcome') this.welcome(frame)
      else if (frame?.type === 'event' && frame.event) this.handlers.onEvent(frame.event, frame.channel)
    }
    socket.onclose = ({ code }) => {
      if (!isCurrent()) return
      this.socket = null
      clearInterval(this.pingTimer)
      this.reconnect(this.delayAfter(code))
    }
  }

  /** The server's own wish to reconnect is soon met; a ticket that is refused again and again is not. */
  private delayAfter(code: number) {
    const { reconnect, authTimeout, unauthorized } = CLOSE_CODES
    // A soon attempt comes after 700 to 1300 ms. A refused ticket gets that at counts 0, 1 and 2;
    // from count 3 on, `undefined` leaves the wait to the growing delay, which is then 5.6 to 10.4
    // seconds.
    const isSoon = code === reconnect || code === authTimeout || (code === unauthorized && this.attempt <= 2)
    return isSoon ? reconnectDelay(0, this.dependencies.random) : undefined
  }

  private welcome({ userId, channels, presence = [], heartbeatMs = 0 }: WelcomeFrame) {
    // Must be read before the two lines below, which overwrite what it is worked out from.
    const isReconnect = this.wasWelcomed || this.attempt > 0
    this.wasWelcomed = true
    this.attempt = 0
    this.setStatus('open')
    // A change to away while the line was down could not be sent, so it is made up for here.
    if (this.presence === 'away') this.send({ type: 'presence', status: 'away' })
    if (this.wanted.size > 0) this.send({ type: 'sub', channels: this.subscriptions })
    const wished = heartbeatMs > 0 ? heartbeatMs : PING_MAX_MS
    // The server's wish is held between 5 and 25 seconds: 2000 becomes 5000, 60,000 becomes
    // 25,000, and none at all gives 25,000.
    this.watchSilence(Math.min(PING_MAX_MS, Math.max(PING_MIN_MS, wished)))
    this.handlers.onReady?.({ userId, channels, presence, isReconnect })
  }

  /**
   * Replaces the former interval, so one check runs at a time. Any frame ends the silence, even an
   * unreadable one, as its time is noted before it is parsed. Silence is noticed at a tick, so
   * with 25-second ticks a dead line is dropped after about 75 seconds, not 70.
   */
  private watchSilence(intervalMs: number) {
    clearInterval(this.pingTimer)
    this.pingTimer = setInterval(() => {
      if (Date.now() - this.lastFrameAt <= SILENCE_MAX_MS) {
        if (this.connected) this.send({ type: 'ping', t: Date.now() })
        return
      }
      // Dropping the socket silences its `onclose`, so the reconnect has to be asked for here.
      this.dropSocket(CLOSE_CODES.reconnect, 'idle')
      this.reconnect(0)
    }, intervalMs)
  }
}
