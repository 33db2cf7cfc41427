/** Words in a document, in lower case, that suggest a tag for it. */
export interface VocabularyTag {
  readonly tag: string
  readonly match: readonly string[]
}

/** The tags that every trade can use. */
export const BASE_VOCABULARY: readonly VocabularyTag[] = [
  { tag: 'Versicherung', match: ['versicherung', 'versicherungsschein', 'police', 'haftpflicht'] },
  { tag: 'Miete', match: ['miete', 'mietvertrag', 'mietzins'] },
  { tag: 'Strom', match: ['strom', 'stromlieferung', 'kwh'] },
  { tag: 'Telefon & Internet', match: ['mobilfunk', 'telefon', 'internet', 'dsl', 'glasfaser'] },
  {
    tag: 'Fahrzeug',
    match: ['kfz', 'fahrzeug', 'kennzeichen', 'tüv', 'hauptuntersuchung', 'leasing', 'werkstatt'],
  },
  { tag: 'Software', match: ['software', 'lizenz', 'abonnement', 'saas'] },
  {
    tag: 'Steuer',
    match: ['umsatzsteuer', 'gewerbesteuer', 'einkommensteuer', 'körperschaftsteuer', 'vorauszahlung'],
  },
  { tag: 'Lohn', match: ['lohn', 'gehalt', 'sozialversicherung'] },
]

/** A tag for each of a trade's own kinds of documents. */
export function subtypeVocabulary(
  subtypes: readonly { readonly label: string; readonly keywords: readonly string[] }[],
): VocabularyTag[] {
  return subtypes.map(({ label, keywords }) => ({ tag: label, match: keywords }))
}
