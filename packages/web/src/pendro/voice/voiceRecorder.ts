/*
 * Records one voice message from the microphone and returns it as a blob with its type, duration,
 * file name and waveform bars. Starting asks for the microphone, wires a recorder to the stream,
 * then sets up the level meter, the ticker and the time limit. A stop, a cancel, a full recording
 * and a lost microphone all pass through the same ending, which fixes the end time and frees the
 * microphone. A counter shows a start that is still waiting for permission whether it has been
 * overtaken.
 */
import { resampleLevels, VOICE_MESSAGE_MAX_MS } from '@vandrel/shared'
import { photoStamp } from '@/platform/photos'
import {
  closeMicrophone,
  DEFAULT_AUDIO_TYPE,
  firstRecordableType,
  MICROPHONE_FAILED,
  recordAlone,
  refusalOf,
  watchLevel,
} from './microphone'
import { canCaptureVoice } from './voiceSupport'

export { canCaptureVoice as canRecordAudio }

/**
 * In bits per second: about 2 kB for each second, so a minute takes roughly 120 kB.
 */
export const VOICE_BITRATE = 16_000
export const VOICE_MIME_PREFERENCE = [
  'audio/webm;codecs=opus',
  'audio/ogg;codecs=opus',
  'audio/mp4',
  'audio/webm',
  'audio/ogg',
  'audio/aac',
]

const MICROPHONE = { echoCancellation: true, noiseSuppression: true, autoGainControl: true, channelCount: 1 }
const SLICE_MS = 1000
const TICK_MS = 200
const LEVEL_GAIN = 4

const FAILURES = {
  unsupported: 'Sprachnachrichten gehen auf diesem Gerät leider nicht.',
  denied: 'Bitte erlaube den Zugriff auf das Mikrofon, dann klappt die Sprachnachricht.',
  'no-device': 'Ich finde kein Mikrofon an diesem Gerät.',
  failed: MICROPHONE_FAILED,
  cancelled: 'Aufnahme abgebrochen.',
}

/**
 * The code is for the program, the message is a German sentence for the user. A caller may replace
 * the message while keeping the code.
 */
export class RecorderError extends Error {
  override readonly name = 'RecorderError'

  constructor(
    readonly code: keyof typeof FAILURES,
    message = FAILURES[code],
  ) {
    super(message)
  }
}

export interface VoiceRecorderOptions {
  maxMs?: number
  onTick?: (elapsedMs: number) => void
  onLevel?: (level: number) => void
  /** The recording is full, or has ended with its microphone; the caller decides whether it is sent. */
  onEnd?: (isFull: boolean) => void
}

export interface RecordedVoiceMessage {
  blob: Blob
  /** Without parameters. */
  mime: string
  durationMs: number
  fileName: string
  /** The bars of its waveform. */
  peaks: number[]
}

export const pickVoiceMime = () => firstRecordableType(VOICE_MIME_PREFERENCE)

export const recorderErrorFrom = (failure: unknown) => new RecorderError(refusalOf(failure))

export const baseMime = (mime: string) => mime.split(';')[0]!.trim() || DEFAULT_AUDIO_TYPE

export function voiceFileName(mime: string, now = new Date()): string {
  const ending = /mp4|aac/.test(mime) ? 'm4a' : mime.includes('ogg') ? 'ogg' : 'webm'
  return `sprachnachricht-${photoStamp(now).slice(0, -2)}.${ending}`
}

/**
 * A browser may refuse the type or the bit rate when the recorder is built. The second try leaves
 * both to the browser, so the type is then read from the recorder.
 */
function createRecorder(stream: MediaStream): { recorder: MediaRecorder; mime: string } {
  const mime = pickVoiceMime()
  try {
    const options = { audioBitsPerSecond: VOICE_BITRATE, ...(mime && { mimeType: mime }) }
    const recorder = new MediaRecorder(stream, options)
    return { recorder, mime: mime || recorder.mimeType }
  } catch {
    const recorder = new MediaRecorder(stream)
    return { recorder, mime: recorder.mimeType }
  }
}

/** Records a voice message, small enough for a bad line. */
export class VoiceRecorder {
  private recorder?: MediaRecorder
  private mime = ''
  private chunks: Blob[] = []
  private levels: number[] = []
  private startedAt = 0
  private endedAt = 0
  /** Raised by every start, stop and cancel: a microphone that is granted after that is not wanted any more. */
  private turn = 0
  private stopped = Promise.resolve()
  private release?: () => void

