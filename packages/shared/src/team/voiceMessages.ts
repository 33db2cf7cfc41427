import { fnv1a } from '../text/fnv1a'

/** The longest voice message: five minutes. */
export const VOICE_MESSAGE_MAX_MS = 300_000

/** How many bars the waveform of a voice message has. */
const WAVEFORM_BARS = 36

const LOWEST_BAR = 0.08
const BAR_WITHOUT_LEVELS = 0.12

const clamp = (level: number, lowest = LOWEST_BAR) => Math.min(1, Math.max(lowest, level))

/** The bars of a voice message's waveform: each is the loudest moment of its stretch. */
export function resampleLevels(levels: readonly number[], bars = WAVEFORM_BARS): number[] {
  return Array.from({ length: bars }, (_, bar) => {
    if (levels.length === 0) return BAR_WITHOUT_LEVELS
    const from = Math.floor((bar * levels.length) / bars)
    const to = Math.max(from + 1, Math.floor(((bar + 1) * levels.length) / bars))
    return clamp(Math.max(...levels.slice(from, to)))
  })
}

/** The bars of decoded sound, the loudest of them at full height. */
export function waveformFromSamples(samples: ArrayLike<number>, bars = WAVEFORM_BARS): number[] {
  if (samples.length === 0) return Array.from({ length: bars }, () => BAR_WITHOUT_LEVELS)
  const width = Math.max(1, Math.floor(samples.length / bars))
  const peaks = Array.from({ length: bars }, (_, bar) => {
    let peak = 0
    const end = Math.min(samples.length, (bar + 1) * width)
    for (let at = bar * width; at < end; at++) peak = Math.max(peak, Math.abs(samples[at]!))
    return peak
  })
  const loudest = Math.max(0.000001, ...peaks)
  return peaks.map((peak) => clamp(peak / loudest))
}

/** Stands for the waveform until the sound itself is there; the same seed always gives the same bars. */
export function waveformFromSeed(seed: string, bars = WAVEFORM_BARS): number[] {
  let state = fnv1a(seed)
  return Array.from({ length: bars }, (_, bar) => {
    state = Math.imul(state ^ (state >>> 15), 2246822507)
    state = Math.imul(state ^ (state >>> 13), 3266489909)
    const random = ((state ^ (state >>> 16)) >>> 0) / 4294967295
    const shape = 0.55 + 0.45 * Math.sin((Math.PI * bar) / bars)
    return clamp(0.25 + random * 0.75 * shape, BAR_WITHOUT_LEVELS)
  })
}
