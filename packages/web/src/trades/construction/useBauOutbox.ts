import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useAction } from '@/design/states/useAction'
import { networkOnline, onNetworkChange } from '@/platform/network'
import { flushSites, siteFlushes } from './flushSites'
import { bauOutbox, type BauOutboxEntry } from './offline/bauOutbox'

/** What waits of a project while its tab is open. The app sends it by itself, whatever screen is open. */
export function useBauOutbox(caseId: () => string, onSent: () => void) {
  const outbox = bauOutbox()
  const online = ref(networkOnline())

  /** Of this project. */
  const pending = shallowRef<BauOutboxEntry[]>([])
  const checkPending = () => void (pending.value = outbox.pending(caseId()))
  watch(caseId, checkPending, { immediate: true })
  watch(siteFlushes, () => {
    const before = pending.value.length
    checkPending()
    if (pending.value.length < before) onSent()
  })

  const { busy: flushing, run: flush } = useAction(flushSites)
  void flush() // also tells of what was refused for good
  onScopeDispose(onNetworkChange((isOnline) => (online.value = isOnline)))

  return { outbox, online, pending, checkPending, flushing, flush }
}
