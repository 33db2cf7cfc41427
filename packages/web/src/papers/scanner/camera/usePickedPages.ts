import { onScopeDispose, ref } from 'vue'
import { isNative } from '@/platform/environment'
import { pickFiles } from '@/platform/files'
import { PHOTO_ACCEPT, pickFromGallery, takePhoto } from '@/platform/photos'
import { toastError, useToast } from '@/stores/toasts'
import { fullMessage } from '../pages/pageDraft'
import type { ScanSession } from '../pages/scanPages'

/** Pages that don't come from the live picture: from the gallery, the file chooser or the phone's own camera. */
export function usePickedPages(session: ScanSession, isPaused: () => boolean) {
  const isShooting = ref(false)
  let lastAdding: Promise<unknown> = Promise.resolve()
  let isClosed = false
  onScopeDispose(() => (isClosed = true))

  async function addInOrder(files: File[]) {
    if (isClosed) return // the session has ended; the files are still where they were picked
    let leftOut = 0
    for (const original of files) {
      lastAdding = lastAdding.then(async () => {
        if (!(await session.add({ original }))) leftOut += 1
      })
    }
    await lastAdding
    if (leftOut === 0) return
    const photos = leftOut === 1 ? 'Ein Foto ist' : `${leftOut} Fotos sind`
    useToast().error(`${photos} nicht dabei: ${fullMessage(session.most)}`)
  }

  async function pick(choose: () => Promise<File[]>) {
    if (isPaused()) return
    await choose().then(addInOrder, toastError)
  }

  /** The shell's camera covers the app, so the dialog can't be closed or sent meanwhile. */
  async function shootWithShell() {
    if (isShooting.value || isPaused() || session.full.value) return
    isShooting.value = true
    const photo = await takePhoto().catch(() => void useToast().error('Die Kamera ließ sich nicht öffnen.'))
    if (photo) await addInOrder([photo])
    isShooting.value = false
  }

  return {
    isShooting,
    shootWithShell,
    shootWithChooser: () =>
      pick(() => pickFiles({ accept: 'image/*', multiple: false, capture: 'environment' })),
    fromGallery: () => pick(isNative ? pickFromGallery : () => pickFiles({ accept: PHOTO_ACCEPT })),
    /** Ends when all that was picked has become pages. */
    whenIdle: () => lastAdding,
  }
}
