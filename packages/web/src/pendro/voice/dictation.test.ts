/*
 * Checks whether a dictation goes to the device, the server or the browser, and what happens when
 * that way fails or the speech model is not allowed. A test describes its surroundings as a scene,
 * which becomes stubbed globals, a seeded model cache, spied server calls and stored preferences.
 * It then drives the freshly imported voice module through the returned fakes, firing recognizer
 * events and worker answers by hand.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import type { VoicePrefs } from '@/stores/speech/voicePrefs'
import { fakeCaches } from '@/testing/fakeCaches'
import { fakeMicrophone, fakeWorkers } from '@/testing/fakeVoiceDevices'
import type { Recognizer } from './voiceSupport'

vi.mock('./samples', () => ({ decodeToMono16k: async () => new Float32Array(1), isSilent: () => false }))

const MODEL = 'onnx-community/whisper-base'

interface Scene extends Partial<VoicePrefs> {
  /** Null when the server doesn't tell. */
  packs?: string[] | null
  serverHears?: boolean
  noRecognizer?: boolean
  noModels?: boolean
  /** What was allowed didn't arrive. */
  downloadFailed?: boolean
}

/** A freshly loaded page: refusals and the server's status last as long as that. */
async function pageWith({
  packs = [],
  serverHears = false,
  noRecognizer,
  noModels,
  downloadFailed,
  ...prefs
}: Scene) {
  // Refused models, an open question and the remembered server status live in module variables, so
  // without this one scene's refusal would silence the question in the next.
  vi.resetModules()
  setActivePinia(createPinia())
  const microphone = fakeMicrophone()
  const workers = fakeWorkers()
  vi.stubGlobal('caches', fakeCaches())
  const cache = await caches.open('zandro-models')
  // Consent and file are separate conditions: with `downloadFailed` the id stays in `consented`
  // while the cache is empty, and a server that hears gets the plan instead of the device.
  if (prefs.consented && !downloadFailed)
    await cache.put(`https://hub.example/${MODEL}/model.onnx`, new Response())
  if (noModels) vi.stubGlobal('Worker', undefined)
  const recognizers: Partial<Recognizer>[] = []
  class FakeRecognizer {
    /**
     * A started recognizer only puts itself on the list; tests fire `onresult`, `onend` and
     * `onerror` on it.
     */
    start = () => void recognizers.push(this)
    stop() {}
  }
  vi.stubGlobal('SpeechRecognition', noRecognizer ? undefined : FakeRecognizer)
  const { ApiError } = await import('@/api/errors')
  const refusal = (status: number, code = 'refused') => new ApiError(status, code, 'Das geht nicht.')
  // The spies have to sit on modules imported after the reset, or the voice module would call
  // other objects.
  const { packsApi } = await import('@/api/tables/packsApi')
  const { voiceApi } = await import('@/api/tables/voiceApi')
  // The packs arrive a timer turn late, so a plan has to wait for them. Null rejects, which leaves
  // unknown whether the recognizer may be used.
  vi.spyOn(packsApi, 'list').mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve))
    return packs ? { items: [], applied: packs } : Promise.reject(refusal(0))
  })
  vi.spyOn(voiceApi, 'status').mockResolvedValue({
    transcribe: { server: serverHears },
    tts: { server: false },
  })

  const voice = await import('./voice')
  await voice.setVoicePrefs({ ...voice.VOICE_DEFAULTS, ...prefs })
  const question = vi.fn(async (_model: unknown, _options: unknown) => false)
  voice.setWhisperConsentHandler(question)
  return {
    voice,
    question,
    microphone,
    recognizers,
    workers,
    refusal,
    server: vi.spyOn(voiceApi, 'transcribe'),
  }
}

// Rows without `dictation` take the automatic order: a ready device, the server, the browser, then
// consent. The recognizer needs packs that are known and include no record pack, so `browser` with
// `praxis` gives `device` when the model is ready and `consent` when it isn't.
it.each<[Scene, string]>([
  [{ consented: [MODEL], serverHears: true }, 'device'],
  [{ consented: [MODEL], whisperModel: 'of/an-older-version' }, 'device'],
  [{ consented: [MODEL], noModels: true, serverHears: true }, 'server'],
  [{ consented: [MODEL], downloadFailed: true, serverHears: true }, 'server'],
  [{ consented: [MODEL], downloadFailed: true }, 'browser'],
  [{}, 'browser'],
  [{ noRecognizer: true }, 'consent'],
  [{ packs: ['bau', 'pflege'] }, 'consent'],
  [{ packs: null }, 'consent'],
  [{ dictation: 'server', consented: [MODEL] }, 'server'],
  [{ dictation: 'device', serverHears: true }, 'consent'],
  [{ dictation: 'browser', consented: [MODEL] }, 'browser'],
  [{ dictation: 'browser', packs: ['praxis'], consented: [MODEL] }, 'device'],
  [{ dictation: 'browser', packs: ['schule'], serverHears: true }, 'server'],
  [{ dictation: 'browser', packs: ['praxis'] }, 'consent'],
])('plans %j as %s', { timeout: 30_000 }, async (scene, plan) => {
  expect(await (await pageWith(scene)).voice.dictationPlan()).toBe(plan)
})

