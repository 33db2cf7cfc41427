/*
 * Checks the inventory's rules as plain functions, without mounting a screen: texts for due dates
 * and holders, the choice of a receiver, photo types and the filtered list. Today's date is passed
 * in, so no result depends on the clock.
 */
import type { InventoryRow } from '@vandrel/shared/wire/inventory'
import { expect, it } from 'vitest'
import { holderOptions, parseHolderChoice } from './item/holderChoice'
import { isPhotoFile } from './item/isPhotoFile'
import { inventoryDueText, inventoryHolderText } from './itemTexts'
import { visibleItems } from './list/inventoryViews'

const TODAY = '2026-03-12'

// The 30th day, 2026-04-11, is still counted in days (19 in March, 11 in April); from the 31st on
// the given formatter writes the date, here in brackets.
it.each([
  [null, null],
  ['2026-03-11', 'überfällig'],
  ['2026-03-12', 'heute fällig'],
  ['2026-03-13', 'in 1 Tag'],
  ['2026-04-11', 'in 30 Tagen'],
  ['2026-04-12', 'fällig (2026-04-12)'],
])('says how far %s is away', (date, text) => {
  expect(inventoryDueText(date, TODAY, (day) => `(${day})`)).toBe(text)
})

it.each([
  [{ holder: { kind: 'group', label: 'Montage' }, location: 'Regal 2' }, 'bei Gruppe Montage'],
  [{ holder: null, location: 'Regal 2' }, 'im Lager · Regal 2'],
  [{ holder: null, location: '' }, 'im Lager'],
])('says where %o is', (item, text) => {
  expect(inventoryHolderText(item)).toBe(text)
})

// The choice is a kind and an id around a colon. A site has no id and takes its label from the
// trimmed place; an empty id, an empty place or an unknown kind gives null.
it.each([
  ['user:7', '', { kind: 'user', id: '7' }],
  ['user:', '', null],
  ['site:', '  Baustelle  ', { kind: 'site', label: 'Baustelle' }],
  ['site:', ' ', null],
  ['planet:7', '', null],
  [null, 'Baustelle', null],
])('takes "%s" with the place "%s" for a receiver', (choice, site, receiver) => {
  expect(parseHolderChoice(choice, site)).toEqual(receiver)
})

it('always offers a place to hand an item to', () => {
  expect(holderOptions({ people: [], groups: [], cases: [] })).toEqual([
    { value: 'site:', label: 'Ort oder Baustelle …' },
  ])
})

it.each([
  ['image/HEIC', true],
  ['image/gif', false],
  ['image/svg+xml', false],
  ['', false],
])('takes a file of type "%s" for a photo: %s', (type, isPhoto) => {
  expect(isPhotoFile({ type })).toBe(isPhoto)
})

const row = (name: string, details: Partial<InventoryRow> = {}) =>
  ({
    name,
    number: 'INV-0007',
    serial: '',
    location: '',
    holder: null,
    nextDue: null,
    ...details,
  }) as InventoryRow

// An item without a date is never due.
it('shows as due what is overdue or due within 30 days', () => {
  const days = { late: '2026-01-01', today: TODAY, soon: '2026-04-11', later: '2026-04-12' }
  const rows = [...Object.entries(days).map(([name, nextDue]) => row(name, { nextDue })), row('never')]
  const names = visibleItems(rows, { view: 'due', search: '', today: TODAY }).map(({ name }) => name)
  expect(names).toEqual(['late', 'today', 'soon'])
})

// The searches match number, holder, serial and name in turn, whatever the case or outer blanks.
// The saw needs its own number, or 'inv-0007' would find both.
it.each(['inv-0007', 'JONAS', 'k 26', ' bohr '])('finds an item by "%s"', (search) => {
  const drill = row('Bohrer', { serial: 'K 26', holder: { kind: 'user', label: 'Jonas Brand' } })
  const rows = [drill, row('Säge', { number: 'INV-0008' })]
  expect(visibleItems(rows, { view: 'all', search, today: TODAY })).toEqual([drill])
})
