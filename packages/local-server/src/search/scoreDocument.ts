/*
 * Ranks one document against the words of a query. The query is normalized and split into terms,
 * and each term is graded against two word lists: one from the title, sender, project, type, tags
 * and file name, the other from the stored text. The better grade of each term is added up, and a
 * term without a match makes the whole score 0.
 */
import { allowedTypos, boundedEditDistance, docTypeLabel, normalizeSearchText } from '@vandrel/shared'
import type { StoredDocument } from '../documents/document'
import type { Server } from '../server'

export const searchTerms = (query: string) => normalizeSearchText(query).split(' ').filter(Boolean)

/** Above 0 when every term occurs; one in the title or the sender counts more than one in the text. */
export function scoreDocument(server: Server, document: StoredDocument, terms: string[]): number {
  if (terms.length === 0) return 1
  const sender = document.senderId ? (server.records.get('parties', document.senderId)?.name ?? '') : ''
  const project = document.caseId ? (server.records.get('cases', document.caseId)?.name ?? '') : ''
  const heading = [
    document.title,
    sender,
    project,
    docTypeLabel(document.docType),
    ...document.tags,
    document.fileName,
  ]
  const headingWords = normalizeSearchText(heading.join(' ')).split(' ')
  const textWords = normalizeSearchText(server.records.get('texts', document.id)?.text ?? '').split(' ')
  let sum = 1
  for (const term of terms) {
    // Heading matches weigh 9, 6 or 3 and text matches 3, 2 or 1, so a mistyped word in the
    // heading equals an exact one in the text.
    const score = Math.max(3 * bestMatch(term, headingWords), bestMatch(term, textWords))
    if (score === 0) return 0
    sum += score
  }
  return sum
}

function bestMatch(term: string, words: string[]): number {
  const typos = allowedTypos(term.length)
  let best = 0
  for (const word of words) {
    if (word === term) return 3
    if (word.startsWith(term)) best = 2
    else if (best === 0 && typos > 0 && boundedEditDistance(term, word, typos) <= typos) best = 1
  }
  return best
}
