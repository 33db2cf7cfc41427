/*
 * Runs the camera composable against a fake media device that hands out a new track on each
 * request, so the number of tracks tells how often the camera was opened.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useCameraStream } from './useCameraStream'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('films on once the user is back from another app that has taken the camera', async () => {
  const tracks: EventTarget[] = []
  async function getUserMedia() {
    tracks.push(Object.assign(new EventTarget(), { stop() {}, applyConstraints: async () => {} }))
    // Each stream keeps its own track, even after a later request adds another.
    const own = tracks.slice(-1)
    return { getVideoTracks: () => own, getTracks: () => own }
  }
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  const scope = effectScope()
  const camera = scope.run(() => useCameraStream(ref(null)))!
  await camera.startCamera()

  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  tracks[0]!.dispatchEvent(new Event('ended'))
  await flushPromises()
  expect(tracks).toHaveLength(1)

  visibility.mockReturnValue('visible')
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
  expect(camera.track.value).toBe(tracks[1])

  // The page counts as visible here, so only the ended scope keeps a third track from being
  // opened.
  scope.stop()
  tracks[1]!.dispatchEvent(new Event('ended'))
  await flushPromises()
  expect(tracks).toHaveLength(2)
})
