import type { NotificationEvent } from '@vandrel/shared/wire/notifications'
import { ref } from 'vue'
import { currentToken } from '@/api/client'
import { isAbortError, isApiError } from '@/api/errors'
import { poll } from '@/api/poll'
import { STREAM_IDLE_TEXT } from '@/api/stream'
import { notificationsApi } from '@/api/tables/notificationsApi'
import { reportUnless } from '@/platform/failures'

/** The wait before the next connection, by the number of failures in a row. */
export const RECONNECT_DELAYS_MS = [2_000, 5_000, 15_000, 30_000, 60_000] as const

interface StreamListeners {
  onEvent: (event: NotificationEvent) => void
  /** A connection has begun to speak. */
  onConnect: () => void
  /** The server can be reached, but gives no stream. */
  onRefusal: () => void
  /** The line is dead: nothing comes any more, or not even a new connection reaches the server. */
  onSilence: () => void
}

/** Some lines end every stream after a while; a dead one leaves it open, and brings nothing. */
const hasFallenSilent = (failure: unknown) => isApiError(failure) && failure.message === STREAM_IDLE_TEXT

/** One connection to the server's notifications that comes back by itself, until it is stopped or the session ends. */
export function liveStream({ onEvent, onConnect, onRefusal, onSilence }: StreamListeners) {
  const live = ref(false)
  let failures = 0
  /** The connection that has been asked for and has not spoken yet. */
  let pending: AbortSignal | undefined

  function hear(event: NotificationEvent) {
    const isFirst = !live.value
    pending = undefined
    live.value = true
    onEvent(event)
    if (isFirst) onConnect()
  }

  async function connect(signal: AbortSignal) {
    const token = currentToken()
    pending = signal
    try {
      await notificationsApi.stream(hear, signal)
      if (!signal.aborted) failures = 0
    } catch (failure) {
      reportUnless(failure, isApiError)
      if (signal.aborted) return null
      const status = isApiError(failure) && !isAbortError(failure) ? failure.status : 0
      if (status === 403 || (status === 401 && token === currentToken())) return null
      failures += 1
      const isSilent = hasFallenSilent(failure)
      if (status !== 0 || isSilent) onRefusal() // some lines hold back whatever is still open
      if (status === 0 && (isSilent || pending === signal)) onSilence()
    } finally {
      if (pending === signal) pending = undefined
      if (!signal.aborted) live.value = false
    }
    return RECONNECT_DELAYS_MS[Math.min(failures, RECONNECT_DELAYS_MS.length - 1)]!
  }

  const connections = poll(connect, { immediate: false })

  function stop() {
    connections.stop()
    live.value = false
  }

  /** A connection that is just being made stays: it renews the token itself, and would restart itself for ever. */
  function restart() {
    if (pending && !pending.aborted) return
    stop()
    failures = 0
    connections.start()
  }

  return { live, restart, stop }
}
