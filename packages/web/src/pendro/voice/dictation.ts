import { isApiError, isKnownFailure } from '@/api/errors'
import { watchSession } from '@/api/session'
import { voiceApi } from '@/api/tables/voiceApi'
import { reportUnless } from '@/platform/failures'
import { stopSpeaking } from '@/stores/speech'
import { loadVoicePrefs, voicePrefs } from '@/stores/speech/voicePrefs'
import { startSpeechRecognition, startVoiceRecording, type RecordingOptions } from './capture'
import { canAskWhisperConsent, ensureWhisperModel, whisperDeclined } from './consent'
import { dictationPlan, serverTranscribes, type DictationPlan } from './dictationPlan'
import {
  isWhisperReady,
  recognizeWithWhisper,
  VoiceConsentError,
  whisperModel,
  whisperSupported,
} from './models/whisper'
import { holdRecording, letGoOfRecording, WORDS_TYPE } from './recordingsAtHand'
import { decodeToMono16k, isSilent } from './samples'
import { recordingFileName } from './voiceSupport'

export interface TranscriptionResult {
  /** Empty when nothing was understood. */
  text: string
  source: 'device' | 'server' | 'browser'
}

export interface TranscribeOptions {
  /** False for a caller that asks for the speech model itself, when a `VoiceConsentError` comes. */
  askConsent?: boolean
  /** Once it has aborted, no microphone opens, no question is asked and no sound is sent. */
  signal?: AbortSignal
}

export interface VoiceInputOptions extends RecordingOptions, TranscribeOptions {
  onInterim?: (text: string) => void
  /** The recognizer has ended by itself, after a pause or a failure; `stop` gives its text, or tells why. */
  onListeningEnd?: () => void
}

export interface VoiceInputSession {
  mode: 'browser' | 'record'
  /** What was recorded can be asked for again after a failure, with a signal of its own. */
  stop: (signal?: AbortSignal) => Promise<TranscriptionResult>
  cancel: () => void
  /** Nobody will ask again for what was recorded. */
  discard?: () => void
}

/** The server is away or can't do it, so the device may step in. */
const isFallbackFailure = (failure: unknown) =>
  isApiError(failure) && !failure.isAborted && [0, 501, 502, 503].includes(failure.status)

const noSpeechModels = () =>
  new Error(
    voicePrefs.dictation === 'device'
      ? 'Whisper läuft auf diesem Gerät nicht – stell das Diktat auf „Server“ oder „Automatisch“.'
      : 'Diktieren geht auf diesem Gerät gerade nicht – der Server erkennt keine Sprache, und Whisper läuft hier nicht.',
  )

export async function transcribeOnDevice(recording: Blob): Promise<TranscriptionResult> {
  const samples = await decodeToMono16k(recording)
  return { text: isSilent(samples) ? '' : (await recognizeWithWhisper(samples)).trim(), source: 'device' }
}

export async function transcribeOnServer(
  recording: Blob,
  signal?: AbortSignal,
): Promise<TranscriptionResult> {
  const { text } = await voiceApi.transcribe(recording, recordingFileName(recording.type), signal)
  return { text: (text ?? '').trim(), source: 'server' }
}

export async function transcribe(
  recording: Blob,
  { askConsent = true, signal }: TranscribeOptions = {},
): Promise<TranscriptionResult> {
  await loadVoicePrefs()
  const mayLeaveDevice = voicePrefs.dictation !== 'device'
  if (voicePrefs.dictation !== 'server' && (await isWhisperReady())) {
    try {
      return await transcribeOnDevice(recording)
    } catch (failure) {
      signal?.throwIfAborted()
      if (!mayLeaveDevice || !(await serverTranscribes())) throw failure
      reportUnless(failure, isKnownFailure)
      return transcribeOnServer(recording, signal)
    }
  }
  if (voicePrefs.dictation === 'server' || (mayLeaveDevice && (await serverTranscribes()))) {
    try {
      return await transcribeOnServer(recording, signal)
    } catch (failure) {
      if (!isFallbackFailure(failure) || (voicePrefs.dictation === 'server' && !whisperSupported()))
        throw failure
    }
  }
  if (!whisperSupported()) throw noSpeechModels()
  signal?.throwIfAborted()
  if (await ensureWhisperModel({ ask: askConsent })) return transcribeOnDevice(recording)
  throw new VoiceConsentError(whisperModel(), askConsent && canAskWhisperConsent())
}

