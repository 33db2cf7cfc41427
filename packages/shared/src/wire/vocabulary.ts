import type { VocabularyKind } from '../packs/vocabularyKinds'

/** A word of the firm that dictation and reading shall know. */
export interface VocabularyItem {
  id: string
  term: string
  kind: VocabularyKind
}

export interface VocabularyList {
  items: VocabularyItem[]
  /** Further terms that the system knows by itself. */
  known: string[]
}
