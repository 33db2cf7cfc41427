/*
 * Checks that the question names as many papers as the route carries ids. Twelve selected give
 * "nur 10 von 12 Dokumenten" and the first ten as `doc`.
 */
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { chatRouteWithQuestion } from '@/design/widgets/chatRoute'
import { selectionSubject } from './bulkTexts'

it('asks about as many papers as go along with the question', () => {
  const papers = Array.from({ length: 12 }, (_, at) => `Rechnung ${at}`)
  const router = createRouter({ history: createMemoryHistory(), routes: [] })
  const ask = (documentIds: string[]) =>
    chatRouteWithQuestion(router, 'Summe?', { documentIds }, selectionSubject(documentIds))
  expect(ask(papers)).toMatchObject({
    query: { q: expect.stringContaining('nur 10 von 12 Dokumenten: '), doc: papers.slice(0, 10) },
  })
  // Dropping two of twelve leaves exactly ten, which all go along, so the text has no "nur".
  expect(ask(papers.slice(2))).toMatchObject({
    query: { q: expect.stringContaining('„10 Dokumente: '), doc: papers.slice(2) },
  })
})
