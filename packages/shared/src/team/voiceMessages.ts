/** The longest voice message: five minutes. */
export const VOICE_MESSAGE_MAX_MS = 300_000

const LOWEST_BAR = 0.08
const BAR_WITHOUT_LEVELS = 0.12

/** The bars of a voice message's waveform: each is the loudest moment of its stretch. */
export function resampleLevels(levels: readonly number[], bars = 36): number[] {
  return Array.from({ length: bars }, (_, bar) => {
    if (levels.length === 0) return BAR_WITHOUT_LEVELS
    const from = Math.floor((bar * levels.length) / bars)
    const to = Math.max(from + 1, Math.floor(((bar + 1) * levels.length) / bars))
    return Math.min(1, Math.max(LOWEST_BAR, ...levels.slice(from, to)))
  })
}
