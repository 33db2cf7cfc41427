/*
 * Follows speech that was not written down from the session in which it was said into the next one
 * of the same user. The tests dictate, sign in again, call `offerLeftRecordings` and read the
 * toasts. A left sound can be sent for recognition again from its toast, while words already
 * understood are only offered for copying.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { packsApi } from '@/api/tables/packsApi'
import { voiceApi } from '@/api/tables/voiceApi'
import { setVoicePrefs, VOICE_DEFAULTS } from '@/stores/speech/voicePrefs'
import { useToast } from '@/stores/toasts'
import { fakeCaches } from '@/testing/fakeCaches'
import { fakeMicrophone } from '@/testing/fakeVoiceDevices'
import { recordedInput, startVoiceInput } from './dictation'
import { offerLeftRecordings } from './leftRecordings'

/**
 * Signing in the same user again plays a page that was closed and opened anew.
 */
function signIn(userId: string) {
  beginNextSession()
  setSessionOwner({ userId, tenantId: 'firm' })
}

it('offers what was said and not written down to whoever said it, until it is', async () => {
  setActivePinia(createPinia())
  vi.stubGlobal('caches', fakeCaches())
  vi.spyOn(voiceApi, 'status').mockResolvedValue({ transcribe: { server: true }, tts: { server: false } })
  const server = vi.spyOn(voiceApi, 'transcribe').mockResolvedValue({ text: 'Leim bestellen' })
  const { toasts } = useToast()
  const say = (text: string) => recordedInput(async () => new Blob([text]))

  signIn('anna')
  await say('heard').stop()
  // A 500 is not one of the failures that let the device step in, so it reaches the caller and the
  // sound stays held.
  server.mockRejectedValue(new ApiError(500, 'http_500', 'Kaputt.'))
  const discarded = say('discarded')
  await expect(discarded.stop()).rejects.toThrow('Kaputt.')
  discarded.discard()
  await expect(say('unheard').stop()).rejects.toThrow('Kaputt.')
  await expect(say('unwanted').stop()).rejects.toThrow('Kaputt.')

  // Two of the four sounds are left, and a look by another user must neither show them nor use
  // them up.
  signIn('ben')
  await offerLeftRecordings()
  expect(toasts).toEqual([])

  signIn('anna')
  await offerLeftRecordings()
  const offer = { text: 'Dein Diktat von vorhin ist noch nicht aufgeschrieben.' }
  expect(toasts).toMatchObject([offer, offer])
  toasts[1]!.onDiscard!()
  server.mockResolvedValue({ text: 'Leim bestellen' })
  // Success swaps the held sound for held words. Nobody copies those here, so the next session
  // finds them and offers them with the message for words.
  toasts[0]!.action!.onClick()
  await vi.waitFor(() => expect(toasts.at(-1)?.action?.label).toBe('Kopieren'))

  signIn('anna')
  await offerLeftRecordings()
  expect(toasts).toMatchObject([{ text: 'Dein Diktat von vorhin ist noch da.' }])
})

it('offers what was being said when the page was closed, unless it was cancelled', async () => {
  setActivePinia(createPinia())
  vi.stubGlobal('caches', fakeCaches())
  vi.spyOn(voiceApi, 'status').mockResolvedValue({ transcribe: { server: true }, tts: { server: false } })
  const { Recorder } = fakeMicrophone()
  async function talk() {
    let sayOn = () => {}
    Recorder.prototype.start = function () {
      this.state = 'recording'
      sayOn = () => this.ondataavailable?.({ data: new Blob(['sound']) })
    }
    const session = await startVoiceInput()
    sayOn()
    // The second piece must replace what was held after the first, or this one dictation would be
    // offered twice.
    sayOn()
    return session
  }
  signIn('carla')
  await talk()
  ;(await talk()).cancel()
  signIn('carla')
  await offerLeftRecordings()
  expect(useToast().toasts).toMatchObject([{ text: 'Dein Diktat von vorhin ist noch nicht aufgeschrieben.' }])
})

it('offers the words that the browser had understood when the page was closed', async () => {
  setActivePinia(createPinia())
  vi.stubGlobal('caches', fakeCaches())
  vi.spyOn(voiceApi, 'status').mockResolvedValue({ transcribe: { server: false }, tts: { server: false } })
  // Packs that are known, with no record pack among them, let the browser's recognizer be used.
  vi.spyOn(packsApi, 'list').mockResolvedValue({ items: [], applied: [] })
  vi.stubGlobal(
    'SpeechRecognition',
    class {
      onresult?: (event: object) => void
      onend?: () => void
      start = () => this.onresult?.({ results: [[{ transcript: 'Leim' }], [{ transcript: ' bestellen' }]] })
      stop = () => this.onend?.()
      /**
       * Has to come after `stop`, as fields are set in the order they are written.
       */
      abort = this.stop
    },
  )
  await setVoicePrefs({ ...VOICE_DEFAULTS, dictation: 'browser' })
  signIn('dora')
  await (await startVoiceInput()).stop()
  ;(await startVoiceInput()).cancel()
  // Stopping and cancelling both let go of the held words, so only this third dictation, left
  // open, makes the single offer below.
  await startVoiceInput()

  signIn('dora')
  await offerLeftRecordings()
  const { toasts } = useToast()
  expect(toasts).toMatchObject([{ text: 'Dein Diktat von vorhin ist noch da.' }])
  toasts[0]!.onDiscard!()
  signIn('dora')
  await offerLeftRecordings()
  expect(toasts).toEqual([])
})
