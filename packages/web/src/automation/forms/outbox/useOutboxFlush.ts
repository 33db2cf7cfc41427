import { watch } from 'vue'
import { useOfflineStore } from '@/stores/offline'
import { getFormOutbox, type FormFlushResult } from './formOutbox'
import { flushForms } from './formOutboxSync'

/** Sends the waiting forms when the screen opens and when the network returns, and tells what went out. */
export function useOutboxFlush(onResult?: (result: FormFlushResult) => void) {
  const offline = useOfflineStore()
  const outbox = getFormOutbox()

  async function flush() {
    if (offline.online && outbox.count() > 0) onResult?.(await flushForms())
  }
  watch(
    () => offline.online,
    (isOnline) => isOnline && void flush(),
  )
  return { outbox, flush }
}
