import { appendFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { RecordStore } from './recordStore'
import { Rows } from './rows'

vi.mock('node:fs', async (importOriginal) => {
  const fs = await importOriginal<typeof import('node:fs')>()
  return { ...fs, appendFileSync: vi.fn(fs.appendFileSync) }
})

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'vandrel-records-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

function open() {
  const store = new RecordStore(join(folder, 'records'))
  return { store, notes: new Rows<{ id: string; text: string }>(store, 'notes') }
}

it('has everything again after a restart, and forgets a line that was never finished', () => {
  const { notes } = open()
  notes.put({ id: 'a', text: 'eins' })
  notes.put({ id: 'b', text: 'zwei' })
  notes.patch('a', { text: 'neu' })
  notes.remove('b')
  appendFileSync(join(folder, 'records'), '[["notes","c",{"id":"c","te')

  expect(open().notes.list()).toEqual([{ id: 'a', text: 'neu' }])
  open().notes.put({ id: 'd', text: 'vier' })
  expect(open().notes.list()).toHaveLength(2) // the torn line is gone for good
})

it('puts a damaged line aside, names it and loads the rest', () => {
  const named = vi.spyOn(console, 'error').mockReturnValue()
  const { notes } = open()
  notes.put({ id: 'a', text: 'eins' })
  appendFileSync(join(folder, 'records'), '[["notes","x",{"id":"x"[["notes","y",{"id":"y"}]]\n')
  open().notes.put({ id: 'b', text: 'zwei' })
  expect(open().notes.list()).toHaveLength(2)
  expect(readFileSync(join(folder, 'records.damaged'), 'utf8')).toContain('"id":"x"')
  expect(named).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('records.damaged'))
})

it('leaves nothing of a line for which the disk had no room', () => {
  const { notes } = open()
  vi.mocked(appendFileSync).mockImplementationOnce((file, line) => {
    appendFileSync(file, (line as Buffer).subarray(0, 20))
    throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' })
  })
  expect(() => notes.put({ id: 'a', text: 'eins' })).toThrow('no space')
  notes.put({ id: 'b', text: 'zwei' })
  expect(notes.list()).toEqual([{ id: 'b', text: 'zwei' }])
  expect(open().notes.list()).toEqual([{ id: 'b', text: 'zwei' }])
})

it('keeps nothing of several changes when one of them fails', () => {
  const { store, notes } = open()
  notes.put({ id: 'a', text: 'eins' })
  expect(() =>
    store.together(() => {
      notes.patch('a', { text: 'halb' })
      notes.put({ id: 'b', text: 'zwei' })
      throw new Error('abgebrochen')
    }),
  ).toThrow('abgebrochen')
  expect(notes.list()).toEqual([{ id: 'a', text: 'eins' }])
  expect(open().notes.list()).toEqual([{ id: 'a', text: 'eins' }])
})

it('never creates a record by changing it', () => {
  const { notes } = open()
  expect(() => notes.patch('weg', { text: 'x' })).toThrow('nicht gefunden')
  expect(notes.list()).toEqual([])
})

it('answers from an index only as long as it is true', () => {
  const { notes } = open()
  const { id } = notes.add({ text: 'eins' })
  expect(notes.where('text', 'eins')).toHaveLength(1)
  notes.patch(id, { text: 'zwei' })
  expect(notes.where('text', 'eins')).toEqual([])
  expect(notes.where('text', 'zwei')).toHaveLength(1)
})
