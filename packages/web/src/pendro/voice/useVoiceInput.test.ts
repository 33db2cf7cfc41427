/*
 * Checks the microphone control of a screen against a fake voice module, above all where steps
 * overlap: a second press, a cancel, a screen that is left or a form that is sent too early.
 * Sessions and their texts are promises that a test settles by hand, so it can act while the
 * control is still waiting. What counts is the control's state, its consent question and which of
 * the three handlers are called.
 */
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { ApiError } from '@/api/errors'
import { useToast } from '@/stores/toasts'
import { lateAnswer } from '@/testing/lateAnswer'
import type { TranscriptionResult, VoiceInputOptions, VoiceInputSession } from './dictation'
import { VoiceConsentError, WHISPER_MODELS } from './models/whisper'
import { useVoiceInput } from './useVoiceInput'

/**
 * Stopping returns a promise that stays open until the test calls say, which keeps the control in
 * transcription for as long as needed.
 */
function fakeSession() {
  const text = lateAnswer<TranscriptionResult>()
  const session = { mode: 'record' as const, stop: () => text.promise, cancel: vi.fn() }
  return { session, say: (said: string) => text.give({ text: said, source: 'server' }) }
}

function screenWithMicrophone() {
  const voice = {
    startVoiceInput: vi.fn<(options?: VoiceInputOptions) => Promise<VoiceInputSession>>(),
    downloadWhisper: vi.fn(async () => {}),
    whisperState: {},
  }
  const handlers = { onResult: vi.fn(), onEmpty: vi.fn(), onError: vi.fn() }
  // Attached to the document, because a form outside it can't be submitted.
  const form = document.body.appendChild(document.createElement('form'))
  // Stands for the component's lifetime: stopping the scope is what leaving the screen does.
  const screen = effectScope()
  const mic = screen.run(() => useVoiceInput({ ...handlers, load: async () => voice, form: () => form }))!
  return { mic, form, leave: () => screen.stop(), ...voice, ...handlers }
}

it('lets a dropped dictation neither end the next one nor deliver its text', async () => {
  const { mic, startVoiceInput, onResult, onEmpty } = screenWithMicrophone()
  const [dropped, next] = [fakeSession(), fakeSession()]
  startVoiceInput.mockResolvedValueOnce(dropped.session).mockResolvedValueOnce(next.session)
  await mic.start()
  // Not awaited, since its text comes only after the cancel and the next start.
  const stopped = mic.stop()
  mic.cancel()
  await mic.start()
  dropped.say('verworfen')
  await stopped
  // The late text belongs to the first session, so the second must still be recording.
  expect(mic.state).toBe('recording')

  // Plays a session that ends by itself, through the callback that the control handed over at the
  // latest start.
  startVoiceInput.mock.lastCall![0]!.onAutoStop!()
  expect(useToast().toasts.at(-1)?.text).toContain('ich höre nicht mehr zu')
  // A text of blanks alone counts as empty.
  next.say(' ')
  await vi.waitFor(() => expect(onEmpty).toHaveBeenCalledOnce())
  expect(onResult).not.toHaveBeenCalled()
  expect(mic.state).toBe('idle')
})

it('has whoever ends it a second time wait for the words, too', async () => {
  const { mic, startVoiceInput, onResult } = screenWithMicrophone()
  const { session, say } = fakeSession()
  startVoiceInput.mockResolvedValue(session)
  await mic.start()
  void mic.toggle()
  // The calls are looked at once the second stop has ended, so it must not end before the text is
  // delivered.
  const written = mic.stop().then(() => onResult.mock.calls)
  say('Fliese gesprungen')
  expect(await written).toEqual([['Fliese gesprungen']])
})

