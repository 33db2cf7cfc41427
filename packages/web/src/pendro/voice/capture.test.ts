/*
 * Runs dictations and voice messages against a fake microphone and a fake clock, and checks error
 * codes, limits and what is left of the recording. The two differ at their limit:
 * `startVoiceRecording` tells its caller and records on, while `VoiceRecorder` ends by itself.
 * Many tests also check that the microphone is off, and some that no timer is left.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { fakeMicrophone } from '@/testing/fakeVoiceDevices'
import { lateAnswer } from '@/testing/lateAnswer'
import { startVoiceRecording } from './capture'
import { VoiceRecorder } from './voiceRecorder'

// Months count from zero, so 2 is March, as in the file name `20260305-1405` below.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 5, 14, 5, 9) }))
afterEach(() => vi.useRealTimers())

describe.each([
  ['a dictation', () => startVoiceRecording()],
  ['a voice message', () => new VoiceRecorder().start()],
])('%s', (_kind, start) => {
  it.each([
    ['NotAllowedError', 'denied'],
    ['NotFoundError', 'no-device'],
    ['NotReadableError', 'failed'],
  ])('reports %s as %s', async (name, code) => {
    fakeMicrophone().getUserMedia.mockRejectedValue(new DOMException('', name))
    await expect(start()).rejects.toMatchObject({ code })
  })

  it('lets go of the microphone when the recorder refuses', async () => {
    const { Recorder, isOn } = fakeMicrophone()
    // Access is granted by then, so the failure must still close the stream.
    Recorder.prototype.start = () => {
      throw new DOMException('', 'NotSupportedError')
    }
    await expect(start()).rejects.toMatchObject({ code: 'failed' })
    expect([isOn(), vi.getTimerCount()]).toEqual([false, 0])
  })
})

it('tells the limit of a dictation once, and keeps what was stopped before it was cancelled', async () => {
  const microphone = fakeMicrophone(['audio/mp4'])
  const onAutoStop = vi.fn()
  const recording = await startVoiceRecording({ onAutoStop })
  // Well past the default limit of 120,000 ms, the notice has come once and the microphone is
  // still on, since stopping is the caller's part.
  vi.advanceTimersByTime(300_000)
  expect([onAutoStop.mock.calls.length, microphone.isOn()]).toEqual([1, true])

  const stopped = recording.stop()
  // `stop` has marked the recording as stopped, so this `cancel` returns without discarding it.
  recording.cancel()
  expect(await stopped).toMatchObject({ type: 'audio/mp4', size: 5 })
  expect(microphone.isOn()).toBe(false)
})

it.each([
  [['audio/webm;codecs=opus'], 'audio/webm', 'webm'],
  [['audio/mp4'], 'audio/mp4', 'm4a'],
  [[], 'audio/webm', 'webm'],
])('ends a voice message in %j at its limit', async (types, mime, ending) => {
  const microphone = fakeMicrophone(types)
  const onEnd = vi.fn()
  const recorder = new VoiceRecorder({ maxMs: 2000, onEnd })
  await recorder.start()
  // The clock runs to 9000 ms, yet the duration stays at the limit of 2000.
  await vi.advanceTimersByTimeAsync(9000)
  expect([onEnd.mock.calls.length, microphone.isOn(), vi.getTimerCount()]).toEqual([1, false, 0])
  expect(await recorder.stop()).toMatchObject({
    blob: { type: mime, size: 5 },
    durationMs: 2000,
    fileName: `sprachnachricht-20260305-1405.${ending}`,
    peaks: Array(36).fill(0.12),
  })
})

it('tells when the microphone is unplugged, and keeps what was said until then', async () => {
  const { Recorder, isOn } = fakeMicrophone()
  let unplug = () => {}
  // Each start binds `unplug` to its own recorder, so the second call below ends the dictation,
  // not the voice message.
  Recorder.prototype.start = function () {
    this.state = 'recording'
    unplug = () => this.stop()
  }
  const onEnd = vi.fn()
  const recorder = new VoiceRecorder({ onEnd })
  await recorder.start()
  await vi.advanceTimersByTimeAsync(3000)
  unplug()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([onEnd.mock.calls.length, isOn()]).toEqual([1, false])
  expect(await recorder.stop()).toMatchObject({ blob: { size: 5 }, durationMs: 3000 })

  const onAutoStop = vi.fn()
  const dictation = await startVoiceRecording({ onAutoStop })
  unplug()
  // The end of the recorder has cleared the limit, or `onAutoStop` would be called a second time
  // here.
  await vi.advanceTimersByTimeAsync(300_000)
  expect([onAutoStop.mock.calls.length, isOn()]).toEqual([1, false])
  expect(await dictation.stop()).toMatchObject({ size: 5 })
})

it('gives an empty voice message after a cancel, and after a stop during the permission', async () => {
  const microphone = fakeMicrophone()
  const onEnd = vi.fn()
  const recorder = new VoiceRecorder({ onEnd })
  const empty = { blob: { size: 0 }, durationMs: 0 }
  await recorder.start()
  recorder.cancel()
  expect(await recorder.stop()).toMatchObject(empty)
  expect(onEnd).not.toHaveBeenCalled()

  const permission = lateAnswer<ReturnType<typeof microphone.grant>>()
  microphone.getUserMedia.mockReturnValue(permission.promise)
  // Not awaited, because it hangs on the permission that is given further down. `stop` comes first
  // and answers with an empty recording; the late stream must then be closed and the start
  // rejected as cancelled.
  const started = recorder.start()
  expect(await recorder.stop()).toMatchObject(empty)
  permission.give(microphone.grant())
  await expect(started).rejects.toMatchObject({ code: 'cancelled' })
  expect(microphone.isOn()).toBe(false)
})
