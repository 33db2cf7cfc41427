/*
 * Resolves keywords and written periods at fixed moments and compares both days and the label. The
 * moments lie near borders of day, week, month and year, where Germany's clock and UTC can
 * disagree.
 */
import { expect, it } from 'vitest'
import { berlinDateParts, resolvePeriod } from './resolvePeriod'

/**
 * From mid-January the last month, quarter and year all lie in 2025; the Sunday is the last day of
 * a week that began in the old year.
 */
const THURSDAY = '2026-01-15T12:00:00Z'
const SUNDAY = '2026-01-04T12:00:00Z'

// Each row gives the text, the moment, the first and last day and the label. 22:30 UTC on 14 July
// is 00:30 on the 15th in Berlin; a moment without a time is midnight UTC, still the same day
// there.
it.each([
  [' Heute ', '2026-07-14T22:30:00Z', '2026-07-15', '2026-07-15', 'heute (15.07.2026)'],
  ['gestern', '2026-03-29T22:30:00Z', '2026-03-29', '2026-03-29', 'gestern (29.03.2026)'],
  ['diese-woche', SUNDAY, '2025-12-29', '2026-01-04', 'in dieser Woche (29.12.2025–04.01.2026)'],
  ['letzte-woche', SUNDAY, '2025-12-22', '2025-12-28', 'in der letzten Woche (22.12.–28.12.2025)'],
  ['naechste-woche', THURSDAY, '2026-01-19', '2026-01-25', 'in der nächsten Woche (19.01.–25.01.2026)'],
  ['naechste-30-tage', THURSDAY, '2026-01-15', '2026-02-14', 'in den nächsten 30 Tagen (bis 14.02.2026)'],
  ['letzter-monat', THURSDAY, '2025-12-01', '2025-12-31', 'im Dezember 2025'],
  ['naechster-monat', '2026-12-05', '2027-01-01', '2027-01-31', 'im Januar 2027'],
  ['dieses-quartal', '2026-06-30', '2026-04-01', '2026-06-30', 'im 2. Quartal 2026 (April bis Juni)'],
  ['letztes-quartal', THURSDAY, '2025-10-01', '2025-12-31', 'im 4. Quartal 2025 (Oktober bis Dezember)'],
  ['letztes-jahr', THURSDAY, '2025-01-01', '2025-12-31', 'im Jahr 2025'],
  [
    'letzte-12-monate',
    '2026-12-31',
    '2026-01-01',
    '2026-12-31',
    'in den letzten 12 Monaten (01.01.2026–31.12.2026)',
  ],
  ['2024-02', THURSDAY, '2024-02-01', '2024-02-29', 'im Februar 2024'],
  ['2026-Q3', THURSDAY, '2026-07-01', '2026-09-30', 'im 3. Quartal 2026 (Juli bis September)'],
  ['2024-02-29', THURSDAY, '2024-02-29', '2024-02-29', 'am 29.02.2024'],
  ['2026-01-10..2026-01-20', THURSDAY, '2026-01-10', '2026-01-20', 'vom 10.01.2026 bis 20.01.2026'],
])('resolves "%s" at %s', (text, now, from, to, label) => {
  expect(resolvePeriod(text, new Date(now))).toEqual({ from, to, label })
})

// None of these is a keyword, so the result doesn't depend on the clock and no moment is passed.
it.each([
  '',
  'morgen',
  '1899',
  '2201',
  '2026-1',
  '2026-13',
  '2026-q5',
  '2026-02-29',
  '2026-01-20..2026-01-10',
  '2026-01-10..',
])('knows no period "%s"', (text) => expect(resolvePeriod(text)).toBeNull())

it('begins the German day at hour 0', () => {
  // 23:10 UTC is 00:10 in Berlin, on a Thursday, hence weekday 4.
  expect(berlinDateParts(new Date('2025-12-31T23:10:00Z'))).toEqual({
    year: 2026,
    month: 1,
    day: 1,
    weekday: 4,
    hour: 0,
  })
})
