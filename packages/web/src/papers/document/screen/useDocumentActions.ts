/*
 * Gives the document screen its four actions: share, download, confirm and reprocess. Sharing and
 * downloading first ask for the newest detail within a time limit and fall back to the one on
 * screen. `onShown` wraps each action, so it works on the document shown at the moment of the
 * press.
 */
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { reactive, type Ref } from 'vue'
import { isApiError } from '@/api/errors'
import { useAction } from '@/design/states/useAction'
import { loadDocumentFile } from '@/offline/documentFiles'
import { fileDocument } from '@/papers/widgets/filing/fileDocument'
import { ignoring } from '@/platform/failures'
import { shareFile } from '@/platform/share'
import { useDocumentsStore } from '@/stores/documents'
import { useToast } from '@/stores/toasts'
import { handOutFile, noteHandedOut } from '../latestFile'

const DOWNLOAD_WAITS_MS = 3000
/** Phones open their share sheet only shortly after the tap. */
const SHARE_WAITS_MS = 1000

/** What one press does to the whole document. Each action has `run` and `busy`. */
export function useDocumentActions(doc: Readonly<Ref<DocumentDetail | null>>) {
  const documents = useDocumentsStore()
  const toast = useToast()

  /** A colleague may have signed it since. On a bad line, what is shown counts. */
  async function newestOf(shown: DocumentDetail, waitsMs: number) {
    const options = { force: true, signal: AbortSignal.timeout(waitsMs) }
    // `force` asks anew even if the store has the detail. An ignored failure leaves undefined
    // here, and `shown` takes its place.
    return (await documents.loadDetail(shown.id, options).catch(ignoring(isApiError))) ?? shown
  }

  async function share(shown: DocumentDetail) {
    const newest = await newestOf(shown, SHARE_WAITS_MS)
    const { id, sha256, fileName, mime, title } = newest
    // Id, checksum, name and type all come from `newest`, so new bytes never go out under an old
    // name.
    const file = new File([await loadDocumentFile(id, sha256)], fileName, { type: mime })
    const outcome = await shareFile(file, { title })
    // Returns before the note, so a share that was called off is not recorded as handed out.
    if (outcome === 'cancelled') return
    await noteHandedOut(newest, outcome)
    if (outcome === 'downloaded') toast.info('Teilen geht hier nicht – ich habe die Datei heruntergeladen.')
  }

  const download = async (shown: DocumentDetail) => handOutFile(await newestOf(shown, DOWNLOAD_WAITS_MS))

  async function reprocess({ id }: DocumentDetail) {
    await documents.reprocess(id)
    toast.info('Ich lese das Dokument noch einmal.')
  }

  // Reads `doc.value` on the press, not at setup, and does nothing while it is null. `reactive`
  // unwraps the refs that `useAction` hands back.
  const onShown = (work: (doc: DocumentDetail) => Promise<void>) =>
    reactive(useAction(async () => doc.value && work(doc.value)))

  return {
    share: onShown(share),
    download: onShown(download),
    confirm: onShown(({ id }) => fileDocument(id)),
    reprocess: onShown(reprocess),
  }
}
