/*
 * Checks that records outlast the page where the device can store them, and that reading and
 * writing work the same from memory where it can't.
 */
import { IDBFactory } from 'fake-indexeddb'
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openDeviceDb } from './deviceDatabase'

const openNotes = () => openDeviceDb<string>('notes', 'notes')

beforeEach(() => void vi.stubGlobal('indexedDB', new IDBFactory()))
afterEach(() => vi.restoreAllMocks())

it('keeps records for the next page, and in memory those for which there is no space', async () => {
  const notes = openNotes()
  expect([await notes.put('a', 'old'), await notes.put('b', 'kept')]).toEqual([true, true])
  // Only `put` fails from here on. The new `a` stays in memory and covers the old one on the
  // device, while `delete` still reaches both.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(await notes.put('a', 'new')).toBe(false)
  expect(await notes.getAll()).toEqual(['new', 'kept'])

  await notes.delete('a')
  expect([await notes.get('a'), await openNotes().getAll()]).toEqual([undefined, ['kept']])
})

function forbidden() {
  throw new DOMException('access is denied in this context', 'SecurityError')
}
// The first case has no database at all; in the second one it exists, but opening it throws at
// once.
it.each([undefined, { open: forbidden }])('works without a database: %o', async (none) => {
  vi.stubGlobal('indexedDB', none)
  const notes = openNotes()
  expect([await notes.put('a', 'note'), await notes.get('a')]).toEqual([false, 'note'])
  await notes.delete('a')
  expect(await notes.getAll()).toEqual([])
})
