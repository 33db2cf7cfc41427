/*
 * Checks how a question is worded with its subject's title, and how its context becomes a query.
 */
import { expect, it } from 'vitest'
import type { Router } from 'vue-router'
import { chatRouteWithQuestion } from './chatRoute'

const routerWith = (...names: string[]) => ({ hasRoute: (name: string) => names.includes(name) }) as Router

it.each([
  [' Bezahlt? ', null, 'Bezahlt?'],
  ['Bezahlt?', ' Rechnung 4711 ', 'Zu „Rechnung 4711“: Bezahlt?'],
  ['Ist rechnung 4711 bezahlt?', 'Rechnung 4711', 'Ist rechnung 4711 bezahlt?'],
  ['x'.repeat(2500), 'A', `Zu „A“: ${'x'.repeat(2500)}`],
])('words question %#', (text, title, q) => {
  // A null title becomes an empty subject, which any question contains, so no prefix is added. The
  // 2500 characters pass uncut, although they exceed ASK_PREFILL_MAX.
  expect(chatRouteWithQuestion(routerWith('chat'), text, null, title)).toEqual({ name: 'chat', query: { q } })
})

it('carries the first ten documents, the folder and the project', () => {
  // Twelve ids, the first one empty. Empty ones go before the cut to ten, so 'a' to 'j' remain and
  // 'k' falls away.
  const context = { documentIds: ['', ...'abcdefghijk'], folderId: 'f', caseId: 'c' }
  expect(chatRouteWithQuestion(routerWith(), 'Was?', context)).toEqual({
    path: '/',
    query: { q: 'Was?', doc: [...'abcdefghij'], folder: 'f', case: 'c' },
  })
})
