/*
 * Fixes the scores of single entries, the order and size of the groups, and which commands a guest
 * is offered. The scores are checked against the real commands, so a change to their labels, hints
 * or words can change the numbers here.
 */
import { expect, it } from 'vitest'
import { allowedCommands, PALETTE_COMMANDS, type PaletteCommand, type PaletteKind } from './paletteEntries'
import { groupPaletteItems, scorePaletteItem } from './rankEntries'

const entry = (kind: PaletteKind, label: string): PaletteCommand => ({ id: label, kind, label, icon: 'bolt' })

// "neu" starts the label (4) and "pendro" starts a later word (3), which makes 7. One word without
// a match turns the whole score to 0. Umlauts are spelled out, so "kuerzel" matches "kürzel" and
// "kurzel" doesn't.
it.each([
  ['Tastenkürzel anzeigen', 'tastenkuerzel', 4],
  ['Tastenkürzel anzeigen', 'tastenkurzel', 0],
  ['Neuer Pendro', ' neu  PENDRO ', 7],
  ['Neuer Pendro', 'neu nirgends', 0],
  ['Frist anlegen', 'legen', 2],
  ['Frist anlegen', 'erinnern', 1],
  ['Hilfe & Rundgang', '(', 0],
])('scores "%s" for "%s" with %i', (label, query, score) => {
  expect(
    scorePaletteItem(
      PALETTE_COMMANDS.find((command) => command.label === label)!,
      query,
    ),
  ).toBe(score)
})

// The first match lies inside "Abrechnung" and would give 2; the one after the quotation mark
// gives 3.
it('finds the start of a word behind an earlier match inside one', () => {
  expect(scorePaletteItem(entry('document', 'Abrechnung („Rechnung 7“)'), 'rechnung')).toBe(3)
})

it('offers neither actions nor documents before anything is typed, and the best first afterwards', () => {
  const chats = [1, 2, 3, 4, 5, 6, 7].map((number) => entry('conversation', `Zur Bank ${number}`))
  const items = [
    entry('document', 'Bankbrief'),
    ...chats,
    entry('conversation', 'Bank'),
    entry('action', 'Bank'),
  ]
  const shown = (query: string) =>
    groupPaletteItems(items, query).map(({ label, items }) => [label, items.length, items[0]?.label])
  // A blank query scores every entry 1, so the chats keep their order and are cut to five.
  expect(shown(' ')).toEqual([['Pendro', 5, 'Zur Bank 1']])
  // "Bank" begins with the query and scores 4, ahead of the seven chats with 3; of these eight,
  // six are shown.
  expect(shown('bank')).toEqual([
    ['Aktionen', 1, 'Bank'],
    ['Pendro', 6, 'Bank'],
    ['Dokumente', 1, 'Bankbrief'],
  ])
})

it('offers a guest nothing that they would be refused, and nobody a screen that doesn’t exist', () => {
  const ids = allowedCommands(false, (path) => path === '/').map(({ id }) => id)
  // The camera leads to "/", which exists here, but is for staff only; settings and help fail on
  // their paths.
  expect(ids).toEqual(['cmd:new-chat', 'cmd:shortcuts'])
})
