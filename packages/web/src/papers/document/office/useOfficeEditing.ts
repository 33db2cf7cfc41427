/*
 * Leads an Office file through reservation, download, editing outside the app and upload as a new
 * version, with a preview beside it. A download by someone who may write reserves the document
 * first and then hands out the latest file; an upload asks before it covers a version the user
 * hasn't seen, and then clears the reservation. Since the page can change documents during any
 * wait, shared state is set only while `isShown()` holds.
 */
import { DOCX_MIME } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { OfficePreviewContent } from '@vandrel/shared/wire/office'
import { computed, ref, shallowRef, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { dmsApi } from '@/api/tables/dmsApi'
import { docRecordApi } from '@/api/tables/docRecordApi'
import { officeApi } from '@/api/tables/officeApi'
import { useActions } from '@/design/states/useAction'
import { ignoring, rethrowUnless } from '@/platform/failures'
import { pickFiles } from '@/platform/files'
import { toastError, useToast } from '@/stores/toasts'
import { handOutFile, latestFile, mayUploadOver } from '../latestFile'

export type OfficeDocument = Pick<DocumentDetail, 'id' | 'mime' | 'sha256' | 'fileName'>

/** Checks the document out; true also when the user held it already. A refusal is told, but stops nothing. */
async function reserve(id: string, note: string) {
  try {
    await dmsApi.checkOut(id, note)
    return true
  } catch (refusal) {
    rethrowUnless(refusal, isApiError)
    // A refusal may just mean that the user is already the holder, so the state is looked up. If
    // that brings nothing, the original refusal is told.
    const state = await dmsApi.checkout(id).catch(ignoring(isApiError))
    if (state?.checkout?.mine) return true
    toastError(refusal)
    return false
  }
}

/** The way of a Word or Excel file out of the app and back in as its next version. */
export function useOfficeEditing(doc: () => OfficeDocument, canWrite: () => boolean, onChanged: () => void) {
  const toast = useToast()
  const { run, isRunning } = useActions<'download' | 'upload' | 'preview'>(() => doc().id)
  const isReserved = ref(false)
  const isPreviewOpen = ref(false)
  const preview = shallowRef<OfficePreviewContent | null>(null)

  const isWord = computed(() => doc().mime === DOCX_MIME)
  const program = computed(() => (isWord.value ? 'Word' : 'Excel'))
  const heading = computed(() => `In ${program.value} bearbeiten`)

  function dropPreview() {
    preview.value = null
    isPreviewOpen.value = false
  }
  // A preview belongs to one file, so a new hash drops it too. The reservation belongs to the
  // document and falls only with its id.
  watch([() => doc().id, () => doc().sha256], dropPreview)
  watch(
    () => doc().id,
    () => (isReserved.value = false),
  )

  const download = () =>
    run('download', async (isShown) => {
      // Read once, because `doc()` may return another document after the awaits below.
      const shown = doc()
      const { id } = shown
      const hint = `Heruntergeladen und für Dich reserviert. Öffne die Datei in ${program.value}, speichere sie und lade sie hier wieder hoch.`
      // Without write access nothing is reserved, and the file handed out is the one on screen.
      const isMine = canWrite() && (await reserve(id, heading.value))
      if (isShown()) isReserved.value = isMine
      try {
        // Edits made in an older file would undo a colleague's.
        await handOutFile(isMine ? await latestFile(shown) : shown)
        if (isMine) toast.info(hint)
      } finally {
        if (isShown()) onChanged() // the reservation holds, also when the file didn't come
      }
    })

  async function upload() {
    // A copy of what was on screen before the picker opened: `mayUploadOver` has to compare with
    // that file, not with one that arrived meanwhile.
    const seen = { ...doc() }
    const { id, mime } = seen
    const [file] = await pickFiles({ accept: `${isWord.value ? '.docx' : '.xlsx'},${mime}`, multiple: false })
    // Nothing is sent if the picker was cancelled or the page has moved to another document, which
    // the file wasn't meant for.
    if (!file || id !== doc().id) return
    await run('upload', async (isShown) => {
      if (!(await mayUploadOver(seen))) return
      const { current } = await docRecordApi.uploadVersion(id, file, `In ${program.value} bearbeitet`)
      toast.success(`Gespeichert als Fassung ${current}. Die Reservierung ist wieder frei.`)
      // The success is told even after the user has moved on; the state below belongs to the
      // document on screen.
      if (!isShown()) return
      isReserved.value = false
      dropPreview()
      onChanged()
    })
  }

  const togglePreview = () =>
    run('preview', async (isShown) => {
      isPreviewOpen.value = !isPreviewOpen.value
      // Closing needs no request, and content once loaded is reused until `dropPreview` clears it.
      if (!isPreviewOpen.value || preview.value) return
      try {
        const content = await officeApi.preview(doc().id)
        if (isShown() && isPreviewOpen.value) preview.value = content
      } catch (failure) {
        // Closes the panel again, so that it doesn't stay open empty and the next toggle makes a
        // new request.
        if (isShown()) isPreviewOpen.value = false
        throw failure
      }
    })

  return {
    isWord,
    program,
    heading,
    isReserved,
    isPreviewOpen,
    preview,
    isRunning,
    download,
    upload,
    togglePreview,
  }
}
