import type { VocabularyList } from '@vandrel/shared/wire/vocabulary'
import { readLocalJson, writeLocalJson, writeLocalText } from '@/platform/localText'

const VOCABULARY_KEY = 'zandro.offline-vocab.v1'
const WORDS_MAX = 500

/** Keeps the firm's own words on the device, so that its search can correct typing errors without network. */
export function saveOfflineVocab(words: readonly string[]) {
  writeLocalJson(VOCABULARY_KEY, words.slice(0, WORDS_MAX))
}

/** The firm's own terms come first: they must not be the ones that are cut off. */
export const rememberVocabulary = ({ items, known }: VocabularyList) =>
  saveOfflineVocab([...items.map(({ term }) => term), ...known])

export function loadOfflineVocab(): string[] {
  const words = readLocalJson(VOCABULARY_KEY)
  return Array.isArray(words) ? words.filter((word) => typeof word === 'string') : []
}

export function clearOfflineVocab() {
  writeLocalText(VOCABULARY_KEY, null)
}
