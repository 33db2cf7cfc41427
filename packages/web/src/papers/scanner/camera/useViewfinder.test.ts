/*
 * Runs the real viewfinder, detector and page session over a drawn sheet, with photo taking and
 * checking mocked and time faked. A frame is analysed 160 ms after the last, and the first has
 * nothing to compare with, so six steady ones after it put the shot at 7 × 160 = 1120 ms. The
 * waits in the tests are built around that moment.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { useToast } from '@/stores/toasts'
import { drawPicture } from '@/testing/pictures'
import { scanPages } from '../pages/scanPages'
import { inlineImageProcessor } from '../worker/imageProcessor'
import { checkPhoto, grabCameraPhoto, type CameraPhoto } from './cameraPhoto'
import { CAPTURE_MESSAGES } from './captureState'
import { useViewfinder } from './useViewfinder'

vi.mock('../image/conversions', async (original) => ({
  ...(await original<object>()),
  // The preview is a bare object without pixels. The same picture each time means no motion and no
  // drift.
  grabVideoFrame: () => drawPicture(32, 18, (x, y) => (x > 6 && x < 26 && y > 2 && y < 15 ? 230 : 60)),
}))
// sameAspect stays real, since the outline cases depend on it.
vi.mock('./cameraPhoto', async (original) => ({
  ...(await original<object>()),
  grabCameraPhoto: vi.fn(),
  checkPhoto: vi.fn(),
}))

const still = (width = 1600, height = 900): CameraPhoto => ({
  blob: new Blob(['photo']),
  width,
  height,
  via: 'photo',
})
const BLURRED = { sharp: false, hints: [], quad: null }
/**
 * The async form lets promises settle between timers; the next pass is planned only after the last
 * one has ended.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

function openViewfinder() {
  const session = scanPages({ processor: inlineImageProcessor(), drafts: null, canProcess: false })
  const preview = shallowRef({ videoWidth: 1920, videoHeight: 1080 } as HTMLVideoElement)
  const track = shallowRef<MediaStreamTrack | null>(null)
  const scope = effectScope()
  const finder = scope.run(() => useViewfinder({ preview, track, session, isPaused: () => false }))!
  // Set after the viewfinder has begun to watch it, because the change from null starts the frame
  // loop.
  track.value = {} as MediaStreamTrack
  return { ...finder, session, pages: session.pages, close: () => scope.stop() }
}

beforeEach(() => {
  vi.useFakeTimers()
  // The reset also clears the recorded calls, which the test of a full session relies on.
  vi.mocked(grabCameraPhoto).mockReset().mockResolvedValue(still())
  vi.mocked(checkPhoto).mockResolvedValue({ sharp: true, hints: [], quad: null })
})
afterEach(() => {
  for (const { id } of [...useToast().toasts]) useToast().dismiss(id)
  vi.useRealTimers()
})

it.each([
  ['gives a photo of the same shape the outline of the preview', still(1600, 900), true],
  ['gives a photo of another shape none', still(1600, 1200), false],
])('shoots a still sheet once, and %s', async (_case, photo, autoQuad) => {
  vi.mocked(grabCameraPhoto).mockResolvedValue(photo)
  const { pages, capture } = openViewfinder()
  await pass(1000)
  expect(capture.value.phase).toBe('locking')
  await pass(200)
  expect(capture.value).toMatchObject({ phase: 'kept', message: CAPTURE_MESSAGES.kept })
  // The sheet still lies there for dozens of frames, yet the cooldown allows no second page.
  await pass(10_000)
  expect(pages.value).toMatchObject([{ autoQuad }])
  expect(capture.value).toMatchObject({ phase: 'searching', message: null })
})

it('only locks on while auto is off, and takes a double press as one', async () => {
  const { isAuto, capture, steadiness, pages, shoot } = openViewfinder()
  isAuto.value = false
  // Six frames have run by 1020 ms, five of them steady; the seventh would shoot if auto were on.
  await pass(7 * 160 - 100)
  expect(steadiness.value).toBe(5 / 6)
  await pass(100)
  expect(capture.value).toMatchObject({ phase: 'locking', progress: 0 })
  expect(pages.value).toEqual([])

  await Promise.all([shoot(), shoot()])
  expect(pages.value).toHaveLength(1)
})

it('shoots a blurred page twice more, then keeps it', async () => {
  vi.mocked(checkPhoto).mockResolvedValue(BLURRED)
  const { capture, pages } = openViewfinder()
  // Shots fall at 1120 and 1570 ms, both blurred; the third at 2020 ms is kept.
  await pass(1200 + 450)
  expect(capture.value).toMatchObject({ phase: 'retry', retries: 2 })
  await pass(450)
  expect(capture.value.message).toBe(CAPTURE_MESSAGES.blurryKept)
  expect(pages.value).toMatchObject([{ hints: ['blurry'] }])
})

it('announces no shot when there is no room for another page', async () => {
  const { session, capture } = openViewfinder()
  while (!session.full.value) await session.add({ original: new Blob() })
  // The detector's capture at 1120 ms passes as holding; after that its cooldown leads the phase
  // back to searching.
  await pass(3000)
  expect(capture.value.phase).toBe('searching')
  expect(grabCameraPhoto).not.toHaveBeenCalled()
})

it('says so when the camera gives no photo, and is ready again', async () => {
  vi.mocked(grabCameraPhoto).mockResolvedValue(null)
  const { isShooting } = openViewfinder()
  await pass(1200)
  expect(useToast().toasts).toMatchObject([{ text: 'Das Foto ging nicht – versuch es noch einmal.' }])
  expect(isShooting.value).toBe(false)
})

it.each([
  ['keeps a photo that was already taken, even a blurred one', still(), 1],
  ['is silent about one that did not come about', null, 0],
])('ends with the dialog, but %s', async (_case, photo, pageCount) => {
  vi.mocked(checkPhoto).mockResolvedValue(BLURRED)
  // The wait starts here, not at the shot: the photo arrives at 1500 ms, after the scope has ended
  // at 1200 ms.
  vi.mocked(grabCameraPhoto).mockReturnValue(new Promise((resolve) => setTimeout(resolve, 1500, photo)))
  const { pages, close } = openViewfinder()
  await pass(1200)
  close()
  await pass(400)

  expect(pages.value).toHaveLength(pageCount)
  expect(useToast().toasts).toEqual([])
  expect(vi.getTimerCount()).toBe(0)
})
