import { normalizeSearchText } from '@vandrel/shared'

// A hospital is more often a customer's building than where the writer lies.
const SICK_WORDS = /\b(krank(?!enhaus)\w*|(bin|liege) im krankenhaus|arbeitsunfaehig\w*|e?au|attest)\b/
const OTHER_MATTERS = /\b(formular\w*|rechnung\w*|suche?|finde|krankenkasse\w*|krankenversicherung\w*)\b/

/** Whether the files of this question are likely a sick note, which only few may see. */
export function isSickNoteText(question: string): boolean {
  const words = normalizeSearchText(question)
  return SICK_WORDS.test(words) && !OTHER_MATTERS.test(words)
}
