/*
 * Checks order, grouping and headings in one mixed list.
 */
import { expect, it } from 'vitest'
import { groupByMonth } from './groupByMonth'

/**
 * All were created on 20 March 2026, so the undated one comes before the two of 2 March.
 */
const doc = (id: string, documentDate: string | null) => ({
  id,
  documentDate,
  createdAt: '2026-03-20T08:00:00Z',
})

it('orders months and days from the newest, an undated document by the day it came', () => {
  const months = groupByMonth([
    doc('december', '2025-12-31'),
    doc('first of the day', '2026-03-02'),
    doc('undated', null),
    doc('second of the day', '2026-03-02'),
  ])

  expect(months.map(({ label, items }) => [label, items.map(({ id }) => id)])).toEqual([
    ['März 2026', ['undated', 'first of the day', 'second of the day']],
    ['Dezember 2025', ['december']],
  ])
})
