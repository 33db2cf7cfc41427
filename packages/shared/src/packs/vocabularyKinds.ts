/** The firm's own words, which dictation spells right and search finds despite typing errors. */
export const VOCABULARY_KINDS = ['supplier', 'project', 'term', 'person'] as const

export type VocabularyKind = (typeof VOCABULARY_KINDS)[number]

export const VOCABULARY_KIND_LABELS: Readonly<Record<VocabularyKind, string>> = {
  supplier: 'Lieferant / Kunde',
  project: 'Projekt / Baustelle',
  term: 'Fachwort',
  person: 'Person',
}
