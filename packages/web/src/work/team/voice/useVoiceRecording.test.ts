/*
 * Plays finger movements against the recording composable and checks the mode it ends in and the
 * clips it hands over. `record` replaces the recorder's start and stop, so no microphone is needed
 * and each test decides when the opening succeeds. The composable runs in an effect scope of its
 * own, whose end stands for leaving the screen.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { beginNextSession } from '@/api/session'
import { VoiceRecorder } from '@/pendro/voice/voiceRecorder'
import { lateAnswer } from '@/testing/lateAnswer'
import { useVoiceRecording, type RecorderMode } from './useVoiceRecording'

// Only the clock is faked, so a press can last seconds without waiting; real timers remain for
// flushPromises.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

function record(recordedMs = 2000) {
  const opening = lateAnswer<void>()
  vi.spyOn(VoiceRecorder.prototype, 'start').mockReturnValue(opening.promise)
  vi.spyOn(VoiceRecorder.prototype, 'stop').mockResolvedValue({
    ...{ blob: new Blob(['x']), mime: 'audio/webm', durationMs: recordedMs, fileName: 'x.webm', peaks: [] },
  })
  const mode = ref<RecorderMode>('idle')
  const onClip = vi.fn()
  const screen = effectScope()
  const recording = screen.run(() =>
    useVoiceRecording({ mode, isDisabled: () => false, onClip, keepClip() {} }),
  )!
  const pointer = (clientX: number) =>
    ({
      pointerId: 1,
      button: 0,
      clientX,
      currentTarget: { setPointerCapture() {} },
    }) as unknown as PointerEvent

  // The clock moves on between down and up, which makes the length of the press. With `isOpen`
  // false the finger lifts while the microphone is still pending.
  async function press(ms: number, slide: number, isOpen = true) {
    recording.onPointerDown(pointer(200))
    if (isOpen) opening.give()
    await flushPromises()
    vi.setSystemTime(Date.now() + ms)
    recording.onPointerMove(pointer(200 + slide))
    recording.onPointerUp(pointer(200 + slide))
    await flushPromises()
  }
  return { mode, onClip, press, pointer, recording, opening, leave: () => screen.stop() }
}

// A slide of 80 pixels still sends and one of 100 discards, so the limit lies between them.
it.each<[string, ms: number, slide: number, mode: RecorderMode, clips: number]>([
  ['a tap records hands-free', 200, 0, 'locked', 0],
  ['a held button sends when it is let go', 1000, -80, 'idle', 1],
  ['a slide to the left discards', 1000, -100, 'idle', 0],
])('%s', async (_what, ms, slide, mode, clips) => {
  const recorder = record()
  await recorder.press(ms, slide)
  expect([recorder.mode.value, recorder.onClip.mock.calls.length]).toEqual([mode, clips])
})

it('goes on hands-free when the finger left for the question about the microphone', async () => {
  const { mode, press } = record()
  // Five seconds are far more than a tap, yet the pending start leads to hands-free all the same.
  await press(5000, 0, false)
  expect(mode.value).toBe('locked')
})

it('sends nothing that is over at once', async () => {
  // Press and recording both last 500 ms, too short for a clip.
  const { onClip, press } = record(500)
  await press(500, 0)
  expect(onClip).not.toHaveBeenCalled()
})

it.each(['finger', 'microphone'])('sends nothing yet when a call takes the %s', async (taken) => {
  const { onClip, pointer, recording, opening } = record()
  recording.onPointerDown(pointer(200))
  opening.give()
  await flushPromises()
  // The mock's contexts are the recorder instances on which start was called, which gives the test
  // the one made inside the composable.
  const [recorder] = vi.mocked(VoiceRecorder.prototype.start).mock.contexts as VoiceRecorder[]
  if (taken === 'microphone') recorder!['options'].onEnd?.(false)
  recording.onPointerCancel(pointer(200))
  await flushPromises()
  // Exactly once, although in the microphone case both the recorder's end and the cancelled
  // pointer are reported.
  expect(onClip).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ kind: 'voice' }), 'stage')
})

it.each([
  ['keeps what was said when another screen is opened', false, 1],
  ['leaves nothing that was said to the next user', true, 0],
])('%s', async (_what, isSignedOut, clips) => {
  const { onClip, press, leave } = record()
  // A tap of 200 ms leaves the recording running hands-free, so it is leaving the screen that ends
  // it.
  await press(200, 0)
  if (isSignedOut) beginNextSession()
  leave()
  await flushPromises()
  expect(onClip).toHaveBeenCalledTimes(clips)
})
