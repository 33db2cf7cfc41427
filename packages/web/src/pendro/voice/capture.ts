import {
  closeMicrophone,
  DEFAULT_AUDIO_TYPE,
  firstRecordableType,
  MICROPHONE_FAILED,
  recordAlone,
  refusalOf,
  watchLevel,
  type MicrophoneRefusal,
} from './microphone'
import { canCaptureVoice, recognizerClass, VoiceError } from './voiceSupport'

export interface RecordingOptions {
  onLevel?: (level: number) => void
  maxMs?: number
  /** The limit is reached, or the microphone is gone. The recording is the caller's to stop. */
  onAutoStop?: () => void
  /** Given every few seconds what was recorded so far, for a page that may be closed; null once that is cancelled. */
  onProgress?: (soFar: Blob | null) => void
}

export interface VoiceRecording {
  mimeType: string
  stop: () => Promise<Blob>
  cancel: () => void
}

export interface SpeechListening {
  /** Ends the listening; the result follows. */
  stop: () => void
  abort: () => void
  result: Promise<string>
}

const RECORDING_TYPES = [
  'audio/webm;codecs=opus',
  'audio/webm',
  'audio/mp4',
  'audio/ogg;codecs=opus',
  'audio/ogg',
]
const SLICE_MS = 3000
const LIMIT_MS = 120_000
const LEVEL_GAIN = 3.2

const REFUSALS: Record<MicrophoneRefusal, string> = {
  denied: 'Kein Zugriff aufs Mikrofon. Erlaube ihn in den Einstellungen Deines Geräts oder Browsers.',
  'no-device': 'Es wurde kein Mikrofon gefunden.',
  failed: MICROPHONE_FAILED,
}

const refused = (code: MicrophoneRefusal) => new VoiceError(code, REFUSALS[code])

export async function startVoiceRecording(options: RecordingOptions = {}): Promise<VoiceRecording> {
  if (!canCaptureVoice()) {
    throw new VoiceError('unsupported', 'Aufnahmen werden auf diesem Gerät nicht unterstützt.')
  }
  const stream = await navigator.mediaDevices
    .getUserMedia({ audio: { echoCancellation: true, noiseSuppression: true } })
    .catch((failure) => Promise.reject(refused(refusalOf(failure))))
  try {
    return record(stream, options)
  } catch {
    closeMicrophone(stream) // allowed, but the recorder won't have it
    throw refused('failed')
  }
}

function record(stream: MediaStream, options: RecordingOptions): VoiceRecording {
  const { onLevel, maxMs = LIMIT_MS, onAutoStop, onProgress } = options
  const chosenType = firstRecordableType(RECORDING_TYPES)
  const recorder = new MediaRecorder(stream, chosenType ? { mimeType: chosenType } : undefined)
  const pieces: Blob[] = []
  let isDiscarded = false
  let wasStopped = false

  const soFar = () =>
    new Blob(pieces, { type: recorder.mimeType || pieces[0]?.type || chosenType || DEFAULT_AUDIO_TYPE })
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) pieces.push(data)
    if (!wasStopped) onProgress?.(soFar())
  }
  recordAlone(recorder, SLICE_MS)
  const stopMeter = onLevel && watchLevel(stream, LEVEL_GAIN, onLevel)
  const limit = setTimeout(() => onAutoStop?.(), maxMs)

  // The recorder also ends by itself, when the microphone is unplugged.
  const audio = new Promise<void>((resolve, reject) => {
    recorder.onstop = () => {
      resolve()
      if (!wasStopped) onAutoStop?.() // or people would go on talking to nobody
    }
    recorder.onerror = () => reject(new VoiceError('failed', 'Die Aufnahme ist fehlgeschlagen.'))
  })
    .finally(() => {
      clearTimeout(limit)
      stopMeter?.()
      closeMicrophone(stream)
    })
    .then(() => {
      if (isDiscarded) throw new VoiceError('failed', 'Aufnahme verworfen.')
      return soFar()
    })
  audio.catch(() => {}) // told to whoever calls `stop`

  function stop() {
    wasStopped = true
    if (recorder.state !== 'inactive') recorder.stop()
    return audio
  }

  return {
    mimeType: recorder.mimeType || chosenType,
    stop,
    cancel() {
      if (wasStopped) return
      isDiscarded = true
      void stop()
      onProgress?.(null)
    },
  }
}

function recognizerFailure(error: string): VoiceError {
  if (error === 'not-allowed' || error === 'service-not-allowed') return refused('denied')
  if (error === 'audio-capture') return refused('no-device')
  return new VoiceError('failed', 'Die Spracherkennung des Geräts ist gerade nicht erreichbar.')
}

/** Listens for one utterance; null without a recognizer. Ask `mayUseRecognizer` first. */
export function startSpeechRecognition({
  lang = 'de-DE',
  onInterim,
}: { lang?: string; onInterim?: (text: string) => void } = {}): SpeechListening | null {
  const Recognizer = recognizerClass()
  if (!Recognizer) return null
  const settings = { lang, interimResults: true, continuous: false, maxAlternatives: 1 }
  const recognizer = Object.assign(new Recognizer(), settings)
  let heard = ''

  recognizer.onresult = ({ results }) => {
    heard = Array.from(results, (alternatives) => alternatives[0]?.transcript ?? '')
      .join('')
      .trim()
    onInterim?.(heard)
  }
  const result = new Promise<string>((resolve, reject) => {
    recognizer.onend = () => resolve(heard)
    // What was understood before the line broke is worth more than the failure.
    recognizer.onerror = ({ error }) =>
      heard || error === 'no-speech' || error === 'aborted'
        ? resolve(heard)
        : reject(recognizerFailure(error))
  })
  result.catch(() => {}) // told to whoever awaits it, which may be much later
  recognizer.start()

  return { stop: () => recognizer.stop(), abort: () => recognizer.abort(), result }
}
