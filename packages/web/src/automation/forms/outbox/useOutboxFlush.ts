import { watch } from 'vue'
import { useOfflineStore } from '@/stores/offline'
import { useToast } from '@/stores/toasts'
import { getFormOutbox, type FormFlushResult } from './formOutbox'
import { formSentText } from './formOutboxSync'
import { sendWaitingForm } from './handIn'

/** Sends the waiting forms when the screen opens and when the network returns, and tells what went out. */
export function useOutboxFlush(onResult?: (result: FormFlushResult) => void) {
  const offline = useOfflineStore()
  const outbox = getFormOutbox()

  async function flush() {
    if (!offline.online || outbox.count() === 0) return
    const result = await outbox.flush(sendWaitingForm)
    if (result.sent > 0) useToast().success(formSentText(result.sent))
    onResult?.(result)
  }
  watch(
    () => offline.online,
    (isOnline) => isOnline && void flush(),
  )
  return { outbox, flush }
}
