/*
 * Turns whatever was stored about the voice into a complete `VoicePrefs`. `normalizeVoicePrefs`
 * mends each field separately, so one bad value doesn't cost the user the others. `devicePrefs`
 * gets it together with the storage key and hands back the preferences and the functions to load
 * and set them; the speech queue awaits the loading before it picks an engine.
 */
import { consentsIn, devicePrefs, fieldsOf, textOfAtMost } from '../device/devicePrefs'

/**
 * Both the type and the check of stored values derive from this list, so a new source is added
 * here alone.
 */
export const DICTATION_SOURCES = ['auto', 'device', 'server', 'browser'] as const
export const RATE_MIN = 0.7
export const RATE_MAX = 1.6

export type DictationSource = (typeof DICTATION_SOURCES)[number]
export type SpeechEngine = 'device' | 'server'

export interface VoicePrefs {
  dictation: DictationSource
  whisperModel: string
  /** The speech models whose download the user has allowed. */
  consented: string[]
  readAloud: SpeechEngine
  /** Empty for the device's German default. */
  deviceVoice: string
  /** Empty for the server's default. */
  serverVoice: string
  rate: number
  readAfterVoice: boolean
  /** After reading aloud, the microphone listens again. */
  handsFree: boolean
}

export const VOICE_DEFAULTS: Readonly<VoicePrefs> = {
  dictation: 'auto',
  whisperModel: 'onnx-community/whisper-base',
  consented: [],
  readAloud: 'device',
  deviceVoice: '',
  serverVoice: '',
  rate: 1,
  readAfterVoice: true,
  handsFree: false,
}

/**
 * Only real booleans count: a stored 0 gives the default, not false.
 */
const flagOr = (otherwise: boolean, value: unknown) => (typeof value === 'boolean' ? value : otherwise)

function rateOf(value: unknown): number {
  // NaN has to be caught here, as `Math.min` and `Math.max` would pass it on.
  if (typeof value !== 'number' || !Number.isFinite(value)) return VOICE_DEFAULTS.rate
  return Math.min(RATE_MAX, Math.max(RATE_MIN, Math.round(value * 10) / 10))
}

export function normalizeVoicePrefs(value: unknown): VoicePrefs {
  const stored = fieldsOf(value)
  // An empty `whisperModel` falls back to the default, whereas an empty voice is kept, since it
  // has a meaning of its own.
  return {
    dictation: DICTATION_SOURCES.find((source) => source === stored.dictation) ?? VOICE_DEFAULTS.dictation,
    whisperModel: textOfAtMost(200, stored.whisperModel) || VOICE_DEFAULTS.whisperModel,
    consented: consentsIn(stored.consented),
    readAloud: stored.readAloud === 'server' ? 'server' : 'device',
    deviceVoice: textOfAtMost(200, stored.deviceVoice),
    serverVoice: textOfAtMost(100, stored.serverVoice),
    rate: rateOf(stored.rate),
    readAfterVoice: flagOr(VOICE_DEFAULTS.readAfterVoice, stored.readAfterVoice),
    handsFree: flagOr(VOICE_DEFAULTS.handsFree, stored.handsFree),
  }
}

export const {
  prefs: voicePrefs,
  load: loadVoicePrefs,
  set: setVoicePrefs,
} = devicePrefs('zandro.voice', normalizeVoicePrefs)
