import { appendFileSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { RecordStore } from './recordStore'

interface Tables {
  notes: { id: string; text: string }
}

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'vandrel-records-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const open = () => new RecordStore<Tables>(join(folder, 'records'))

it('has everything again after a restart, and forgets a line that was never finished', () => {
  const store = open()
  store.put('notes', { id: 'a', text: 'eins' })
  store.put('notes', { id: 'b', text: 'zwei' })
  store.patch('notes', 'a', { text: 'neu' })
  store.remove('notes', 'b')
  appendFileSync(join(folder, 'records'), '[["notes","c",{"id":"c","te')

  expect(open().list('notes')).toEqual([{ id: 'a', text: 'neu' }])
  expect(open().list('notes')).toHaveLength(1) // the torn line is gone for good
})

it('keeps nothing of several changes when one of them fails', () => {
  const store = open()
  store.put('notes', { id: 'a', text: 'eins' })
  expect(() =>
    store.together(() => {
      store.patch('notes', 'a', { text: 'halb' })
      store.put('notes', { id: 'b', text: 'zwei' })
      throw new Error('abgebrochen')
    }),
  ).toThrow('abgebrochen')
  expect(store.list('notes')).toEqual([{ id: 'a', text: 'eins' }])
  expect(open().list('notes')).toEqual([{ id: 'a', text: 'eins' }])
})

it('never creates a record by changing it', () => {
  const store = open()
  expect(store.patch('notes', 'weg', { text: 'x' })).toBeUndefined()
  expect(store.list('notes')).toEqual([])
})
