import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { closeCameraStream, hasCameraSupport, hasTorch, openCameraStream, setTorch } from '@/platform/camera'
import { isNative } from '@/platform/environment'

/** Without a preview, photos come from the phone shell's camera (`native`) or from the file chooser (`fallback`). */
export type CameraState = 'starting' | 'live' | 'native' | 'fallback'

/** Keeps the camera running in `preview`, whichever element that is at the moment, until the scope ends. */
export function useCameraStream(preview: Readonly<Ref<HTMLVideoElement | null>>) {
  const state = ref<CameraState>('starting')
  const stream = shallowRef<MediaStream | null>(null)
  const track = computed(() => stream.value?.getVideoTracks()[0] ?? null)
  const isTorchAvailable = ref(false)
  const isTorchOn = ref(false)
  let isStopped = false

  async function startCamera() {
    if (isStopped) return
    // No camera, or no permission: the stage offers the other ways.
    const opened = hasCameraSupport() ? await openCameraStream().catch(() => null) : null
    if (!opened) {
      state.value = isNative ? 'native' : 'fallback'
      return
    }
    if (isStopped) return closeCameraStream(opened)
    stream.value = opened
    state.value = 'live'
    isTorchOn.value = false
    track.value?.addEventListener('ended', startOnceSeen, { once: true })
    isTorchAvailable.value = !!track.value && hasTorch(track.value)
  }

  /** Another app has taken the camera, as whoever photographs for a message in between does: the picture would stand still. */
  function startOnceSeen() {
    if (document.visibilityState === 'visible') return void startCamera()
    document.addEventListener('visibilitychange', startOnceSeen, { once: true })
  }

  function stopCamera() {
    isStopped = true
    if (stream.value) closeCameraStream(stream.value)
    stream.value = null
  }
  onScopeDispose(stopCamera)

  watch(
    [preview, stream],
    ([video, shown], _before, onCleanup) => {
      if (!video || !shown) return
      video.srcObject = shown
      video.play().catch(() => {}) // refused, or cut short because the preview has gone again
      onCleanup(() => (video.srcObject = null))
    },
    { flush: 'post' },
  )

  async function toggleTorch() {
    if (!track.value) return
    const wanted = !isTorchOn.value
    await setTorch(track.value, wanted).then(
      () => (isTorchOn.value = wanted),
      () => (isTorchAvailable.value = false),
    )
  }

  return { state, track, isTorchAvailable, isTorchOn, startCamera, toggleTorch }
}
