/* What dictation and voice messages both do with the microphone. */

export type MicrophoneRefusal = 'denied' | 'no-device' | 'failed'

export const MICROPHONE_FAILED = 'Das Mikrofon lässt sich gerade nicht starten.'
export const DEFAULT_AUDIO_TYPE = 'audio/webm'

const LEVEL_EVERY_MS = 80
const LEVEL_SAMPLES = 512

export function refusalOf(failure: unknown): MicrophoneRefusal {
  const name = (failure as { name?: string } | null)?.name
  if (name === 'NotAllowedError' || name === 'SecurityError') return 'denied'
  return name === 'NotFoundError' || name === 'OverconstrainedError' ? 'no-device' : 'failed'
}

let latestRecorder: MediaRecorder | undefined

/** Ends a recording that still runs elsewhere, as an unplugged microphone would: it would hear all that is said here. */
export function recordAlone(recorder: MediaRecorder, sliceMs: number) {
  recorder.start(sliceMs)
  if (latestRecorder && latestRecorder.state !== 'inactive') latestRecorder.stop()
  latestRecorder = recorder
}

export function closeMicrophone(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}

/** Empty when the platform records in none of them. */
export function firstRecordableType(types: readonly string[]): string {
  const isSupported = (type: string) => {
    try {
      return MediaRecorder.isTypeSupported(type)
    } catch {
      return false
    }
  }
  return types.find(isSupported) ?? ''
}

export function rootMeanSquare(samples: Float32Array): number {
  return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)
}

/** A context that is closed already refuses, which is as good. */
export const closeAudioContext = (context: AudioContext) => void context.close().catch(() => {})

/** Tells how loud it is, from 0 to 1, until the returned function is called. */
export function watchLevel(stream: MediaStream, gain: number, onLevel: (level: number) => void): () => void {
  let context: AudioContext | undefined
  let timer: ReturnType<typeof setInterval> | undefined
  try {
    context = new AudioContext()
    const analyser = Object.assign(context.createAnalyser(), { fftSize: LEVEL_SAMPLES })
    context.createMediaStreamSource(stream).connect(analyser)
    const bytes = new Uint8Array(LEVEL_SAMPLES)
    timer = setInterval(() => {
      analyser.getByteTimeDomainData(bytes)
      onLevel(Math.min(1, gain * rootMeanSquare(Float32Array.from(bytes, (byte) => (byte - 128) / 128))))
    }, LEVEL_EVERY_MS)
  } catch {
    // The recording matters, the meter doesn't.
  }
  return () => {
    clearInterval(timer)
    if (context) closeAudioContext(context)
    context = undefined
  }
}
