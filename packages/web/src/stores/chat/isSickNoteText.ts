import { normalizeSearchText } from '@vandrel/shared'

const SICK_WORDS = /\b(krank\w*|arbeitsunfaehig\w*|e?au|attest)\b/
const OTHER_MATTERS = /\b(formular\w*|rechnung\w*|suche?|finde|krankenkasse\w*|krankenversicherung\w*)\b/

/** Whether the files of this question are likely a sick note, which only few may see. */
export function isSickNoteText(question: string): boolean {
  const words = normalizeSearchText(question)
  return SICK_WORDS.test(words) && !OTHER_MATTERS.test(words)
}
