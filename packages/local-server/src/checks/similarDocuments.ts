import type { SimilarDocument } from '@vandrel/shared/wire/documentRecord'
import type { Session } from '../core/session'
import { counts, documentsOf, textOf, type StoredDocument } from '../documents/documents'

const LEAST_SHARE = 0.5
const MOST_SHOWN = 5
/** Keeps the comparison quick in a large archive and with long files. */
const MOST_COMPARED = 200
const COMPARED_CHARACTERS = 6000

/** Every run of three words. */
function phrasesOf(text: string) {
  const words = text.slice(0, COMPARED_CHARACTERS).toLowerCase().split(/\s+/).filter(Boolean)
  return new Set(words.slice(2).map((word, at) => `${words[at]} ${words[at + 1]} ${word}`))
}

function equalShare(one: Set<string>, other: Set<string>) {
  const common = [...one].filter((phrase) => other.has(phrase)).length
  return common === 0 ? 0 : common / Math.max(one.size, other.size)
}

/** Among the newest papers of the same type and sender that the caller may see; the most alike first. */
export function similarDocuments(session: Session, document: StoredDocument): SimilarDocument[] {
  const own = phrasesOf(textOf(session, document))
  return documentsOf(session)
    .filter(
      ({ id, docType, senderId }) =>
        id !== document.id && docType === document.docType && senderId === document.senderId,
    )
    .filter(counts)
    .slice(0, MOST_COMPARED)
    .map((other) => {
      const { id, title, docType, documentDate } = other
      return { id, title, docType, documentDate, score: equalShare(own, phrasesOf(textOf(session, other))) }
    })
    .filter(({ score }) => score >= LEAST_SHARE)
    .sort((a, b) => b.score - a.score)
    .slice(0, MOST_SHOWN)
}
