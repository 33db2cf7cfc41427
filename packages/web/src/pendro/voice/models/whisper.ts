/*
 * Offers speech recognition on the device: the choice of model, its consent, download and
 * deletion, and the recognition itself. One worker client and one shelf serve the whole module, so
 * both models share a worker, and stopping it ends the work of both. Consent lives in the
 * preferences, the state of a download in the shelf and the files in the browser's cache. A
 * recognition goes from the consent check through a download, if one is needed, to the worker.
 */
import { setVoicePrefs, voicePrefs } from '@/stores/speech/voicePrefs'
import type { WhisperRequest } from './messages'
import { isModelCached } from './modelCache'
import { createModelShelf, withConsent } from './modelShelf'
import { createWorkerClient } from './workerClient'

export { isModelCached as isWhisperCached }

export interface WhisperModel {
  id: string
  label: string
  text: string
  /** The size of the download, roughly. */
  mb: number
}

export const WHISPER_MODELS = [
  {
    id: 'onnx-community/whisper-base',
    label: 'Schnell',
    text: 'Whisper Base · gut für kurze Sätze, auch auf dem Handy',
    mb: 80,
  },
  {
    id: 'onnx-community/whisper-small',
    label: 'Genau',
    text: 'Whisper Small · versteht Deutsch und Fachwörter deutlich besser, braucht mehr Zeit',
    mb: 250,
  },
] as const satisfies readonly WhisperModel[]

/** A speech model is needed that the user has not allowed yet, or has refused. */
export class VoiceConsentError extends Error {
  override readonly name = 'VoiceConsentError'
  readonly code: 'consent_required' | 'consent_declined'

  constructor(
    readonly model: WhisperModel,
    readonly declined = false,
  ) {
    super(
      declined
        ? 'Ohne Sprachmodell kann ich hier nicht mitschreiben. Du kannst es jederzeit unter Einstellungen → Sprache laden – oder einfach tippen.'
        : `Für das Diktat auf dem Gerät lade ich einmalig „${model.label}“ (ca. ${model.mb} MB). Erlaubst Du den Download?`,
    )
    this.code = declined ? 'consent_declined' : 'consent_required'
  }
}

const worker = createWorkerClient<WhisperRequest>(
  () => new Worker(new URL('./whisper.worker.ts', import.meta.url), { type: 'module' }),
  'Die Spracherkennung ist abgestürzt.',
)

const shelf = createModelShelf({
  keepConsent: (id) => setVoicePrefs(withConsent(id)),
  // The shelf only waits for the load to end; the loaded model stays in the worker.
  load: (model, onProgress) => worker.ask({ type: 'load', model }, { onProgress }),
  stopWorker: worker.stop,
})

export const { states: whisperState, stateOf: whisperStateOf } = shelf

/** The chosen model, unless another is named; the first one for an id that we don't know. */
export const whisperModel = (id = voicePrefs.whisperModel): WhisperModel =>
  WHISPER_MODELS.find((model) => model.id === id) ?? WHISPER_MODELS[0]

export const whisperSupported = () => typeof Worker !== 'undefined' && typeof WebAssembly !== 'undefined'

export const hasWhisperConsent = (id = whisperModel().id) => voicePrefs.consented.includes(id)

/** Allowed and on the device. A consent alone is none: the download may have failed. */
export async function isWhisperReady(id = whisperModel().id): Promise<boolean> {
  if (!whisperSupported() || !hasWhisperConsent(id)) return false
  const { status } = whisperStateOf(id)
  // Missing is also what a model shows before the first refresh, so the cache is asked. Loading
  // and error count as not ready without a look there.
  return status === 'ready' || (status === 'missing' && (await isModelCached(id)))
}

export const refreshWhisperState = () => shelf.refresh(WHISPER_MODELS)

export function downloadWhisper(id: string, { consent = false } = {}): Promise<void> {
  // Without consent nothing is fetched or stored. The caller gets a rejected promise, not a throw,
  // and its error carries the model to ask about.
  return consent ? shelf.download(id) : Promise.reject(new VoiceConsentError(whisperModel(id)))
}

export async function deleteWhisper(id: string) {
  await shelf.remove(id)
  // With the consent gone as well, a recognition with this model is refused until it is given
  // again.
  await setVoicePrefs(({ consented }) => ({ consented: consented.filter((other) => other !== id) }))
}

/** Takes mono samples at 16 kHz. */
export async function recognizeWithWhisper(samples: Float32Array, id = whisperModel().id): Promise<string> {
  if (!hasWhisperConsent(id)) throw new VoiceConsentError(whisperModel(id))
  // Ready means on the device, not in the worker's memory. After a stop, the recognize request
  // itself makes the new worker load the model.
  if (whisperStateOf(id).status !== 'ready') await shelf.download(id)
  // A copy, since a transfer would leave the caller's array empty. If the samples are a view of a
  // larger buffer, it also sends only their part.
  const audio = new Float32Array(samples) // its memory moves to the worker
  return String(await worker.ask({ type: 'recognize', model: id, audio }, {}, [audio.buffer]))
}
