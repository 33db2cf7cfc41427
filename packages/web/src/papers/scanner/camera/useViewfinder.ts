import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { hapticTap } from '@/platform/haptics'
import { prefersReducedMotion } from '@/platform/environment'
import { useToast } from '@/stores/toasts'
import type { Size } from '../image/pixels'
import type { Quad } from '../image/quad'
import type { QualityHint } from '../image/quality'
import type { ScanSession } from '../pages/scanPages'
import { autoCaptureDetector } from './autoCapture'
import { checkPhoto, grabCameraPhoto, sameAspect } from './cameraPhoto'
import { captureReducer, captureVerdict, INITIAL_CAPTURE_STATE, type CaptureEvent } from './captureState'

interface ViewfinderOptions {
  preview: Readonly<Ref<HTMLVideoElement | null>>
  /** Null until the camera is live. */
  track: Readonly<Ref<MediaStreamTrack | null>>
  session: ScanSession
  /** While the user does something else, nothing is searched and nothing is shot. */
  isPaused: () => boolean
}

/** What the last analysed frame showed. */
interface View {
  outline: Quad | null
  hints: QualityHint[]
  size: Size | null
}

const FRAME_SIDE = 360
const FRAME_PAUSE_MS = 160
const FLASH_MS = 140
const RETRY_MS = 450
const KEPT_MS = 900

/** Searches the live picture for a sheet and photographs it: by itself when it lies still, or on `shoot`. */
export function useViewfinder({ preview, track, session, isPaused }: ViewfinderOptions) {
  const detector = autoCaptureDetector()
  const capture = shallowRef(INITIAL_CAPTURE_STATE)
  const view = shallowRef<View>({ outline: null, hints: [], size: null })
  const steadiness = ref(0)
  const isAuto = ref(true)
  const isShooting = ref(false)
  const isFlashing = ref(false)
  const isStill = prefersReducedMotion()
  let lastShot = Promise.resolve()

  const timers = new Set<ReturnType<typeof setTimeout>>()
  let isClosed = false
  function later(delayMs: number, step: () => unknown) {
    if (isClosed) return
    const timer = setTimeout(() => {
      timers.delete(timer)
      step()
    }, delayMs)
    timers.add(timer)
  }
  onScopeDispose(() => {
    isClosed = true
    timers.forEach(clearTimeout)
  })

  const dispatch = (event: CaptureEvent) => (capture.value = captureReducer(capture.value, event))
  const activePreview = () => (isClosed || isPaused() || !track.value ? null : preview.value)
  const canShoot = () => !!activePreview() && !session.full.value

  watch(track, () => later(FRAME_PAUSE_MS, frameTick), { once: true })
  watch(isAuto, detector.reset)

  /** The next pass is planned only when this one has ended, so a slow phone looks less often instead of choking. */
  async function frameTick() {
    const video = activePreview()
    // A frame that can't be read is soon followed by the next.
    if (video) await watchFrame(video).catch(() => {})
    later(FRAME_PAUSE_MS, frameTick)
  }

  async function watchFrame(video: HTMLVideoElement) {
    const size = { width: video.videoWidth, height: video.videoHeight }
    const analysis = await session.processor.watch(video, FRAME_SIDE)
    if (!analysis) return
    const { quad, quality, thumb } = analysis
    view.value = { outline: quad, hints: quality.hints, size }
    const answer = detector.push({ thumb, quad, hints: quality.hints })
    steadiness.value = detector.progress
    if (isShooting.value) return

    // Announcing a shot that can't be taken would leave "Ich prüfe die Schärfe …" standing for ever.
    const isArmed = isAuto.value && canShoot()
    const auto = answer === 'capture' && !isArmed ? 'holding' : answer
    dispatch({ type: 'frame', auto, progress: isArmed ? detector.progress : 0, hasQuad: !!quad })
    if (auto === 'capture') void shoot()
  }

  async function shoot() {
    const video = preview.value
    if (!video || isShooting.value || !canShoot()) return
    isShooting.value = true
    detector.captured()
    dispatch({ type: 'shutter' })
    isFlashing.value = !isStill
    later(FLASH_MS, () => (isFlashing.value = false))
    void hapticTap()
    await (lastShot = takePage(video, view.value).catch(reportFailure))
  }

  async function takePage(video: HTMLVideoElement, seen: View) {
    const photo = await grabCameraPhoto(video, track.value)
    dispatch({ type: 'settled' })
    if (!photo) return reportFailure()

    const check = await checkPhoto(photo.blob, session.processor)
    // Where no second try can follow, a blurred page is better than none.
    const maxRetries = canShoot() ? undefined : 0
    const verdict = captureVerdict(
      check ?? { hints: seen.hints, sharp: true },
      capture.value.retries,
      maxRetries,
    )
    dispatch({ type: 'checked', verdict })
    if (verdict.action === 'retry') return later(RETRY_MS, shootAgain)

    const { blob, width, height } = photo
    const quad = check?.quad ?? (sameAspect(photo, seen.size) ? seen.outline : null)
    await session.add({ original: blob, width, height, quad, hints: verdict.hints })
    isShooting.value = false
    later(KEPT_MS, () => dispatch({ type: 'settled' }))
  }

  function shootAgain() {
    isShooting.value = false
    return shoot()
  }

  function reportFailure() {
    isShooting.value = false
    dispatch({ type: 'failed' })
    if (!isClosed) useToast().error('Das Foto ging nicht – versuch es noch einmal.')
  }

  return {
    capture,
    outline: computed(() => view.value.outline),
    hints: computed(() => view.value.hints),
    steadiness,
    isAuto,
    isShooting,
    isFlashing,
    isStill,
    shoot,
    /** Ends when the photo that is being taken has become a page. */
    whenIdle: () => lastShot,
  }
}
