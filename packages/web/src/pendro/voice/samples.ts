/*
 * Prepares a recording for the speech models: decodes it, mixes its channels into one and brings
 * that to 16 kHz. Mixing comes first, so only one channel has to be resampled. A separate check
 * tells whether samples hold any sound. A single channel already at 16 kHz is passed on without a
 * copy, so the result can share memory with the decoded audio.
 */
import { closeAudioContext, rootMeanSquare } from './microphone'

/** What the speech models expect. */
const MODEL_RATE = 16_000
/**
 * 1600 samples, a tenth of a second.
 */
const SILENCE_WINDOW = MODEL_RATE / 10
const QUIETEST_SOUND = 0.006

const UNREADABLE = 'Audio lässt sich auf diesem Gerät nicht auswerten.'

export function mixToMono(channels: Float32Array[]): Float32Array {
  if (channels.length <= 1) return channels[0] ?? new Float32Array()
  const mono = new Float32Array(Math.min(...channels.map(({ length }) => length)))
  return mono.map((_, index) => channels.reduce((sum, channel) => sum + channel[index]!, 0) / channels.length)
}

export function resampleTo16k(samples: Float32Array, rate: number): Float32Array {
  if (rate === MODEL_RATE || samples.length === 0) return samples
  const ratio = rate / MODEL_RATE
  // Three samples at 48 kHz give one. At least one is kept, so that a very short sound doesn't
  // vanish.
  return new Float32Array(Math.max(1, Math.floor(samples.length / ratio))).map((_, index) => {
    const position = index * ratio
    const before = Math.floor(position)
    const from = samples[before] ?? 0
    // Position 1.5 lies halfway between samples 1 and 2. After the last sample there is no next
    // one, so its value is held.
    return from + ((samples[before + 1] ?? from) - from) * (position - before)
  })
}

/** A speech model makes up words for silence, so it isn't asked. */
export function isSilent(samples: Float32Array): boolean {
  // Measured window by window, as a short word would be lost in the average of a long recording.
  // No samples at all count as silent.
  for (let start = 0; start < samples.length; start += SILENCE_WINDOW) {
    if (rootMeanSquare(samples.subarray(start, start + SILENCE_WINDOW)) >= QUIETEST_SOUND) return false
  }
  return true
}

function openContext(): AudioContext {
  try {
    // Decoding converts to the context's rate, so the later resampling then has nothing left to
    // do.
    return new AudioContext({ sampleRate: MODEL_RATE })
  } catch {
    return new AudioContext() // it decodes at a rate of its own
  }
}

export async function decodeToMono16k(recording: Blob): Promise<Float32Array> {
  if (typeof AudioContext === 'undefined') throw new Error(UNREADABLE)
  if (recording.size === 0) return new Float32Array() // stopped at once
  const bytes = await recording.arrayBuffer()
  const context = openContext()
  const audio = await context
    .decodeAudioData(bytes)
    .catch((cause) => Promise.reject(new Error(UNREADABLE, { cause })))
    .finally(() => closeAudioContext(context))
  const channels = Array.from({ length: audio.numberOfChannels }, (_, index) => audio.getChannelData(index))
  return resampleTo16k(mixToMono(channels), audio.sampleRate)
}
