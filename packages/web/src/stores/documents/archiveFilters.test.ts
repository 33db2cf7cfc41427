/*
 * Checks the archive filters in each form they take: read from an address and written back, turned
 * into the queries for list and search, applied to documents on the device, and put into words.
 * Most cases turn on values that are easily mistaken for unset, such as a bound of 0 or a missing
 * amount.
 */
import { describe, expect, it } from 'vitest'
import { documentSummary } from '@/testing/documents'
import {
  emptyFilters,
  filterDocuments,
  filtersToQuery,
  hasActiveFilters,
  parseFilters,
  toDocumentQuery,
  toListPageQuery,
  type ArchiveFilters,
} from './archiveFilters'
import { amountRangeLabel, periodLabel, periodPresets } from './filterLabels'

describe('in the address', () => {
  it('counts what is not allowed as not set', () => {
    // Each value fails its own check: 7 is no UUID, `Number` makes NaN of 12,50 because of the
    // comma, and February has no 30th day.
    const query = {
      q: '  ',
      type: 'zettel',
      status: 'done',
      caseId: '7',
      min: '-5',
      max: '12,50',
      from: '2026-02-30',
    }
    expect(parseFilters(query)).toEqual(emptyFilters)
  })

  it('reads back what it wrote, a bound of 0 too', () => {
    const filters = { ...emptyFilters, q: 'holz', type: 'rechnung', from: '2026-01-01', min: 0, max: 99.5 }
    expect(parseFilters(filtersToQuery(filters))).toEqual(filters)
    expect(hasActiveFilters({ ...emptyFilters, min: 0 })).toBe(true)
  })

  it("makes no filter of a party's name alone", () => {
    // Of a repeated parameter the first value counts. The name is read, but without a `partyId` it
    // narrows nothing and is not written back.
    const filters = parseFilters({ partyName: ['Brandner', 'Vogt'] })
    expect([filters.partyName, hasActiveFilters(filters), filtersToQuery(filters)]).toEqual([
      'Brandner',
      false,
      {},
    ])
  })
})

it('speaks to list and search each in its own words', () => {
  const filters = { ...emptyFilters, q: 'holz', type: 'rechnung', min: 0 }
  expect(toListPageQuery(filters, 'c2')).toEqual({ limit: 30, type: 'rechnung', minAmount: 0, cursor: 'c2' })
  expect(toDocumentQuery(filters)).toEqual({ docType: 'rechnung', minAmount: 0 })
})

// A missing amount becomes NaN and fails the bound of 100, while a missing document date still
// passes, since `effectiveDate` finds another day. Voided documents appear only when asked for.
it.each<[Partial<ArchiveFilters>, string[]]>([
  [{}, ['plain', 'bare']],
  [{ status: 'voided' }, ['voided']],
  [{ max: 100 }, ['plain']],
  [{ from: '2026-03-11' }, ['bare']],
])('filters on the device by %j', (filters, ids) => {
  const docs = [
    documentSummary('plain'),
    documentSummary('bare', { amountGross: null, documentDate: null }),
    documentSummary('voided', { status: 'voided' }),
  ]
  expect(filterDocuments(docs, { ...emptyFilters, ...filters }, true).map(({ id }) => id)).toEqual(ids)
})

describe('labels', () => {
  const january = new Date(2026, 0, 15)

  it('reaches back over the turn of the year', () => {
    expect(periodPresets(january).slice(1, 3)).toMatchObject([
      { from: '2025-12-01', to: '2025-12-31' },
      { from: '2026-01-01', to: '2026-03-31' },
    ])
  })

  it.each([
    ['2026-01-01', '2026-12-31', 'Dieses Jahr'],
    ['2024-01-01', '2024-03-31', '01.01.2024 – 31.03.2024'],
    [null, '2024-03-31', 'bis 31.03.2024'],
  ])('names the period from %s to %s', (from, to, label) => {
    expect(periodLabel(from, to, january)).toBe(label)
  })

  it('leaves out cents only where there are none', () => {
    // `\s` also matches the no-break space that number formatting may put before the euro sign.
    expect(amountRangeLabel(99.5, 1000)).toMatch(/^99,50\s€ – 1\.000\s€$/)
  })
})
