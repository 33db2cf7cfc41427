/*
 * Serves /search: searchDocuments interprets the query and ranks the papers, readPage cuts out one
 * page, and each hit on it gets a summary, a page number and a marked snippet. If a typo was
 * mended, the answer also carries the query in its corrected spelling, taken from the best hit.
 */
import type { DocumentSearchHit, DocumentSearchResponse } from '@vandrel/shared/wire/search'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { describeSummary } from '../documents/describeDocument'
import { counts, documentsOf, textOf, type StoredDocument } from '../documents/documents'
import { documentFilter } from '../documents/filterDocuments'
import { readPage } from '../http/page'
import { markSnippet } from './markSnippet'
import { foldWords } from './matchDocument'
import { bestPage, searchDocuments } from './searchDocuments'

const QUERY_LENGTH = 500

export default {
  routes(api) {
    api.get('/search', (c) => {
      const { session } = c.var
      const startedAt = performance.now()
      const query = (c.req.query('q') ?? '').trim().slice(0, QUERY_LENGTH)
      const { parsed, typed, terms, hits } = searchDocuments(session, query, documentFilter(c.req.query()))
      const { items, nextCursor } = readPage(c, hits)
      // Unless a respelling was tried, terms is the same array as typed, so comparing the two by
      // identity is enough below.
      return c.json({
        items: items.map((document) => describeHit(session, document, terms)),
        nextCursor,
        total: hits.length,
        corpusSize: documentsOf(session).filter(counts).length,
        tookMs: Math.round(performance.now() - startedAt),
        parsed,
        spelledAs:
          terms !== typed && hits[0]
            ? { query: respelledQuery(query, typed, terms, wordsOf(session, hits[0])) }
            : null,
      } satisfies DocumentSearchResponse)
    })
  },
} satisfies Subject

const wordsOf = (session: Session, document: StoredDocument) =>
  `${document.title} ${textOf(session, document)}`.match(/\p{L}+/gu) ?? []

/** The query with the corrected words as a paper writes them: terms have lost capitals and umlauts. */
function respelledQuery(
  query: string,
  typed: readonly string[],
  terms: readonly string[],
  written: readonly string[],
): string {
  // For gerichtsstand this returns Gerichtsstand if the best hit writes it so; if the hit lacks
  // the word, the folded term is used.
  const asWritten = (term: string) => written.find((word) => foldWords(word).trim() === term) ?? term
  return query.replace(/\p{L}+/gu, (word) => {
    // typed and terms run parallel, so one index serves both. Words that were parsed into a date
    // or a party are not in typed and stay as they were asked.
    const at = typed.indexOf(foldWords(word).trim())
    return at >= 0 && terms[at] !== typed[at] ? asWritten(terms[at]!) : word
  })
}

function describeHit(
  session: Session,
  document: StoredDocument,
  terms: readonly string[],
): DocumentSearchHit {
  // bestPage names page 1 even if no page holds a term, so the number is passed on only along with
  // a snippet.
  const { page, text } = bestPage(session, document, terms)
  const snippet = markSnippet(text, terms)
  return { document: describeSummary(session, document), page: snippet ? page : null, snippet }
}
