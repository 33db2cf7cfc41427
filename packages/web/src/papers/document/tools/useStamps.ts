import { formatIsoDate, isPaid } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DocumentStamp, StampKind } from '@vandrel/shared/wire/documentTools'
import { ref, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { filingApi } from '@/api/tables/filingApi'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { optimistic } from '@/api/optimistic'
import { attempt, useActions } from '@/design/states/useAction'
import { ignoring } from '@/platform/failures'
import { downloadBlob } from '@/platform/share'
import { useAuthStore } from '@/stores/auth'
import { confirm } from '@/stores/confirm'
import { useToast } from '@/stores/toasts'

export const STAMP_KINDS: readonly { kind: StampKind; label: string; icon: string }[] = [
  { kind: 'received', label: 'Eingegangen am', icon: 'inbox' },
  { kind: 'checked', label: 'Sachlich geprüft', icon: 'clipboard-check' },
  { kind: 'paid', label: 'Bezahlt', icon: 'wallet' },
]

/** "5.3.2026" */
const spokenDay = (isoDay: string) => isoDay.split('-').map(Number).reverse().join('.')

/**
 * The stamps of the document shown. They lie beside its file and are only burnt into the stamped download. The document
 * changes with them: "Bezahlt" also marks its bill as paid.
 */
export function useStamps(
  doc: () => Pick<DocumentDetail, 'id' | 'title' | 'sha256' | 'receivedAt' | 'tags'>,
  onChanged: () => void,
) {
  const auth = useAuthStore()
  const stamps = ref<DocumentStamp[]>([])
  const { run, isRunning } = useActions(() => doc().id)
  const { data, loading, error, reload } = useAsyncLoad((signal) => filingApi.stamps(doc().id, signal), {
    key: () => doc().id,
  })

  watch(data, (answer) => answer && (stamps.value = answer.items))
  watch([() => doc().id, () => doc().sha256, () => doc().receivedAt], ([id], [formerId]) => {
    if (id !== formerId) stamps.value = []
    else void reload() // stamps go with a page that was moved, and tell a corrected day of receipt
  })

  const without = (id: string) => stamps.value.filter((stamp) => stamp.id !== id)

  const add = (kind: StampKind) =>
    run(kind, async (isShown) => {
      const [{ id }, known] = [doc(), stamps.value]
      // Whoever stamps a bill that a colleague has marked as paid meanwhile may have paid it a second time.
      const isShownOpen = kind === 'paid' && !isPaid(doc())
      const found = isShownOpen && (await api.documents.get(id).catch(ignoring(isApiError)))
      const stamp = await filingApi.addStamp(id, { kind }, known, auth.user?.name)
      const before = found && isPaid(found) ? ' Als bezahlt war es inzwischen schon markiert.' : ''
      useToast().success(
        `Gestempelt: ${stamp.label} ${spokenDay(stamp.date)}. Das Original bleibt unverändert.${before}`,
      )
      if (!isShown()) return
      stamps.value = [...without(stamp.id), stamp]
      onChanged()
      if (loading.value) void reload() // the list on its way is older than this stamp
    })

  /** Set again, it would bear today's date and another name. */
  async function remove(id: string) {
    const [{ id: documentId }, stamp] = [doc(), stamps.value.find((one) => one.id === id)]
    if (!stamp) return
    const opened = stamp.kind === 'paid' ? ' Die Rechnung kann danach wieder als offen gelten.' : ''
    const isMeant = await confirm({
      title: 'Stempel entfernen?',
      text: `„${stamp.label} ${formatIsoDate(stamp.date)}“ von ${stamp.byName} lässt sich nicht zurückholen.${opened}`,
      confirmLabel: 'Ja, entfernen',
      danger: true,
    })
    if (!isMeant || doc().id !== documentId) return
    await run(id, async (isShown) => {
      await filingApi.removeStamp(documentId, id)
      if (!isShown()) return
      stamps.value = without(id)
      onChanged()
    })
  }

  /** The stamp stays where it was dropped, and goes back if the server refuses. */
  const move = (id: string, x: number, y: number, page: number) =>
    attempt(async () => {
      const stamp = stamps.value.find((one) => one.id === id)
      if (!stamp) return
      const moved = await optimistic(
        (set) => set(stamp, { x, y, page }),
        () => filingApi.moveStamp(doc().id, id, { x, y, page }),
      )
      const wasMovedAgain = stamp.x !== x || stamp.y !== y
      if (!wasMovedAgain) Object.assign(stamp, moved)
    })

  const download = () =>
    run('download', async () => {
      const { id, title } = doc()
      downloadBlob(await filingApi.stampedBlob(id), `${title} (mit Stempeln).pdf`)
    })

  return { stamps, error, reload, isRunning, add, remove, move, download }
}
