/*
 * Checks the pure functions that group, search, patch and title conversations and that move a
 * swiped row, feeding them conversations that carry little more than an id and a local date.
 */
import type { Conversation } from '@vandrel/shared/wire/conversations'
import { expect, it } from 'vitest'
import {
  groupConversations,
  normalizeConversationTitle,
  patchConversation,
  searchConversations,
  shortQuestionTitle,
  swipeRowOffset,
  swipeRowRevealed,
} from './conversations'

const on = (day: number, id: string, given?: Partial<Conversation>) =>
  ({ id, updatedAt: new Date(2026, 4, day, 23, 59).toISOString(), ...given }) as Conversation

it('groups by calendar days, newest first', () => {
  const list = [
    on(3, 'seven days'),
    on(4, 'six days'),
    on(8, 'two days'),
    on(9, 'two minutes'),
    on(10, 'job', { kind: 'schedule' }),
    on(1, 'pinned job', { kind: 'schedule', pinned: true }),
    on(1, 'unreadable', { updatedAt: '' }),
  ]
  // Now is one minute past midnight on 10 May, so 'two minutes' is already yesterday: whole days
  // between midnights count, not hours. 4 May is 6 days back and stays in the week, 3 May is 7. An
  // empty date gives NaN, fails each comparison and ends in 'Älter', sorted last.
  const groups = groupConversations(list, new Date(2026, 4, 10, 0, 1))
  expect(groups.map(({ label, items }) => [label, ...items.map(({ id }) => id)])).toEqual([
    ['Angeheftet', 'pinned job'],
    ['Gestern', 'two minutes'],
    ['Diese Woche', 'two days', 'six days'],
    ['Älter', 'seven days', 'unreadable'],
    ['Zeitplan', 'job'],
  ])
})

it.each([
  ['strasse muller', ['a']],
  ['müller weg', []],
  ['neuer', ['b']],
  [' ', ['a', 'b']],
])('finds with "%s" %j', (query, ids) => {
  // The null title is searched as the 'Neuer Pendro' it is shown as, hence the hit for 'neuer'.
  const list = [on(1, 'a', { title: 'Müller-Straße 3' }), on(1, 'b', { title: null })]
  expect(searchConversations(list, query).map(({ id }) => id)).toEqual(ids)
})

it('patches only what is named, and can take a project away', () => {
  const list = [on(1, 'a', { title: 'Alt', caseId: 'k' }), on(1, 'b')]
  const [patched, other] = patchConversation(list, 'a', { caseId: null })
  expect(patched).toMatchObject({ title: 'Alt', caseId: null })
  // A null `caseId` survives because destructuring defaults replace undefined alone.
  expect([other === list[1], list[0]?.caseId]).toEqual([true, 'k'])
})

it('makes titles of one line', () => {
  expect([' Neu \n hier', ' Alt ', ' '].map((text) => normalizeConversationTitle(text, 'Alt'))).toEqual([
    'Neu hier',
    null,
    null,
  ])
  // 49 characters exceed the limit of 48, so 47 are kept and the ellipsis fills the last place.
  expect(['Was  nun ?!', '…', 'x'.repeat(49)].map(shortQuestionTitle)).toEqual([
    'Was nun',
    'Neuer Pendro',
    `${'x'.repeat(47)}…`,
  ])
})

it.each([
  [-300, false, -174, true],
  [-56, false, -56, false],
  [20, true, -112, true],
  [200, true, 0, false],
])('moves a row dragged by %i (open: %s) to %i', (dx, isOpen, offset, revealed) => {
  // Dragging a closed row by -300 goes 168 past the 132 wide tray; a quarter of that, 42, is
  // added, giving -174. The threshold itself does not reveal: -56 stays closed.
  expect([swipeRowOffset(dx, isOpen), swipeRowRevealed(dx, isOpen)]).toEqual([offset, revealed])
})
