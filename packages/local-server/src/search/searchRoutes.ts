/*
 * Answers a search with one page of the tenant's documents that pass the request's filters and
 * score above 0, best first. The words are only matched, not interpreted: parsed returns the
 * trimmed query, cut to 500 characters, as plain text.
 */
import { Hono } from 'hono'
import type { SignedIn } from '../accounts/session'
import { describeSummary } from '../documents/describeDocument'
import { documentsOf } from '../documents/findDocuments'
import { documentFilter } from '../documents/filterDocuments'
import { readPage } from '../http/page'
import type { Server } from '../server'
import { markSnippet } from './markSnippet'
import { scoreDocument, searchTerms } from './scoreDocument'

export function searchRoutes(server: Server) {
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => {
    const startedAt = performance.now()
    const matches = documentFilter(c.req.query())
    const query = (c.req.query('q') ?? '').trim().slice(0, 500)
    const terms = searchTerms(query)
    const corpus = documentsOf(server, c.var.session.tenant.id)
    // An empty query has no terms and scores each document 1, so the stable sort keeps the order
    // of documentsOf.
    const hits = corpus
      .filter(matches)
      .map((document) => ({ id: document.id, document, score: scoreDocument(server, document, terms) }))
      .filter(({ score }) => score > 0)
      .sort((a, b) => b.score - a.score)
    // Summaries and snippets are built for this page alone, while total counts the hits of all
    // pages.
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