it('offers the model once before sound leaves the house, also to two who ask at once', async () => {
  const { voice, question } = await pageWith({})
  // Both calls plan `browser` and wait for the same open question. Its no is remembered, so the
  // third call goes to the browser without asking: three sessions, one question.
  const sessions = [...(await Promise.all([voice.startVoiceInput(), voice.startVoiceInput()]))]
  sessions.push(await voice.startVoiceInput())
  expect(sessions.map(({ mode }) => mode)).toEqual(['browser', 'browser', 'browser'])
  expect(question.mock.calls).toEqual([[voice.whisperModel(), { fallback: true }]])

  const { beginNextSession } = await import('@/api/session')
  beginNextSession()
  await voice.startVoiceInput()
  expect(question).toHaveBeenCalledTimes(2) // the next user has not been told yet
})

it.each([
  ['after a pause', (recognizer: Partial<Recognizer>) => recognizer.onend!()],
  ['with the network', (recognizer: Partial<Recognizer>) => recognizer.onerror!({ error: 'network' })],
])('tells when the recognizer has ended %s, and has kept what it heard', async (_case, end) => {
  const { voice, recognizers } = await pageWith({ dictation: 'browser' })
  const onListeningEnd = vi.fn()
  const session = await voice.startVoiceInput({ onListeningEnd })
  recognizers[0]!.onresult!({ results: [[{ transcript: 'Leim bestellen' }]] })
  end(recognizers[0]!)
  await vi.waitFor(() => expect(onListeningEnd).toHaveBeenCalledOnce())
  expect(await session.stop()).toEqual({ text: 'Leim bestellen', source: 'browser' })
})

// Whether models can run at all is settled before consent, so the last row gets the message
// although it may not ask. The empty scene could use the browser, but the model has to be offered
// first, which without leave to ask ends in `consent_required`.
it.each<[Scene, boolean, object]>([
  [{ packs: ['praxis'] }, true, { code: 'consent_declined' }],
  [{}, false, { code: 'consent_required' }],
  [{ dictation: 'device', noModels: true }, true, { message: expect.stringMatching(/^Whisper läuft auf/) }],
  [{ noRecognizer: true, noModels: true }, false, { message: expect.stringMatching(/^Diktieren geht auf/) }],
])('opens no microphone with %j', async (scene, askConsent, failure) => {
  const { voice, microphone } = await pageWith(scene)
  await expect(voice.startVoiceInput({ askConsent })).rejects.toMatchObject(failure)
  expect(microphone.getUserMedia).not.toHaveBeenCalled()
})

it.each<[Scene, object]>([
  [{ dictation: 'auto' }, { text: 'Leim bestellen', source: 'server' }],
  [{ dictation: 'device' }, { message: 'Kein Platz im Speicher der Grafik.' }], // no sound may leave the house
])('hands on what the model on the device could not hear: %j', async (scene, outcome) => {
  const { voice, server, workers } = await pageWith({ ...scene, consented: [MODEL], serverHears: true })
  server.mockResolvedValue({ text: 'Leim bestellen' })
  // The failure becomes a value, so both rows are compared alike and no rejection is left
  // unhandled while the worker is being answered.
  const result = voice.transcribe(new Blob(['sound'])).catch((failure: unknown) => failure)
  ;(await workers.asked()).answer({ type: 'error', message: 'Kein Platz im Speicher der Grafik.' })
  expect(await result).toMatchObject(outcome)
})

it('lets the device step in for a server that is away, but not for a refusal or an abort', async () => {
  const { voice, question, server, refusal, workers } = await pageWith({ serverHears: true })
  const recording = new Blob(['sound'])
  // Status 413 is not among those that let the device step in. Status 0 is, but an abort is ruled
  // out before the status counts.
  for (const failure of [refusal(413), refusal(0, 'aborted')]) {
    server.mockRejectedValueOnce(failure)
    await expect(voice.transcribe(recording)).rejects.toBe(failure)
  }

  server.mockRejectedValueOnce(refusal(503))
  // A bare yes would not do: after the answer the model is looked up again, and one that isn't
  // ready counts as declined. The download is the worker's first job, the recognition its second.
  question.mockImplementation(() => voice.downloadWhisper(MODEL, { consent: true }).then(() => true))
  const result = voice.transcribe(recording)
  ;(await workers.asked(1)).answer({ type: 'done', result: true })
  ;(await workers.asked(2)).answer({ type: 'done', result: 'Leim bestellen' })
  expect(await result).toEqual({ text: 'Leim bestellen', source: 'device' })
  expect(question.mock.calls).toEqual([[voice.whisperModel(), { fallback: false }]])
})
