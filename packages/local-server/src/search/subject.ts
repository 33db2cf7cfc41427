import { allowedTypos, boundedEditDistance, todayIso } from '@vandrel/shared'
import type { DocumentSearchHit, DocumentSearchResponse } from '@vandrel/shared/wire/search'
import { caseNamed, cases } from '../cases/cases'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { describeSummary } from '../documents/describeDocument'
import { counts, documentsOf, parties, textOf, texts, type StoredDocument } from '../documents/documents'
import { documentFilter } from '../documents/filterDocuments'
import { savedSearchFilter } from '../folders/savedSearch'
import { readPage } from '../http/page'
import { markSnippet } from './markSnippet'
import { foldWords, matchDocument, matchTerm, searchableText, searchTerms } from './matchDocument'
import { parseQuery, type ParsedQuery } from './parseQuery'

const QUERY_LENGTH = 500

export default {
  routes(api) {
    api.get('/search', (c) => {
      const { session } = c.var
      const startedAt = performance.now()
      const corpus = documentsOf(session)
      const query = (c.req.query('q') ?? '').trim().slice(0, QUERY_LENGTH)
      const parsed = understand(session, query, corpus)
      const candidates = corpus.filter(documentFilter(c.req.query())).filter(parsedFilter(session, parsed))

      const typed = searchTerms(parsed.text)
      let terms = typed
      let hits = rank(session, candidates, terms)
      if (hits.length === 0) {
        terms = typed.map((term) => respell(session, candidates, term))
        hits = rank(session, candidates, terms)
      }
      const { items, nextCursor } = readPage(c, hits)
      return c.json({
        items: items.map((document) => describeHit(session, document, terms)),
        nextCursor,
        total: hits.length,
        corpusSize: corpus.filter(counts).length,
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

function understand(session: Session, query: string, corpus: readonly StoredDocument[]): ParsedQuery {
  const senderIds = new Set(corpus.map(({ senderId }) => senderId))
  return parseQuery(query, {
    today: todayIso(),
    partyNames: parties(session)
      .list(({ id }) => senderIds.has(id))
      .map(({ name }) => name),
    caseNames: cases(session)
      .list()
      .map(({ name }) => name),
  })
}

function parsedFilter(
  session: Session,
  { docType, party, caseName, fields, text: _text, ...bounds }: ParsedQuery,
) {
  const matches = savedSearchFilter(session, {
    ...bounds,
    status: ['processing', 'needs_review', 'filed', 'error', 'voided'], // the request's own filter decides on that
    partyName: party,
    caseId: caseName && caseNamed(session, caseName)?.id,
    fields: fields?.map(({ key, value }) => ({ key, op: 'contains', value })),
  })
  return (document: StoredDocument) => (!docType || document.docType === docType) && matches(document)
}

/** The best matches first, and of equal ones the newest. */
function rank(session: Session, candidates: readonly StoredDocument[], terms: readonly string[]) {
  return candidates
    .map((document) => ({ document, score: matchDocument(session, document, terms) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ document }) => document)
}

/** For a term that occurs nowhere: the nearest word that does. Numbers are never guessed. */
function respell(session: Session, candidates: readonly StoredDocument[], term: string): string {
  const typos = /\d/.test(term) ? 0 : allowedTypos(term.length)
  if (typos === 0 || candidates.some((document) => matchDocument(session, document, [term]) > 0)) return term
  // Only words that begin alike are compared, which spares splitting every text.
  const similar = new RegExp(
    ` (${term[0]}[a-z]{${term.length - 1 - typos},${term.length - 1 + typos}})(?= )`,
    'g',
  )
  let best = { word: term, distance: typos + 1 }
  for (const document of candidates) {
    const { heading, body } = searchableText(session, document)
    for (const [, word = ''] of `${heading}${body}`.matchAll(similar)) {
      const distance = boundedEditDistance(term, word, typos)
      if (distance === 1) return word
      if (distance < best.distance) best = { word, distance }
    }
  }
  return best.word
}

const wordsOf = (session: Session, document: StoredDocument) =>
  `${document.title} ${textOf(session, document)}`.match(/\p{L}+/gu) ?? []

/** The query with the corrected words as a paper writes them: terms have lost capitals and umlauts. */
function respelledQuery(
  query: string,
  typed: readonly string[],
  terms: readonly string[],
  written: readonly string[],
): string {
  const asWritten = (term: string) => written.find((word) => foldWords(word).trim() === term) ?? term
  return query.replace(/\p{L}+/gu, (word) => {
    const at = typed.indexOf(foldWords(word).trim())
    return at >= 0 && terms[at] !== typed[at] ? asWritten(terms[at]!) : word
  })
}

/** The snippet comes from the page that holds most of the terms. */
function describeHit(
  session: Session,
  document: StoredDocument,
  terms: readonly string[],
): DocumentSearchHit {
  const pages = texts(session).get(document.id)?.pages ?? []
  const found = pages.map(foldWords).map((words) => terms.filter((term) => matchTerm(words, term) > 0).length)
  const at = found.indexOf(Math.max(...found))
  const snippet = markSnippet(pages[at] ?? '', terms)
  return { document: describeSummary(session, document), page: snippet ? at + 1 : null, snippet }
}
