/*
 * Checks the plain functions behind folders and filters: moving and flattening the tree, choosing
 * columns, reading typed values and tags, and turning filters into chips and saved searches. They
 * run without a store or a server; only the column choices touch shared state, in localStorage.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { folderField, sampleTree } from '@/testing/folders'
import { emptyFilters } from '../documents/archiveFilters'
import { columnFilterLabel, filtersToColumnFilters, parseColumnFilters } from '../documents/columnFilters'
import {
  allColumns,
  fieldColumn,
  fieldInputText,
  loadColumnChoice,
  parseFieldInput,
  resolveColumns,
  saveColumnChoice,
} from './folderColumns'
import { canMoveFolder, flattenTree, normalizeFolderColor } from './folderTree'
import { parseTags } from '../documents/parseTags'
import { filtersToSmartQuery, isEmptySmartQuery, smartQuerySummary } from '../documents/smartQueries'

describe('the tree', () => {
  // Hofer lies in Bau and Bau at the top, so moving either to where it already lies is refused.
  // Bau can't enter itself or Fotos, which is in its own subtree. Offen is a smart folder, 'gone'
  // doesn't exist, and Eingang is the inbox.
  it.each([
    ['Hofer', 'Verträge', true],
    ['Hofer', null, true],
    ['Bau', null, false],
    ['Hofer', 'Bau', false],
    ['Bau', 'Bau', false],
    ['Bau', 'Fotos', false],
    ['Bau', 'Offen', false],
    ['Bau', 'gone', false],
    ['Eingang', 'Bau', false],
  ])('may move %s into %s: %s', (id, parent, may) => {
    expect(canMoveFolder(sampleTree(), id, parent)).toBe(may)
  })

  it('lists each folder with the way to it', () => {
    // Index 3 is Fotos because children follow their parent directly: Eingang, Bau, Hofer, Fotos.
    expect(flattenTree(sampleTree())[3]).toMatchObject({
      depth: 2,
      path: ['Bau', 'Hofer', 'Fotos'],
      parentId: 'Hofer',
    })
  })

  it('draws folders whose colour it does not know', () => {
    // 'green' has a fixed replacement, which wins even over the given fallback; 'pink' has none
    // and takes the fallback.
    expect([normalizeFolderColor('green', 'gray'), normalizeFolderColor('pink', 'gray')]).toEqual([
      'yellow',
      'gray',
    ])
  })
})

describe('columns', () => {
  // Column choices live in localStorage and would otherwise leak from one test into the next.
  beforeEach(() => localStorage.clear())

  it('shows fields added since the choice, but not those hidden by it', () => {
    const fields = ['shown', 'hidden', 'new'].map((key) => folderField(key))
    const columns = resolveColumns(allColumns(fields), ['@date', 'gone', 'shown'], fields, [
      'shown',
      'hidden',
    ])
    expect(columns.map(({ key }) => key)).toEqual(['@date', 'shown', 'new'])
  })

  it('keeps the last 40 choices', () => {
    // Counts from 0 to 40, which makes 41 saves, one more than are kept.
    for (let n = 0; n <= 40; n++) saveColumnChoice(`f${n}`, { keys: ['@date'], fields: [] })
    expect([loadColumnChoice('f0'), loadColumnChoice('f1')?.keys]).toEqual([null, ['@date']])
    saveColumnChoice('f1', null)
    expect(loadColumnChoice('f1')).toBeNull()
  })
})

describe('typed values', () => {
  // The row built with fieldInputText checks the round trip: what an edit box starts with must
  // read back as the same number, here 1.234.
  it.each([
    ['checkbox', 'X', true],
    ['checkbox', '', false],
    ['money', '1.250,00', 1250],
    ['money', '1,234', 1.23],
    ['number', fieldInputText('number', 1.234), 1.234],
    ['number', '1.250,5', 1250.5],
    ['number', '12,5 m2', 12.5],
    ['date', '16.10.2026', '2026-10-16'],
    ['date', '2026-10-16', '2026-10-16'],
    ['select', 'rot', 'Rot'],
    ['text', '  ', null],
  ] as const)('reads the %s "%s" as %s', (type, text, value) => {
    expect(parseFieldInput(type, text, ['Rot', 'Grün'])).toEqual({ ok: true, value })
  })

  it.each([
    ['money', 'Bitte gib eine Zahl ein, z. B. 1.250,00.'],
    ['date', 'Bitte gib ein Datum ein, z. B. 16.10.2026.'],
    ['select', 'Bitte wähle: Rot, Grün.'],
  ] as const)('refuses a word as %s', (type, error) => {
    expect(parseFieldInput(type, 'blau', ['Rot', 'Grün'])).toEqual({ ok: false, error })
  })

  it('takes no other money for euros', () => {
    expect([parseFieldInput('money', '100 USD').ok, parseFieldInput('money', '100 €').ok]).toEqual([
      false,
      true,
    ])
  })

  it('reads each tag once', () => {
    // The first spelling wins: 'bau' repeats 'Bau' despite its case and the missing #. Empty
    // pieces between commas vanish.
    expect(parseTags('#Bau, bau; Rechnung\n#Bau,,')).toEqual(['Bau', 'Rechnung'])
  })
})

describe('filters', () => {
  it('takes from an address only what is a filter, of the first 20 entries', () => {
    const good = { key: 'a', op: 'eq', value: 0 }
    const entries = [
      { key: 'a', op: 'drop' },
      { key: 'a', op: 'eq', value: {} },
      null,
      ...Array(22).fill(good),
    ]
    // The limit applies before the check: of 25 entries the first 20 are looked at, 3 of them are
    // no filters, and 17 remain.
    expect(parseColumnFilters([JSON.stringify(entries)])).toEqual(Array(17).fill(good))
    expect(parseColumnFilters('{kaputt')).toEqual([])
  })

  it('words a chip by the type of its column', () => {
    const column = (type: 'date' | 'checkbox') => fieldColumn(folderField('Fällig', { type }))
    expect(columnFilterLabel({ key: 'k', op: 'gte', value: '2026-10-16' }, column('date'))).toBe(
      'Fällig ab 16.10.2026',
    )
    expect(columnFilterLabel({ key: 'k', op: 'empty' }, column('checkbox'))).toBe('Fällig: nein')
  })

  it('carries a bound of 0 into a table and a saved search', () => {
    // 0 is falsy, so a plain truth test would lose this bound. The caseId reaches the saved search
    // but not the column filters.
    const filters = { ...emptyFilters, min: 0, caseId: 'c' }
    expect(filtersToColumnFilters(filters)).toEqual([{ key: '@amount', op: 'gte', value: 0 }])
    expect(filtersToSmartQuery(filters)).toEqual({ caseId: 'c', minAmount: 0 })
  })

  it('sums up a saved search', () => {
    expect(
      smartQuerySummary({ docTypes: ['rechnung', 'mahnung'], unpaid: true, notTags: [], dueWithinDays: 7 }),
    ).toBe('Rechnung oder Mahnung · unbezahlt · Frist in 7 Tagen')
    // Empty lists, false and empty text all count as no condition.
    expect(isEmptySmartQuery({ tags: [], unpaid: false, text: '' })).toBe(true)
  })
})
