/*
 * Pins down the wording and the fallbacks of the case kinds: singular and plural, values this
 * client doesn't know, and when a new project's kind earns a hint.
 */
import type { CaseStatus } from '@vandrel/shared/wire/cases'
import { expect, it } from 'vitest'
import { caseCountSummary, caseKindMeta, countCasesByStatus, newKindHint } from './caseKinds'

it.each([
  [1, 3, undefined, '1 Dokument · 3 offene Fristen'],
  [1, 3, false, '1 Dokument'],
  [0, 0, undefined, '0 Dokumente'],
  [12, 1, true, '12 Dokumente · 1 offene Frist'],
])('sums up %i documents and %i open deadlines', (documentCount, openDeadlines, withDeadlines, text) => {
  expect(caseCountSummary({ documentCount, openDeadlines }, withDeadlines)).toBe(text)
})

// On a plain object the key "constructor" would find an inherited function; the `Map` of looks
// finds nothing.
it('takes a kind it does not know for a plain folder', () => {
  expect(caseKindMeta('constructor')).toEqual({ label: 'Ordner', icon: 'folder', tone: 'gray' })
})

it('counts a status of a newer server apart from the three', () => {
  const cases = ['done', 'done', 'paused'].map((status) => ({ status: status as CaseStatus }))
  expect(countCasesByStatus(cases)).toEqual({ active: 0, done: 2, archived: 0, paused: 1 })
})

// One pack that offers projects is enough for no hint. Two packs that both offer only objects name
// „Objekt“ once, and `kanzlei` gets its own text.
it.each([
  ['project', ['bau', 'vermieter'], undefined],
  ['project', ['praxis', 'a newer one'], undefined],
  ['project', ['vermieter', 'hausverwaltung'], /nur mit „Objekt“\./],
  ['object', ['vermieter'], undefined],
  ['project', ['kanzlei'], /im Fristenbuch/],
] as const)('says which kind a new project of a trade needs: %s for %j', (kind, packs, hint) => {
  if (hint) expect(newKindHint(kind, packs)).toMatch(hint)
  else expect(newKindHint(kind, packs)).toBeUndefined()
})
