/* What a screen has to know before the microphone is pressed. Everything else loads with that press. */

interface RecognizerEvents {
  onresult: ((event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }) => void) | null
  onerror: ((event: { error: string }) => void) | null
  onend: (() => void) | null
}

/** The platform's own speech recognizer. Its sound goes to the browser's maker. */
export interface Recognizer extends RecognizerEvents {
  lang: string
  interimResults: boolean
  continuous: boolean
  maxAlternatives: number
  start: () => void
  stop: () => void
  abort: () => void
}

type RecognizerHost = Partial<Record<'SpeechRecognition' | 'webkitSpeechRecognition', new () => Recognizer>>

export function recognizerClass() {
  const host = globalThis as RecognizerHost
  return host.SpeechRecognition ?? host.webkitSpeechRecognition
}

export const hasSpeechRecognition = () => !!recognizerClass()

export const canCaptureVoice = () =>
  typeof navigator.mediaDevices?.getUserMedia === 'function' && typeof MediaRecorder !== 'undefined'

export function recordingFileName(mimeType: string): string {
  if (mimeType.includes('mp4')) return 'aufnahme.m4a'
  return mimeType.includes('ogg') ? 'aufnahme.ogg' : 'aufnahme.webm'
}

/** A failure of microphone or recognizer. Its message is German and meant for the user. */
export class VoiceError extends Error {
  override readonly name = 'VoiceError'

  constructor(
    readonly code: 'unsupported' | 'denied' | 'no-device' | 'failed',
    message: string,
  ) {
    super(message)
  }
}
