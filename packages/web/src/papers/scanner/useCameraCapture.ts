import { onScopeDispose, ref, shallowRef, type Component } from 'vue'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { pickFiles, type PickOptions } from '@/platform/files'
import { takePhoto } from '@/platform/photos'

export { pickFromGallery as pickGalleryPhotos } from '@/platform/photos'

/** Files of any kind, for a message or a form. */
export const pickAttachmentFiles = ({ accept = '*/*', multiple = true }: PickOptions = {}) =>
  pickFiles({ accept, multiple })

/**
 * Pages from the document camera, for a screen that attaches them. While `open` is set, the screen shows `component`
 * with the mode `pick` and `most`, and hands its events to `done` and `close`.
 */
export function useCameraCapture() {
  const component = shallowRef<Component>()
  const open = ref(false)
  const most = ref<number>()
  let answer: ((files: File[]) => void) | undefined
  let isGone = false

  function done(result?: { files?: File[] }) {
    answer?.(result?.files ?? [])
    answer = undefined
    open.value = false
  }
  const close = () => done()

  /** At most so many pages. Where the dialog can't be fetched, one plain photo has to do. */
  async function capture(room?: number): Promise<File[]> {
    most.value = room
    component.value ??= (await import('./CameraDialog.vue').catch(ignoring(isLoadFailure)))?.default
    if (isGone) return []
    if (!component.value) return [await takePhoto()].filter((photo) => photo !== null)
    close()
    open.value = true
    return new Promise((resolve) => (answer = resolve))
  }

  onScopeDispose(() => {
    isGone = true
    close()
  })

  return { component, open, most, capture, done, close }
}
