/*
 * Drives the file picker on fake timers and plays the browser's part: it finds the picker's file
 * inputs in the document and dispatches cancel on them, or focus on the window.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useFilePicker } from './useFilePicker'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const inputs = () => [...document.querySelectorAll<HTMLInputElement>('input[type=file]')]

it('shares one chooser between two presses, and gives nothing when it is cancelled', async () => {
  const { open, picking } = useFilePicker()
  const files = open()
  expect(open()).toBe(files)
  expect(inputs()).toHaveLength(1)
  inputs()[0]!.dispatchEvent(new Event('cancel'))
  expect(await files).toEqual([])
  expect([picking.value, inputs()]).toEqual([false, []])
})

it('lets go of a chooser that was closed in silence: for a new one, or in the end', async () => {
  const { open, picking } = useFilePicker()
  const closeInSilence = () => {
    // The picker adds its focus listener in a timer without delay, so that one must run before the
    // event is sent.
    vi.advanceTimersByTime(1)
    window.dispatchEvent(new Event('focus'))
    // Ends the silence after the focus: picking turns false, but the input stays and its promise
    // is still open.
    vi.advanceTimersByTime(1000)
  }
  const first = open()
  closeInSilence()
  expect(picking.value).toBe(false)

  const second = open()
  expect(await first).toEqual([])
  expect([picking.value, inputs().length]).toEqual([true, 1])
  closeInSilence()
  // Passes the further 120 seconds after which a silent chooser gives up, with an empty list and
  // its input removed.
  vi.runAllTimers()
  expect(await second).toEqual([])
  expect(inputs()).toEqual([])
})
