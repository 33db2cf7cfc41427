/*
 * Checks that no `capture` is left waiting: a second capture, a finished dialog and a stopped
 * scope each settle the open one.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useCameraCapture } from './useCameraCapture'

vi.mock('./CameraDialog.vue', () => ({ default: {} }))

it('answers every capture: with the pages, or empty when another follows or the screen goes', async () => {
  const screen = effectScope()
  const camera = screen.run(useCameraCapture)!
  const files = [new File([], 'seite.jpg')]

  const replaced = camera.capture()
  await vi.waitUntil(() => camera.open.value)
  // The component is loaded by now, so `capture` reaches its promise without a pause and `done`
  // can follow at once.
  const taken = camera.capture()
  camera.done({ files })
  const left = camera.capture()
  screen.stop()
  expect(await Promise.all([replaced, taken, left])).toEqual([[], files, []])
  expect(camera.open.value).toBe(false)
})