it('starts once on a double press, and drops what starts after the screen is left', async () => {
  const { mic, leave, startVoiceInput } = screenWithMicrophone()
  const permission = lateAnswer<VoiceInputSession>()
  const { session } = fakeSession()
  startVoiceInput.mockReturnValue(permission.promise)
  // Both presses come before the microphone is granted. They would be given the same session, so a
  // second start would show below as a second cancel.
  const presses = Promise.all([mic.toggle(), mic.toggle()])
  await vi.waitFor(() => expect(startVoiceInput).toHaveBeenCalled())
  // The session arrives only after this, when no screen is left to use it, and must be cancelled.
  leave()
  permission.give(session)
  await presses
  expect(session.cancel).toHaveBeenCalledOnce()
  expect(mic.state).toBe('idle')
})

it.each([
  ['starts by itself', false, 'recording'],
  ['stays off on a screen that was left', true, 'idle'],
])('asks for the model, bears a failed download, and then %s', async (_case, isLeft, state) => {
  const { mic, leave, startVoiceInput, downloadWhisper, onError } = screenWithMicrophone()
  startVoiceInput.mockRejectedValueOnce(new VoiceConsentError(WHISPER_MODELS[0]))
  startVoiceInput.mockResolvedValue(fakeSession().session)
  // Only the first download fails. The question has to outlast that, so that the user can allow it
  // again.
  downloadWhisper.mockRejectedValueOnce(new Error('Das Netz ist weg.'))
  await mic.start()
  await mic.allowDownload()
  expect(onError.mock.calls).toEqual([['Das Netz ist weg.']])

  const allowed = mic.allowDownload()
  // Dismissing has no effect while the allowed download runs: the question stays until it is
  // through.
  mic.dismissConsent()
  expect(mic.consent).toMatchObject({ label: 'Schnell', mb: 80 })
  if (isLeft) leave()
  await allowed
  // The question is gone in both cases, but recording starts only if the screen is still there.
  expect([mic.consent, mic.state]).toEqual([null, state])
  leave()
})

it('holds its form until what is being said is written down: a report was handed in without it', async () => {
  const { mic, form, leave, startVoiceInput, onResult } = screenWithMicrophone()
  // Prevents the default, so that the submit which does get through doesn't load another page.
  const handIn = vi.fn((event: Event) => event.preventDefault())
  form.addEventListener('submit', handIn)
  const { session, say } = fakeSession()
  startVoiceInput.mockResolvedValue(session)
  await mic.start()
  // The first submit ends the recording and the second meets the transcription. Neither may reach
  // the form's own listener.
  form.requestSubmit()
  form.requestSubmit()
  expect([mic.state, handIn.mock.calls.length]).toEqual(['transcribing', 0])
  say('Wand gespachtelt')
  await vi.waitFor(() => expect(onResult).toHaveBeenCalledWith('Wand gespachtelt'))
  form.requestSubmit()
  // One call in all, from the last submit: the two that were held back have not been made up for.
  expect(handIn).toHaveBeenCalledOnce()
  leave()
})

it('keeps what was said when nobody could hear it, and tries again on a press', async () => {
  const { mic, startVoiceInput, onResult, onError } = screenWithMicrophone()
  const stop = vi.fn<VoiceInputSession['stop']>()
  // The first stop fails for lack of a connection and the second brings the text, as when the same
  // recording is sent again.
  stop.mockRejectedValueOnce(new ApiError(0, 'network', 'Keine Verbindung.'))
  stop.mockResolvedValueOnce({ text: 'Leim bestellen', source: 'server' })
  startVoiceInput.mockResolvedValue({ mode: 'record', stop, cancel: vi.fn() })
  await mic.start()
  await mic.stop()
  expect(mic.state).toBe('idle')
  // This failure is told by a toast with an action and not through the error handler.
  expect(onError).not.toHaveBeenCalled()
  // The press has to lead to the second stop, whose text then arrives like that of any dictation.
  useToast().toasts.at(-1)!.action!.onClick()
  await vi.waitFor(() => expect(onResult).toHaveBeenCalledWith('Leim bestellen'))
})
