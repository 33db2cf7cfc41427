/*
 * Checks the arithmetic of the absence timeline without mounting anything: how a range becomes
 * columns and lanes, how a day is shaded and named, and which days count as overlaps.
 */
import { expect, it } from 'vitest'
import { absenceOf } from '@/testing/absences'
import {
  absenceBarGeometry,
  absenceDayLabel,
  absenceDayShade,
  absenceOverlaps,
  absenceRange,
  layoutAbsenceBars,
} from './layout'

/**
 * Monday to Sunday, both included, so the columns run from 0 to 6.
 */
const WEEK = ['2026-03-02', '2026-03-08'] as const
/**
 * The id is built from the two days, and the lane test uses it as its key. Days must have one
 * digit, because the zero in front is fixed.
 */
const march = (first: number, last: number, details = {}) =>
  absenceOf({ id: `${first}-${last}`, start: `2026-03-0${first}`, end: `2026-03-0${last}`, ...details })

it('draws at most a year, and nothing for a range that runs backwards', () => {
  expect(absenceRange('2026-01-01', '2027-06-01')).toHaveLength(366)
  expect(absenceRange('2026-01-02', '2026-01-01')).toEqual([])
})

it('shows no half day at a clipped end', () => {
  const halves = { startHalf: true, endHalf: true }
  expect(absenceBarGeometry(march(1, 9, halves), ...WEEK)).toEqual({
    startCol: 0,
    span: 7,
    halfStart: false,
    halfEnd: false,
    clippedLeft: true,
    clippedRight: true,
  })
  // Only the right end is cut off here, so the half day at the real start stays.
  expect(absenceBarGeometry(march(3, 9, halves), ...WEEK)).toMatchObject({
    startCol: 1,
    span: 6,
    halfStart: true,
  })
  expect(absenceBarGeometry(march(9, 9), ...WEEK)).toBeNull()
})

// In the first case 2-5 and 2-3 both start in column 0, and the longer goes first. Then 4-6 starts
// in column 2: lane 0 is taken up to column 3, but lane 1 ends in column 1 and is free. Two halves
// on 4 March still share a column, so they need two lanes.
it.each([
  ['the longer of two first', [march(2, 3), march(2, 5), march(4, 6)], { '2-5': 0, '2-3': 1, '4-6': 1 }],
  [
    'touching halves apart',
    [march(2, 4, { endHalf: true }), march(4, 6, { startHalf: true })],
    { '2-4': 0, '4-6': 1 },
  ],
  ['neighbours in one lane', [march(5, 6), march(2, 4)], { '2-4': 0, '5-6': 0 }],
])('lays %s', (_, absences, lanes) => {
  const { bars } = layoutAbsenceBars(absences, ...WEEK)
  expect(Object.fromEntries(bars.map(({ absence, lane }) => [absence.id, lane]))).toEqual(lanes)
})

it.each([
  ['2026-10-03', 'Tag, Samstag, 03.10.2026, Feiertag Einheit'],
  ['2026-10-04', 'Tag, Sonntag, 04.10.2026, Wochenende'],
  ['2026-10-02', 'Tag, Freitag, 02.10.2026, arbeitsfrei'],
  ['2026-10-01', 'Tag, Donnerstag, 01.10.2026'],
])('names %s', (day, label) => {
  // 3 October is a holiday, a Saturday and a day off at once; the holiday has to win.
  const shade = absenceDayShade(day, new Set(['2026-10-03']), ['2026-10-02', '2026-10-03'])
  expect(absenceDayLabel('Tag', day, shade, 'Einheit')).toBe(label)
})

it('marks the days on which two or more are away', () => {
  const on = (date: string, ...names: string[]) => ({
    date,
    count: names.length,
    warn: true,
    people: names.map((name) => ({ name })),
  })
  // Day 'a' drops out despite its warn flag, since one person alone is no overlap.
  expect([...absenceOverlaps([on('a', 'Anna'), on('b', 'Anna', 'Ben', 'Cem')])]).toEqual([
    ['b', { count: 3, warn: true, names: 'Anna, Ben und Cem' }],
  ])
})
