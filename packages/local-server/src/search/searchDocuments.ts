import { allowedTypos, boundedEditDistance, effectiveDate, localDayOf, todayIso } from '@vandrel/shared'
import { caseNamed, cases } from '../cases/cases'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import {
  allDocumentsOf,
  documentsOf,
  pageTextsOf,
  parties,
  type StoredDocument,
} from '../documents/documents'
import { savedSearchFilter } from '../folders/savedSearch'
import { isPurged } from '../protection/retention'
import { foldWords, matchDocument, matchTerm, searchableText, searchTerms } from './matchDocument'
import { parseQuery, type ParsedQuery } from './parseQuery'

/** What the person may see of the papers that a query describes. `terms` differ from `typed` when a typo was mended. */
export function searchDocuments(
  session: Session,
  query: string,
  isWanted: (document: StoredDocument) => boolean,
) {
  // Nothing else leads those there who may take a paper back.
  const isTrashWanted = isAdminRole(session.role) && /papierkorb/i.test(query)
  const corpus = isTrashWanted
    ? allDocumentsOf(session).filter((document) => !isPurged(session, document))
    : documentsOf(session)
  const wanted = corpus.filter(isWanted)
  const find = (isYearWord = false) => {
    const parsed = understand(session, query, corpus, isYearWord)
    const candidates = wanted.filter(parsedFilter(session, parsed))
    const typed = searchTerms(parsed.text)
    return { parsed, candidates, typed, terms: typed, hits: rank(session, candidates, typed) }
  }
  const asked = find()
  // The premium for 2027 is billed in December.
  const found = asked.hits.length === 0 && asked.typed.length > 0 ? find(true) : asked
  if (found.hits.length > 0) return found
  const { parsed, candidates, typed } = asked
  const terms = typed.map((term) => respell(session, candidates, term))
  return { parsed, typed, terms, hits: rank(session, candidates, terms) }
}

/** What a question asks of papers, as a test of them; the parsed `text` holds the words that ask for nothing known. */
export function conditionsOf(session: Session, question: string) {
  const parsed = understand(session, question, documentsOf(session))
  return { parsed, meets: parsedFilter(session, parsed) }
}

/** The page that holds most of the terms. */
export function bestPage(session: Session, document: StoredDocument, terms: readonly string[]) {
  const pages = pageTextsOf(session, document)
  const found = pages.map(foldWords).map((words) => terms.filter((term) => matchTerm(words, term) > 0).length)
  const at = Math.max(found.indexOf(Math.max(...found)), 0)
  return { page: at + 1, text: pages[at] ?? '' }
}

function understand(
  session: Session,
  query: string,
  corpus: readonly StoredDocument[],
  isYearWord = false,
): ParsedQuery {
  const senderIds = new Set(corpus.map(({ senderId }) => senderId))
  return parseQuery(query, {
    today: todayIso(),
    partyNames: parties(session)
      .list(({ id }) => senderIds.has(id))
      .map(({ name }) => name),
    caseNames: cases(session)
      .list()
      .map(({ name }) => name),
    isYearWord,
  })
}

function parsedFilter(
  session: Session,
  { docType, party, caseName, fields, orCameThen, from, to, text: _text, ...bounds }: ParsedQuery,
) {
  const matches = savedSearchFilter(session, {
    ...bounds,
    ...(!orCameThen && { from, to }),
    status: ['processing', 'needs_review', 'filed', 'error', 'voided'], // the request's own filter decides on that
    partyName: party,
    caseId: caseName && caseNamed(session, caseName)?.id,
    fields: fields?.map(({ key, value }) => ({ key, op: 'contains', value })),
  })
  return (document: StoredDocument) =>
    (!docType || document.docType === docType) &&
    (!orCameThen || [effectiveDate(document), localDayOf(document.createdAt)].includes(from!)) &&
    matches(document)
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
