/*
 * Checks the reckoning of deadlines against days worked out by hand, then the explanations and
 * warnings that come with them. Every case starts from the same request and changes only what it
 * is about. No clock is faked: the days don't depend on today, only the warnings about past and
 * future days do.
 */
import { expect, it } from 'vitest'
import type { DeadlineCalcRequest } from '@vandrel/shared/wire/law'
import { reckonDeadline } from './reckon'

/**
 * One month from service on 2026-03-12 unless changed: that ends on Sunday, 12 April, and so moves
 * to Monday the 13th.
 */
const request = (changes: Partial<DeadlineCalcRequest>): DeadlineCalcRequest => ({
  ruleId: 'berufung',
  triggerKind: 'zustellung',
  triggerDate: '2026-03-12',
  verkuendungDate: null,
  abroad: false,
  customOffset: null,
  ...changes,
})
/**
 * A duration without a rule; the `null` has to override the rule of the basic request.
 */
const free = (customOffset: DeadlineCalcRequest['customOffset'], triggerDate: string) => ({
  ruleId: null,
  customOffset,
  triggerDate,
})

// Worked out by hand, with the holidays of Baden-Württemberg.
it.each<[string, Partial<DeadlineCalcRequest>, due: string, preDue: string]>([
  ['the event’s day doesn’t count', free({ days: 1 }, '2026-03-10'), '2026-03-11', '2026-03-10'],
  ['a month ends on the day of the same number', {}, '2026-04-13', '2026-04-02'],
  ['the 31st, into a month that has 30 days', { triggerDate: '2026-08-31' }, '2026-09-30', '2026-09-23'],
  ['the 31st, into February', { triggerDate: '2025-01-31' }, '2025-02-28', '2025-02-21'],
  ['the 31st, into the February of a leap year', { triggerDate: '2028-01-31' }, '2028-02-29', '2028-02-22'],
  ['from a leap day', { triggerDate: '2028-02-29' }, '2028-03-29', '2028-03-22'],
  ['from the last day of a short month', { triggerDate: '2026-04-30' }, '2026-06-01', '2026-05-22'],
  ['to a Saturday', { ruleId: 'einspruch_vu', triggerDate: '2026-02-28' }, '2026-03-16', '2026-03-12'],
  ['to Good Friday, so over Easter', { triggerDate: '2026-03-03' }, '2026-04-07', '2026-03-31'],
  ['to Christmas Day on a Friday', { triggerDate: '2026-11-25' }, '2026-12-28', '2026-12-21'],
  ['to New Year’s Day', { triggerDate: '2025-12-01' }, '2026-01-02', '2025-12-24'],
  [
    'over the turn of the year',
    { ruleId: 'revision_begruendung', triggerDate: '2026-11-13' },
    '2027-01-13',
    '2027-01-05',
  ],
  ['to a holiday of this state alone', { triggerDate: '2025-12-06' }, '2026-01-07', '2025-12-31'],
  [
    'weeks',
    { ruleId: 'kschg_klage', triggerKind: 'zugang', triggerDate: '2026-03-02' },
    '2026-03-23',
    '2026-03-19',
  ],
  [
    'served abroad',
    { ruleId: 'einspruch_vu', abroad: true, triggerDate: '2026-03-10' },
    '2026-04-10',
    '2026-04-02',
  ],
  [
    'served more than five months after the pronouncement',
    { triggerDate: '2026-07-20', verkuendungDate: '2026-01-15' },
    '2026-07-15',
    '2026-07-08',
  ],
])('reckons a deadline: %s', (_case, changes, dueDate, preDueDate) => {
  // The 7 days hold only from a month on; shorter deadlines take 4. One day from 2026-03-10 is due
  // on the 11th; 4 days back is Saturday the 7th, then Friday the 6th, which lies before the
  // event, so the 10th is expected.
  const found = reckonDeadline(request(changes), { state: 'BW', vorfristDays: 7 })
  expect([found.dueDate, found.preDueDate]).toEqual([dueDate, preDueDate])
})

it('tells how it came to the day', () => {
  // Two months from 31 December would be 31 February, so they end on the 28th, a Saturday, and
  // move to Monday, 2 March. One request thus meets both the short month and the weekend.
  const { steps, warnings } = reckonDeadline(
    request({ triggerDate: '2025-12-31', ruleId: 'berufung_begruendung' }),
    {
      state: 'DE',
      vorfristDays: 7,
    },
  )
  expect(steps).toEqual([
    { text: 'Der Tag der Zustellung zählt nicht mit', basis: '§ 187 Abs. 1 BGB' },
    { text: 'Zwei Monate enden am letzten Tag des Monats, Sa, 28.02.2026', basis: '§ 188 Abs. 3 BGB' },
    { text: 'Samstag: Die Frist endet am nächsten Werktag, Mo, 02.03.2026', basis: '§ 222 Abs. 2 ZPO' },
  ])
  // Only this one is looked for, since a warning that the day has passed comes and goes with the
  // real date.
  expect(warnings).toContain('Ohne Verkündungsdatum prüfe ich die Fünf-Monats-Grenze nicht.')
})

it('warns when the day holds only where its holiday does', () => {
  // Joined into one text, so that `toContain` can look for a part of a sentence.
  const warningsIn = (state: string) =>
    reckonDeadline(request({ triggerDate: '2025-12-06' }), { state, vorfristDays: 7 }).warnings.join(' ')
  // One month from 6 December ends on 6 January. In BW that is a holiday and the deadline moves to
  // the 7th, while the nationwide reckoning stays at the 6th; the difference brings the warning.
  // In HE both give the 6th.
  expect(warningsIn('BW')).toContain('Heilige Drei Könige ist nicht überall Feiertag')
  expect(warningsIn('BW')).toContain('Di, 06.01.2026')
  expect(warningsIn('HE')).not.toContain('Feiertag')
})