/** Asks for the speech model where the plan needs it, and offers it once before sound would leave the house. */
async function settlePlan({ askConsent = true, signal }: TranscribeOptions): Promise<DictationPlan> {
  const plan = await dictationPlan()
  const fallback =
    plan === 'browser' && voicePrefs.dictation === 'auto' && whisperSupported() && !whisperDeclined()
  if (plan !== 'consent' && !fallback) return plan

  if (!whisperSupported()) throw noSpeechModels()
  if (!askConsent || !canAskWhisperConsent()) throw new VoiceConsentError(whisperModel())
  signal?.throwIfAborted()
  if (await ensureWhisperModel({ fallback })) return 'device'
  if (fallback) return 'browser'
  throw new VoiceConsentError(whisperModel(), true)
}

/** What was heard so far outlasts a closed page, like a recording. */
function holdWords() {
  const isSameSession = watchSession()
  let held: Blob | undefined
  return {
    hold(text: string) {
      if (!isSameSession()) return
      const words = new Blob([text], { type: WORDS_TYPE })
      holdRecording(words, held)
      held = words
    },
    letGo: () => held && isSameSession() && letGoOfRecording(held),
  }
}

function listen({ onInterim, onListeningEnd }: VoiceInputOptions): VoiceInputSession {
  const words = holdWords()
  const listening = startSpeechRecognition({
    onInterim(text) {
      words.hold(text)
      onInterim?.(text)
    },
  })
  if (!listening) throw new Error('Die Spracherkennung des Browsers ist hier nicht verfügbar.')
  const tellEnd = () => void setTimeout(() => onListeningEnd?.()) // not before the caller holds the session
  listening.result.then(tellEnd, tellEnd)
  return {
    mode: 'browser',
    async stop() {
      listening.stop()
      const text = (await listening.result).trim()
      words.letGo()
      return { text, source: 'browser' }
    },
    cancel() {
      listening.abort()
      words.letGo()
    },
  }
}

/** What was said exists nowhere else: until it is written down, a closed page leaves it to the next. */
export function recordedInput(record: () => Promise<Blob>, options: TranscribeOptions = {}) {
  let sound: Blob | undefined
  const discard = () => sound && letGoOfRecording(sound)
  function hold(recorded: Blob) {
    holdRecording(recorded, sound)
    sound = recorded
  }
  return {
    mode: 'record' as const,
    hold,
    async stop(signal = options.signal) {
      const isSameSession = watchSession()
      const recorded = await record()
      hold(recorded)
      try {
        const heard = await transcribe(recorded, { ...options, signal })
        discard()
        return heard
      } catch (failure) {
        if (signal?.aborted && isSameSession()) discard()
        throw failure
      }
    },
    discard,
  }
}

export async function startVoiceInput(options: VoiceInputOptions = {}): Promise<VoiceInputSession> {
  stopSpeaking() // or the device would listen to itself
  const plan = await settlePlan(options)
  options.signal?.throwIfAborted()
  if (plan === 'browser') return listen(options)

  const isSameSession = watchSession()
  const input = recordedInput(() => recording.stop(), options)
  const recording = await startVoiceRecording({
    ...options,
    onProgress(soFar) {
      if (!isSameSession()) return
      if (soFar) input.hold(soFar)
      else input.discard()
    },
  })
  return { ...input, cancel: recording.cancel }
}
