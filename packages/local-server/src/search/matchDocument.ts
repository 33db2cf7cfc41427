import { docTypeLabel, normalizeSearchText } from '@vandrel/shared'
import { cases, fileNumberOf } from '../cases/cases'
import { wholeFirm, type Firm } from '../core/session'
import { senderOf, texts, type StoredDocument } from '../documents/documents'

/** Shorter terms only find the beginnings of words; from here on also "holz" in "Massivholzplatte". */
const INSIDE_WORDS_FROM = 4
const HEADING_WEIGHT = 3

/** "1.615,19" is one value, and "G-118" one number: not the figures in it. */
const FIGURE = /^\d+(?:[.,]\d+)+$|^(?=.*\d)[\p{L}\d]+(?:[-/][\p{L}\d]+)+$/u

export const searchTerms = (query: string) =>
  query
    .split(/\s+/)
    .flatMap((word) => {
      const folded = foldWords(word).trim()
      return FIGURE.test(word) ? [folded] : folded.split(' ')
    })
    .filter(Boolean)

/** Above 0 when every term occurs; one in the title or the sender counts more than one in the text. */
export function matchDocument(firm: Firm, document: StoredDocument, terms: readonly string[]): number {
  if (terms.length === 0) return 1
  const { heading, body } = searchableText(firm, document)
  let sum = 0
  for (const term of terms) {
    const score = HEADING_WEIGHT * matchTerm(heading, term) || matchTerm(body, term)
    if (score === 0) return 0
    sum += score
  }
  return sum
}

/** A whole word counts 3, its beginning 2, a piece of it 1. `words` is folded, with a blank at both ends. */
export function matchTerm(words: string, term: string): number {
  if (!words.includes(term)) return 0
  if (words.includes(` ${term} `)) return 3
  if (words.includes(` ${term}`)) return 2
  return !term.includes(' ') && term.length >= INSIDE_WORDS_FROM ? 1 : 0
}

/** With a blank at both ends. The points between thousands go: people type them, or they don't. */
export const foldWords = (text: string) =>
  ` ${normalizeSearchText(text.replace(/(?<=\d)\.(?=\d{3}(?:,\d|\D|$))/g, ''))} `

// Records are replaced when they change, so what is folded once for a record stays true.
const folded = new WeakMap<object, string>()

function foldOnce<Source extends object>(
  record: Source | undefined,
  textOf: (record: Source) => string,
): string {
  if (!record) return ''
  if (!folded.has(record)) folded.set(record, foldWords(textOf(record)))
  return folded.get(record)!
}

export function searchableText(firm: Firm, document: StoredDocument) {
  const own = foldOnce(document, ({ title, docType, tags, fileName, fieldValues, amountGross, trash }) =>
    [
      title,
      senderOf(firm, document),
      docTypeLabel(docType),
      trash && 'Papierkorb',
      ...tags,
      fileName,
      (amountGross ?? 0) >= 1000 ? amountGross?.toFixed(2) : null, // printed with a point that nobody types
      ...Object.values(fieldValues),
    ].join(' '),
  )
  const project = foldOnce(
    cases(firm).get(document.caseId),
    (one) => `${one.name} ${fileNumberOf(one) ?? ''}`,
  )
  return {
    heading: own + project,
    body: foldOnce(texts(wholeFirm(firm)).get(document.id), ({ pages }) => pages.join(' ')),
  }
}
