/*
 * Checks by tables of cases how inventory codes are read, numbered, linked and put into words. The
 * helpers are pure, so the cases share no state.
 */
import { expect, it } from 'vitest'
import { inventoryLocationLabel, inventoryNumber, inventoryShareLink, parseInventoryCode } from './inventory'

// Marks the limits: five or 41 characters fail as a link token, seven digits as a number, and a
// bare token can't hold 0 or 1.
it.each([
  ['https://app.example/inventar/s/AbC_12-x?x=1', { kind: 'token', value: 'AbC_12-x' }],
  ['/inventar/s/AbC_12-x', { kind: 'token', value: 'AbC_12-x' }],
  [' ABCDEFGH2345 ', { kind: 'token', value: 'ABCDEFGH2345' }],
  ['inv-42', { kind: 'number', value: 'INV-0042' }],
  ['INV42', { kind: 'number', value: 'INV-0042' }],
  ['INV-000042', { kind: 'number', value: 'INV-0042' }],
  ['INV-123456', { kind: 'number', value: 'INV-123456' }],
  ['INV1234567', null],
  ['ABCDEFGH2301', null],
  ['/inventar/s/AbC12', null],
  [`/inventar/s/${'a'.repeat(41)}`, null],
  ['/inventar/s/AbC_12.x', null],
  ['', null],
  [null, null],
])('reads the code %j', (text, code) => {
  expect(parseInventoryCode(text)).toEqual(code)
})

it.each([
  [7, 'INV-0007'],
  [12345, 'INV-12345'],
])('numbers item %d', (count, number) => {
  expect(inventoryNumber(count)).toBe(number)
})

// A lone surrogate would make encodeURIComponent throw, so it has to be dropped first; slash and
// question mark are escaped.
it('leads to an item whatever its token holds', () => {
  expect(inventoryShareLink('a/b?\ud800')).toBe('/inventar/s/a%2Fb%3F')
})

it.each([
  [null, 'im Lager'],
  [{ kind: 'group', label: 'Montage' }, 'Gruppe Montage'],
  [{ kind: 'case', label: 'Neubau Halle 3' }, 'Projekt Neubau Halle 3'],
  [{ kind: 'site', label: 'Hof' }, 'Ort Hof'],
  [{ kind: 'user', label: 'Mia Wolf' }, 'Mia Wolf'],
])('says of %j where the item is', (holder, place) => {
  expect(inventoryLocationLabel(holder)).toBe(place)
})
