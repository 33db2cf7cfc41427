/*
 * Tests the search over the settings pages and the way between page ids and addresses against the
 * real registry, so adding, moving or renaming a page can change the counts and labels expected
 * here.
 */
import { expect, it } from 'vitest'
import { searchSettingsPages, settingsPage, settingsPageFromPath, settingsPath } from './settingsPages'

/**
 * Flattens the groups to `group: page`, so one list shows both labels and the order.
 */
const found = (query: string, isPrivate = false) =>
  searchSettingsPages(query, isPrivate).flatMap((group) =>
    group.pages.map((page) => `${group.label}: ${page.label}`),
  )

it('lists every page in its group without a query', () => {
  const groups = searchSettingsPages('  ')
  expect(groups.map(({ label, pages }) => [label, pages.length])).toEqual([
    ['Du', 8],
    ['Assistent & KI', 5],
    ['Verbunden', 7],
    ['Firma', 12],
  ])
})

// Case and umlaut dots do not matter, but `grosse` does not find what `größe` finds.
it.each([
  ['KÜRZEL', false, ['Du: Tastenkürzel']],
  ['kurzel', false, ['Du: Tastenkürzel']],
  ['größe', false, ['Du: Darstellung', 'Du: Auf diesem Gerät']],
  ['grosse', false, []],
  ['§ 19', false, ['Firma: Firmendaten']],
  ['firmendaten', true, ['Haushalt: Meine Daten']],
  ['gibt es nicht', false, []],
])('finds %s', (query, isPrivate, pages) => {
  expect(found(query, isPrivate)).toEqual(pages)
})

it.each([
  ['/einstellungen/konto/', 'konto'],
  ['/einstellungen/konto/x', null],
  ['/einstellungen/Konto', null],
  ['/einstellungen/uebersicht', null],
  ['/einstellungen', null],
])('reads the page of %s', (path, id) => {
  expect(settingsPageFromPath(path)).toBe(id)
})

it('knows no page by a name that every object has', () => {
  // A lookup in a plain object would return the inherited `constructor` here.
  expect(settingsPage('constructor')).toBeNull()
  expect(settingsPath('')).toBe('/einstellungen')
})
