import { watch } from 'vue'
import { onFlushOccasion } from '@/offline/outbox'
import { reportFault } from '@/platform/failures'
import { getFormOutbox, isGivenUp, type FormOutbox, type SendForm } from './formOutbox'

const MINUTE_MS = 60_000
/** Nobody has told that the line is back, so it is tried now and then. */
const FIRST_RETRY_MS = MINUTE_MS / 3
const LAST_RETRY_MS = 5 * MINUTE_MS
/** Each try at a failing server costs one of the few attempts. */
const LONGEST_PAUSE_MS = 60 * MINUTE_MS

export interface FormOutboxSyncOptions {
  /** Reactive: whether anything can be sent. */
  online: () => boolean
  send: SendForm
  onSent?: (count: number) => void
  outbox?: FormOutbox
}

/** Sends the waiting forms whenever that may work, whatever screen is open. Gives the function that ends it. */
export function startFormOutboxSync({
  online,
  send,
  onSent,
  outbox = getFormOutbox(),
}: FormOutboxSyncOptions): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let triesInVain = 0
  let pausedUntil = 0

  const waiting = () => outbox.list().filter((entry) => !isGivenUp(entry)).length

  function retryIn(delay: number) {
    clearTimeout(timer)
    timer = setTimeout(() => {
      pausedUntil = 0
      void pass()
    }, delay)
  }

  async function pass() {
    if (!online() || outbox.count() === 0 || Date.now() < pausedUntil) return
    try {
      const before = waiting()
      const { sent, offline } = await outbox.flush(send)
      if (sent > 0) onSent?.(sent)
      if (waiting() === 0) return
      triesInVain = waiting() < before ? 0 : triesInVain + 1
      const delay = offline
        ? Math.min(FIRST_RETRY_MS * 2 ** triesInVain, LAST_RETRY_MS)
        : Math.min(MINUTE_MS * 2 ** triesInVain, LONGEST_PAUSE_MS)
      if (!offline) pausedUntil = Date.now() + delay
      retryIn(delay)
    } catch (error) {
      reportFault(error)
    }
  }

  const sources = [
    watch(
      online,
      (isOnline) => {
        if (!isOnline) return
        pausedUntil = 0
        void pass()
      },
      { immediate: true },
    ),
    onFlushOccasion(pass),
    // A time-out puts a form here while the device believes it is online.
    watch(waiting, (now, before) => now > before && retryIn(FIRST_RETRY_MS)),
  ]

  return () => {
    clearTimeout(timer)
    for (const end of sources) end()
  }
}

export const formSentText = (count: number) =>
  count === 1
    ? 'Ein Formular von unterwegs ist jetzt eingereicht.'
    : `${count} Formulare von unterwegs sind jetzt eingereicht.`
