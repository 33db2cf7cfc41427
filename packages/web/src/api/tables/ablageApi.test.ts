/*
 * Checks what folderTableQuery leaves out and what it cuts to size, one table row per case: its
 * name, the query given and the object expected back.
 */
import { expect, it } from 'vitest'
import { folderTableQuery, type FolderTableQuery } from './ablageApi'

/**
 * Five more than the 20 that are sent, so the row with many filters shows the cut.
 */
const filters = Array.from({ length: 25 }, (_, at) => ({ key: at }))

it.each<[string, FolderTableQuery, object]>([
  ['nothing', {}, {}],
  ['a long search text', { q: ` ${'a'.repeat(250)}` }, { q: 'a'.repeat(200) }],
  ['a blank search text', { q: '  ', filters: [], cursor: null, subfolders: true }, {}],
  ['many filters', { filters }, { filters: JSON.stringify(filters.slice(0, 20)) }],
  [
    'no subfolders',
    { subfolders: false, sort: '@date', dir: 'asc' },
    { subfolders: 'false', sort: '@date', dir: 'asc' },
  ],
  ['limit 0', { limit: 0 }, {}],
  ['limit 500', { limit: 500 }, { limit: 200 }],
  ['limit 2.7', { limit: 2.7 }, { limit: 2 }],
  ['limit -3', { limit: -3 }, { limit: 1 }],
])('asks a folder table for %s', (_case, query, sent) => {
  expect(folderTableQuery(query)).toEqual(sent)
})
