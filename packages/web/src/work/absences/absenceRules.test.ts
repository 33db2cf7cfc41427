/*
 * Checks the wording and rules of absences as plain functions, without mounting a component:
 * labels, sick days, requests, leave accounts, the firm's policy and the notice about lapsing
 * leave. Days go in as ISO texts, and today is passed along where it counts, so the results don't
 * depend on the date of the run. The fixtures bring defaults, and a case overrides the fields it
 * is about.
 */
import { ABSENCE_POLICY_DEFAULTS, lapsingLeave } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { absenceOf, absenceProfileOf, balanceOf } from '@/testing/absences'
import { absenceBarLabel, absenceRangeLabel, formatDays, untilText } from './absenceTexts'
import { balancesCsv, balancesHtml } from './balances/balanceTexts'
import {
  balanceChanges,
  balanceToForm,
  fillNoticeTemplate,
  otherWeekText,
  profileLine,
  profileToForm,
  toggleWeekday,
} from './rules/profileForm'
import { rulesOf, rulesProblems, rulesToForm } from './rules/rulesForm'
import { cancelWords, lastSickDay } from './sheets/absenceDetail'
import { emptyRequestForm, planOf } from './sheets/absenceRequest'
import { emptySickForm, lastDayOf, resolveQuickStart } from './sheets/sickReport'

it('writes days and stretches of days', () => {
  // At most two decimals are kept and closing zeros fall away, so 2.999 is written as 3.
  expect([12, 2.5, 0.25, 1.333, 2.999, -1.5].map(formatDays)).toEqual([
    '12',
    '2,5',
    '0,25',
    '1,33',
    '3',
    '-1,5',
  ])
  // The last argument is the year that goes without saying: December 2026 is written without it,
  // January 2027 with it.
  expect(absenceRangeLabel('2026-12-28', '2027-01-04', 2026)).toBe('28.12.–04.01.2027')
  expect(
    absenceBarLabel(absenceOf({ kind: 'neu' as never, start: '2001-03-02', openEnded: true }), 'Jo'),
  ).toBe('Jo: Abwesend, ab 02.03.2001, Ende offen')
  // 2 March 2026 is a Monday. The Sunday after it can go by its weekday, but the 9th is a Monday
  // again and needs its date. An end on the same day adds nothing.
  expect(
    [null, '2026-03-02', '2026-03-08', '2026-03-09'].map((until) => untilText(until, '2026-03-02')),
  ).toEqual(['', '', ' bis So', ' bis 09.03.'])
})

// 6 March 2026 is itself a Friday, so "friday" means that very day; from Saturday on it means the
// next one. An end before the start and an unknown choice both give null.
it.each([
  ['friday', '2026-03-06', null, '2026-03-06'],
  ['friday', '2026-03-07', null, '2026-03-13'],
  ['tomorrow', '2026-12-31', null, '2027-01-01'],
  ['date', '2026-03-06', '2026-03-05', null],
  ['unknown', '2026-03-06', '2026-03-09', null],
] as const)('sick until "%s" from %s', (choice, start, chosen, end) =>
  expect(resolveQuickStart(choice, start, chosen)).toBe(end),
)

// Today is Wednesday, 4 March, in these rows. "friday" counts from today and not from the start in
// February, a start after today pulls the end along to the 5th, and a chosen date stands even if
// it has passed.
it.each([
  ['today', '2026-03-02', '2026-03-04'],
  ['friday', '2026-02-27', '2026-03-06'],
  ['today', '2026-03-05', '2026-03-05'],
  ['date', '2026-03-02', '2026-03-03'],
] as const)('takes "%s" from today on for a sickness since %s', (choice, start, end) =>
  expect(lastDayOf(choice, { ...emptySickForm(start), lastDay: '2026-03-03' }, '2026-03-04')).toBe(end),
)

it('ends a sickness yesterday, but not before it began', () => {
  expect(
    ['2026-03-01', '2026-03-05'].map((start) => lastSickDay(absenceOf({ start }), '2026-03-05')),
  ).toEqual(['2026-03-04', '2026-03-05'])
})

it('asks for a half last day only in a longer range, and for nothing without days', () => {
  const form = { ...emptyRequestForm('2026-03-02', null), endHalf: true }
  // The range is a single day, so the ticked half last day is left out of the plan.
  expect(planOf(form)).toEqual({ kind: 'vacation', from: '2026-03-02', to: '2026-03-02' })
  expect(planOf({ ...form, end: '2026-03-04', choice: 'other' })).toMatchObject({
    kind: 'special',
    endHalf: true,
  })
  // An end before the start gives no plan, and neither does a missing start.
  expect([planOf({ ...form, end: '2026-03-01' }), planOf({ ...form, start: null })]).toEqual([null, null])
})

