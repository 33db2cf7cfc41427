/*
 * Pins the German names, order and dates shown for mails and folders, and how filing choices and
 * typed tags are read. Each test calls a plain function from mailLabels or filingChoices with
 * literal input, so there is nothing to mock and no state between tests.
 */
import type { FolderNode } from '@vandrel/shared/wire/folders'
import type { MailFolder } from '@vandrel/shared/wire/mail'
import { expect, it } from 'vitest'
import { folderOptions, parseRuleTags } from './filingChoices'
import { mailDateLabel, mailFolderName, sortMailFolders } from './mailLabels'

it('sorts the inbox first and what was thrown away last', () => {
  // Junk stands first and the inbox last, so an unsorted list can't pass.
  const names: [string, MailFolder['wellKnown']?][] = [
    ['Junk', 'junkemail'],
    ['Sent', 'sentitems'],
    ['Deleted', 'deleteditems'],
    ['Baustellen'],
    ['Inbox', 'inbox'],
  ]
  const folders = names.map(([name, wellKnown]) => ({ id: name, name, wellKnown, unread: 0 }))
  expect(sortMailFolders(folders).map(mailFolderName)).toEqual([
    'Posteingang',
    'Gesendet',
    'Baustellen',
    'Gelöschte Elemente',
    'Junk-E-Mail',
  ])
})

// Measured from noon on 4 March 2026: the same day gives the time, the evening before gives
// weekday and day though barely 12 hours have passed, and the former year the whole date.
it.each([
  ['2026-03-04T07:05:00', '07:05'],
  ['2026-03-03T23:59:00', 'Di., 03.03.'],
  ['2025-12-31T10:00:00', '31.12.2025'],
  ['bald', ''],
  [null, ''],
])('dates a mail of %s', (timestamp, label) =>
  expect(mailDateLabel(timestamp, new Date('2026-03-04T12:00:00'))).toBe(label),
)

it('names the archive’s folders by their place, without saved searches', () => {
  const node = (name: string, more: Partial<FolderNode> = {}) =>
    ({ id: name, name, kind: 'folder', isInbox: false, order: 1, children: [], ...more }) as FolderNode
  // The smart folder goes together with its child, Zoll (0) comes before A (1), and the inbox
  // leads in spite of its order 9.
  const tree = [
    node('Offen', { kind: 'smart', children: [node('Darunter')] }),
    node('Zoll', { order: 0 }),
    node('A', { children: [node('B')] }),
    node('Eingang', { isInbox: true, order: 9 }),
  ]
  expect(folderOptions(tree).map(({ label, depth }) => [label, depth])).toEqual([
    ['Eingang (Vandrel sortiert)', 0],
    ['Zoll', 0],
    ['A', 0],
    ['A › B', 1],
  ])
})

it('reads each tag once, and ten at most', () => {
  // The comma at the end must not yield an empty tag.
  expect(parseRuleTags('Eiche; Eiche, Holz\nVogt,')).toEqual(['Eiche', 'Holz', 'Vogt'])
  expect(parseRuleTags('a,b,c,d,e,f,g,h,i,j,k,l')).toHaveLength(10)
})
