const VOCABULARY_KEY = 'zandro.offline-vocab.v1'
const WORDS_MAX = 500

/** Keeps the firm's own words on the device, so that its search can correct typing errors without network. */
export function saveOfflineVocab(words: readonly string[]) {
  try {
    localStorage.setItem(VOCABULARY_KEY, JSON.stringify(words.slice(0, WORDS_MAX)))
  } catch {
    // The search works without them.
  }
}

export function loadOfflineVocab(): string[] {
  try {
    const words: unknown = JSON.parse(localStorage.getItem(VOCABULARY_KEY) ?? '[]')
    return Array.isArray(words) ? words.filter((word) => typeof word === 'string') : []
  } catch {
    return []
  }
}

export function clearOfflineVocab() {
  try {
    localStorage.removeItem(VOCABULARY_KEY)
  } catch {
    // A blocked storage holds none.
  }
}
