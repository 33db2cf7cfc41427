import { formatIsoDate } from '@vandrel/shared'
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { bauApi } from '@/api/tables/bauApi'
import { useAction } from '@/design/states/useAction'
import { networkOnline, onAppResume, onNetworkChange } from '@/platform/network'
import { useToast } from '@/stores/toasts'
import { mergedNote, saveDay } from './diary/saveDay'
import { bauOutbox, isExhausted, type BauOutboxEntry } from './offline/bauOutbox'

async function sendEntry(entry: BauOutboxEntry) {
  if (entry.kind === 'defect') return bauApi.createDefect(entry.caseId, entry.body)
  const { isMerged } = await saveDay(entry.caseId, entry.date, entry.body, entry)
  if (isMerged) useToast().info(mergedNote(`das Bautagebuch vom ${formatIsoDate(entry.date)}`))
}

/** The outbox of the building sites while a project's tab is open: it is sent when that may work. */
export function useBauOutbox(caseId: () => string, onSent: () => void) {
  const toast = useToast()
  const outbox = bauOutbox()
  const online = ref(networkOnline())

  /** Of this project. */
  const pending = shallowRef<BauOutboxEntry[]>([])
  const checkPending = () => void (pending.value = outbox.pending(caseId()))
  watch(caseId, checkPending, { immediate: true })

  const { busy: flushing, run: flush } = useAction(async () => {
    if (outbox.list().length === 0) return
    const { sent, failed } = await outbox.flush(sendEntry)
    checkPending()
    if (sent > 0) {
      toast.success(
        sent === 1
          ? 'Offline Erfasstes ist angekommen.'
          : `${sent} offline erfasste Einträge sind angekommen.`,
      )
      onSent()
    }
    if (failed > 0) toast.error('Ein Eintrag ließ sich nicht senden – öffne ihn und speichere noch einmal.')
  })

  void flush()
  const sources = [
    onNetworkChange((isOnline) => {
      online.value = isOnline
      if (isOnline) void flush()
    }),
    // Refused entries stay, so each return to the app would complain of them anew.
    onAppResume(() => {
      if (online.value && !outbox.list().every(isExhausted)) void flush()
    }),
  ]
  onScopeDispose(() => sources.forEach((release) => release()))

  return { outbox, online, pending, checkPending, flushing, flush }
}