it('writes the leave list for a spreadsheet', () => {
  const balances = [balanceOf({ name: 'Jo "B"; Co', adjustmentDays: -1 }), balanceOf({ name: '=1+1, ja' })]
  expect(balancesHtml(balances)).toContain(`</tr><tr><td>Jo &quot;B&quot;; Co</td><td>2026</td><td>30</td>`)
  // A name with the separator or quotes in it is quoted, with its inner quotes doubled. A leading
  // "=" gets an apostrophe, so that a spreadsheet shows the name instead of reckoning it as a
  // formula; the comma needs no quoting, as semicolons part the fields.
  expect(balancesCsv(balances).split('\r\n').slice(1)).toEqual([
    '"Jo ""B""; Co";2026;30;2;31.03.2026;offen;-1;4;12,5;0;0;15,5',
    "'=1+1, ja;2026;30;2;31.03.2026;offen;0;4;12,5;0;0;15,5",
  ])
})

it('reads a profile and a leave account as they are typed', () => {
  // Day 0 is sorted behind the others, and the last day that is left can't be switched off.
  expect([toggleWeekday([0, 3], 1), toggleWeekday([3], 3)]).toEqual([[1, 3, 0], [3]])
  // The text counts the days, whichever they are: Saturday in place of Friday still makes five.
  expect(profileLine(absenceProfileOf({ weekdays: [1, 2, 3, 4, 6] }))).toBe('30 Tage · 5 Tage/Woche · Bayern')
  const form = balanceToForm(balanceOf())
  // An adjustment may be negative, but a carry-over below zero becomes 0.
  expect(balanceChanges({ ...form, carryoverDays: '-3', adjustmentDays: '-1,5' })).toMatchObject({
    carryoverDays: 0,
    adjustmentDays: -1.5,
  })
  expect(balanceChanges({ ...form, carryoverDays: 'drei' })).toMatchObject({
    carryoverDays: 0,
    contractClause: null,
  })
})

it.each([
  ['2026-12-28', 'approved', 1],
  ['2026-12-31', 'approved', 0],
  ['2026-12-28', 'requested', 0],
] as const)(
  'warns of the days taken when an absence from %s on is cancelled: %s',
  (start, status, warnings) => {
    // Today is 31 December. Only an approved absence that began before today has days already
    // taken; one that starts today, or is merely requested, needs no warning.
    const { question } = cancelWords(absenceOf({ start, status }), '2026-12-31')
    expect(question.details).toHaveLength(warnings)
  },
)

it.each([
  ['without a carry-over', null, 0, '2026-01-05', '2026: 32,5 bis 31.03.2027'],
  ['while the carry-over holds, only that', '2026-03-31', 2.5, '2026-03-31', '2025: 2,5 bis 31.03.2026'],
  ['once the carry-over is used', '2026-03-31', 0, '2026-02-01', '2026: 32,5 bis 31.03.2027'],
  ['once it has lapsed', '2026-03-31', 2.5, '2026-12-27', '2026: 32,5 bis 31.03.2027'],
])('asks to take the leave that lapses next: %s', (_, carryoverExpires, carryoverLeft, today, text) => {
  // The carry-over belongs to the year before, so its notice names 2025, and it still holds on its
  // last day. Where it is missing, used up or lapsed, the rest of 2026 is meant, which runs until
  // 31 March 2027.
  const leave = lapsingLeave({ year: 2026, remaining: 32.5, carryoverExpires, carryoverLeft }, today)
  expect(fillNoticeTemplate('{jahr}: {rest} bis {frist}', leave)).toBe(text)
})

it.each([
  [{ leaveDays: '' }, {}],
  [{ leaveDays: 'viel' }, { leaveDays: 'Bitte eine Zahl zwischen 0 und 366.' }],
  [{ warnAt: '2,5' }, { warnAt: 'Mindestens 1.' }],
  [{ retentionYears: '11' }, { retentionYears: '1 bis 10 Jahre.' }],
])('checks the rules %o', (typed, problems) => {
  // Each typed text replaces one field of the default form and goes through rulesOf before it is
  // checked. An empty number of leave days raises no problem, while a warning at 2,5 does.
  expect(rulesProblems(rulesOf({ ...rulesToForm(ABSENCE_POLICY_DEFAULTS), ...typed }))).toEqual(problems)
})

it.each([
  ['goes to three days a week', 28, {}, /Bei 3 entspricht das 16,8 Tagen/],
  ['has new ones for them', 28, { annualDays: '17' }, null],
  ['works as before', 28, { weekdays: [1, 2, 3, 4, 5] }, null],
  ['has those of the firm, which are converted', null, {}, null],
])('says what somebody’s own days of leave come to who %s', (_case, annualDays, changes, text) => {
  const profile = absenceProfileOf({ annualDays })
  // `changes` is spread last, so a case can undo the three-day week set before it. 28 days over
  // five days a week come to 28 / 5 × 3 = 16,8; nothing is said when new days are typed, the week
  // stays the same or the person has no days of their own.
  const said = otherWeekText(profile, { ...profileToForm(profile), weekdays: [1, 2, 3], ...changes })
  if (text) expect(said).toMatch(text)
  else expect(said).toBeNull()
})
