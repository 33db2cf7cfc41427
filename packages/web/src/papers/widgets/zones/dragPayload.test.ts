/*
 * Runs drags through the payload functions with made-up events: what a start writes, what a drop
 * reads back, and what stands in when the event's data is missing or unreadable.
 */
import { afterEach, describe, expect, it } from 'vitest'
import { dragEvent } from '@/testing/drags'
import {
  draggedDocIds,
  draggedFolderId,
  dragKind,
  endDrag,
  startDocsDrag,
  startFolderDrag,
} from './dragPayload'

const DOCS = 'application/x-zandro-docs'
const withDocs = (payload: string) => dragEvent('drop', { data: { [DOCS]: payload } })

// What was picked up is kept in the module, so it would otherwise leak into the next test.
afterEach(endDrag)

describe('a drag of documents', () => {
  it('carries the ids, and a text for other programs', () => {
    const data = {}
    startDocsDrag(dragEvent('dragstart', { data }), ['a', 'b'])
    expect(data).toEqual({ [DOCS]: '["a","b"]', 'text/plain': '2 Dokumente' })
  })

  it('gives only texts, and leaves none out without a word', () => {
    // The number 7 is dropped and the order of the rest kept.
    expect(draggedDocIds(withDocs('["a",7,"b"]'))).toEqual(['a', 'b'])
    expect(draggedDocIds(withDocs(JSON.stringify(Array(250).fill('a'))))).toHaveLength(250)
  })

  it('falls back on what was picked up in this window', () => {
    // Text that is not JSON gives nothing until a drag has begun here; after that the remembered
    // ids answer.
    expect(draggedDocIds(withDocs('kaputt'))).toEqual([])
    startDocsDrag(dragEvent('dragstart'), ['a'])
    expect(draggedDocIds(withDocs('kaputt'))).toEqual(['a'])
  })

  it('stays one when the browser adds the picture as a file', () => {
    // The documents' type is looked for before files, so the extra file does not change the kind.
    expect(dragKind(dragEvent('drop', { data: { [DOCS]: '[]' }, files: [new File([], 'a')] }))).toBe('docs')
  })
})

it('knows a folder whose data cannot be read until its drag ends', () => {
  startFolderDrag(dragEvent('dragstart'), 'f1', 'Bau')
  expect([dragKind(dragEvent('dragover')), draggedFolderId(dragEvent('dragover'))]).toEqual(['folder', 'f1'])
  endDrag()
  expect([dragKind(dragEvent('dragover')), draggedFolderId(dragEvent('dragover'))]).toEqual([null, null])
})
