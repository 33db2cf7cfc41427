/*
 * Checks the texts and groups of the deadline book, and the shared rules about who may take which
 * step. The tests give today as a fixed day, so they don't depend on the clock. entry builds a
 * deadline that is checked and has no rule or Vorfrist unless a test says otherwise.
 */
import { legalDeadlineActions, weekdayDateText, type DeadlineViewer } from '@vandrel/shared'
import type { LegalDeadline } from '@vandrel/shared/wire/law'
import { describe, expect, it } from 'vitest'
import { legalItemOf } from '@/testing/legalDeadlines'
import { deadlineBuckets, relativeDayText, ruleGroups } from './deadlineTexts'

/**
 * With null the item has no legal part at all, while the default {} gives a legal one.
 */
const entry = (title: string, dueDate: string, legal: Partial<LegalDeadline> | null = {}) =>
  legalItemOf(legal && { ruleId: null, state: 'geprueft', preDueDate: null, ...legal }, {
    deadline: { id: title, title, dueDate, status: 'open' },
  })

it('groups the deadline book by urgency, Notfristen first', () => {
  // Out of order, so that the test also proves the sorting; 19 and 20 March lie on either side of
  // the 7 days that count as this week.
  const items = [
    entry('in 8 Tagen', '2026-03-20'),
    entry('in 7 Tagen', '2026-03-19'),
    entry('Vorfrist heute', '2026-03-16', { preDueDate: '2026-03-12' }),
    entry('Äußerung', '2026-03-12'),
    entry('Antrag', '2026-03-12'),
    entry('Zustimmung', '2026-03-12', { notfrist: true }),
    entry('gestern', '2026-03-11'),
    entry('gestern erledigt', '2026-03-11', { state: 'erledigt' }),
    entry('ohne Rechtliches', '2026-04-30', null),
  ]
  // Zustimmung would come last today by its title and leads because it is a Notfrist.
  const groups = deadlineBuckets(items, '2026-03-12')
  expect(
    groups.map(({ key, items: found }) => [key, ...found.map(({ deadline }) => deadline.title)]),
  ).toEqual([
    ['ueberfaellig', 'gestern'],
    ['heute', 'Zustimmung', 'Antrag', 'Äußerung'],
    ['vorfrist', 'Vorfrist heute'],
    ['woche', 'in 7 Tagen'],
    ['spaeter', 'in 8 Tagen', 'ohne Rechtliches'],
    ['abgeschlossen', 'gestern erledigt'],
  ])
})

describe('who may do what', () => {
  // The base viewer writes but is no lawyer, in a firm with the four-eyes rule; a case changes
  // just what it is about.
  const petra: DeadlineViewer = { userId: 'petra', canWrite: true, isLawyer: false, fourEyes: true }
  const entered = { state: 'eingetragen' } as const

  it.each<[string, Partial<LegalDeadline> | null, Partial<DeadlineViewer>, string]>([
    ['who entered it finishes, but never checks it', entered, {}, 'erledigen verlaengern'],
    ['a colleague checks it', entered, { userId: 'ines' }, 'pruefen erledigen verlaengern'],
    ['alone in the firm, one checks oneself', entered, { fourEyes: false }, 'pruefen erledigen verlaengern'],
    [
      'two unknown people are not the same',
      { ...entered, enteredBy: null },
      { userId: null },
      'pruefen erledigen verlaengern',
    ],
    ['a Notfrist is never extended', { notfrist: true }, {}, 'erledigen'],
    ['nor is a rule that the law fixes', { ruleId: 'vwgo_klage' }, {}, 'erledigen'],
    ['the grounds of an appeal are', { ruleId: 'berufung_begruendung' }, {}, 'erledigen verlaengern'],
    [
      'a lawyer strikes out a proposal',
      { state: 'vorgeschlagen' },
      { isLawyer: true },
      'bestaetigen streichen',
    ],
    ['and opens it again', { state: 'gestrichen' }, { isLawyer: true }, 'wiederoeffnen'],
    ['others don’t', { state: 'gestrichen' }, {}, ''],
    ['who only reads does nothing', entered, { canWrite: false }, ''],
    ['a plain deadline has no such steps', null, { isLawyer: true }, ''],
  ])('%s', (_case, legal, viewer, actions) => {
    // Legal cases that name no state get geprueft from entry, so pruefen doesn't appear among
    // their steps.
    const item = entry('Frist', '2026-03-12', legal)
    // The joined text also fixes the order of the steps.
    expect(legalDeadlineActions(item, { ...petra, ...viewer }).join(' ')).toBe(actions)
  })
})

it.each([
  ['2025-02-03T10:00', 'Mo, 03.02.2025'],
  ['03.02.2025', '–'],
  ['2025-02-30', '–'],
  [null, '–'],
])('writes the day %s as %s', (day, text) => {
  expect(weekdayDateText(day)).toBe(text)
})

it.each([
  ['2026-03-12', 'heute'],
  ['2026-03-13', 'morgen'],
  ['2026-03-30', 'in 18 Tagen'],
  ['2026-03-11', 'seit gestern'],
  ['2026-03-10', 'seit 2 Tagen'],
])('tells how far %s is', (day, text) => {
  expect(relativeDayText(day, '2026-03-12')).toBe(text)
})

it('offers every rule once, by area of law', () => {
  // A new rule in PROCEDURAL_DEADLINES changes these counts, here 14 in all.
  expect(ruleGroups().map(({ rules }) => rules.length)).toEqual([9, 3, 2])
})