  constructor(private readonly options: VoiceRecorderOptions = {}) {}

  /**
   * Stays 0 until a recording has begun, and stands still once it has ended.
   */
  get elapsedMs() {
    return this.startedAt && (this.endedAt || Date.now()) - this.startedAt
  }

  get mimeType() {
    return this.mime
  }

  get active() {
    return this.recorder?.state === 'recording'
  }

  private get maxMs() {
    return this.options.maxMs ?? VOICE_MESSAGE_MAX_MS
  }

  async start(): Promise<void> {
    if (!canCaptureVoice()) throw new RecorderError('unsupported')
    this.cancel()
    const { turn } = this
    const stream = await navigator.mediaDevices
      .getUserMedia({ audio: MICROPHONE })
      .catch((failure) => Promise.reject(recorderErrorFrom(failure)))
    // Stop, cancel or another start may come while the browser still asks for permission. With
    // turn 1 remembered and 2 found here, the granted stream has no owner, so it is closed at once
    // or the microphone would stay on.
    if (turn !== this.turn) {
      closeMicrophone(stream)
      throw new RecorderError('cancelled')
    }
    try {
      this.record(stream)
    } catch {
      closeMicrophone(stream)
      throw new RecorderError('failed', 'Die Aufnahme lässt sich auf diesem Gerät nicht starten.')
    }
    this.watch(stream)
  }

  /**
   * The recorder delivers its last chunk only after it was told to stop, so the blob is built once
   * its stop event has come. List and details are taken before that wait, because a cancel or a
   * new start meanwhile resets the fields.
   */
  async stop(): Promise<RecordedVoiceMessage> {
    this.turn++
    this.end()
    const { chunks } = this
    const message = this.soFar()
    await this.stopped
    return { ...message, blob: new Blob(chunks, { type: message.mime }) }
  }

  /** What was recorded up to now, while it goes on. */
  soFar(): RecordedVoiceMessage {
    const mime = baseMime(this.mime)
    return {
      blob: new Blob(this.chunks, { type: mime }),
      mime,
      durationMs: Math.min(this.elapsedMs, this.maxMs),
      fileName: voiceFileName(mime),
      peaks: resampleLevels(this.levels),
    }
  }

  cancel() {
    this.turn++
    this.end()
    // New lists: the recorder's last chunk still goes to the old one.
    this.chunks = []
    this.levels = []
    this.startedAt = this.endedAt = 0
  }

  private record(stream: MediaStream) {
    const { recorder, mime } = createRecorder(stream)
    const { chunks } = this
    recorder.ondataavailable = ({ data }) => data.size > 0 && chunks.push(data)
    recordAlone(recorder, SLICE_MS)
    this.stopped = new Promise((resolve) => {
      recorder.onstop = () => {
        const isGone = recorder === this.recorder && !!this.release // by itself, when the microphone is unplugged
        if (isGone) this.end()
        resolve()
        if (isGone) this.options.onEnd?.(false)
      }
    })
    this.recorder = recorder
    this.mime = mime || DEFAULT_AUDIO_TYPE
    // Set last, so a recorder that fails to start leaves the elapsed time at 0.
    this.startedAt = Date.now()
  }

  private watch(stream: MediaStream) {
    const { onLevel, onTick, onEnd } = this.options
    const stopMeter = watchLevel(stream, LEVEL_GAIN, (level) => {
      this.levels.push(level)
      onLevel?.(level)
    })
    const ticker = setInterval(() => onTick?.(this.elapsedMs), TICK_MS)
    const limit = setTimeout(() => {
      this.end()
      onEnd?.(true)
    }, this.maxMs)

    this.release = () => {
      stopMeter()
      clearInterval(ticker)
      clearTimeout(limit)
      closeMicrophone(stream)
    }
  }

  /**
   * May run repeatedly: the first end time stays, and the release happens once. The stop event
   * arrives after the release is cleared, which is how its handler tells a wanted end from a lost
   * microphone and doesn't report the end a second time.
   */
  private end() {
    if (this.startedAt) this.endedAt ||= Date.now()
    if (this.recorder && this.recorder.state !== 'inactive') this.recorder.stop()
    this.release?.()
    this.release = undefined
  }
}
