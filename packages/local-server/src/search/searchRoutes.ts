import { Hono } from 'hono'
import { allowedTypos, boundedEditDistance, docTypeLabel, normalizeSearchText } from '@vandrel/shared'
import type { SignedIn } from '../accounts/session'
import { describeSummary } from '../documents/describeDocument'
import { documentsOf } from '../documents/documentRoutes'
import type { StoredDocument } from '../documents/document'
import { documentFilter } from '../documents/filterDocuments'
import { readPage } from '../http/page'
import type { Server } from '../server'
import { markSnippet } from './markSnippet'

export function searchRoutes(server: Server) {
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => {
    const startedAt = performance.now()
    const matches = documentFilter(c.req.query())
    const query = (c.req.query('q') ?? '').trim().slice(0, 500)
    const terms = normalizeSearchText(query).split(' ').filter(Boolean)
    const corpus = documentsOf(server, c.var.session.tenant.id)
    const hits = corpus
      .filter(matches)
      .map((document) => ({ id: document.id, document, score: scoreDocument(server, document, terms) }))
      .filter(({ score }) => score > 0)
      .sort((a, b) => b.score - a.score)
    const { items, nextCursor } = readPage(c, hits)
    return c.json({
      items: items.map(({ document, id }) => ({
        document: describeSummary(server, document),
        page: null,
        snippet: markSnippet(server.records.get('texts', id)?.text ?? '', terms),
      })),
      nextCursor,
      total: hits.length,
      corpusSize: corpus.length,
      tookMs: Math.round(performance.now() - startedAt),
      parsed: { text: query },
      spelledAs: null,
    })
  })

  return routes
}

/** Every term must occur; one in the title or the sender counts more than one in the text. */
function scoreDocument(server: Server, document: StoredDocument, terms: string[]): number {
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
