/*
 * Checks the functions behind the form of a new entry without mounting anything: what a filled
 * form sends, whether it promises a deadline, what stays in it afterwards, how absences add up and
 * which steps an application may take.
 */
import { todayIso } from '@vandrel/shared'
import type { NewRecordEntry, RecordEntry } from '@vandrel/shared/wire/persons'
import { expect, it } from 'vitest'
import { clearEntry, entryOfForm, hasDeadline, newEntryForm, titleHint, type EntryForm } from './entryForm'
import { absenceDays, nextSteps } from './entryTexts'

// Each row gives what is typed over a new form and what the entry must contain at least. Amounts
// are read the German way: the comma in `12,50 €` marks decimals, the point in `1.250` thousands.
it.each<[string, Partial<EntryForm>, Partial<NewRecordEntry>]>([
  ['a proof without an end leaves it to the server', { kind: 'nachweis' }, { data: { art: 'erste_hilfe' } }],
  ['a proof with one', { kind: 'nachweis', until: '2027-01-31' }, { validUntil: '2027-01-31' }],
  ['a prescription without an end', { kind: 'verordnung' }, { validUntil: null }],
  ['an absence', { kind: 'fehlzeit' }, { validUntil: null, status: 'entschuldigt' }],
  ['an amount with decimals', { kind: 'zahlung', amount: '12,50 €' }, { amount: 12.5, status: 'soll' }],
  ['an amount of thousands', { kind: 'zahlung', amount: '1.250' }, { amount: 1250 }],
  ['no amount as zero', { kind: 'zahlung' }, { amount: 0 }],
])('sends %s', (_case, typed, sent) => {
  const { kind = 'notiz' } = typed
  const entry = entryOfForm({ ...newEntryForm(kind), date: '2026-03-12', ...typed })
  expect(entry).toMatchObject({ kind, date: '2026-03-12', ...sent })
  // `toMatchObject` lets surplus keys pass, so the key is checked apart: a proof without an end
  // must lack `validUntil`, while a prescription sends it as null.
  expect('validUntil' in entry).toBe('validUntil' in sent || kind === 'fehlzeit')
})

// `erste_hilfe` has a deadline even with no end typed, `masernschutz` has none. An `until` left in
// the form counts for nothing in a note.
it.each<[boolean, Partial<EntryForm>]>([
  [true, { kind: 'verordnung', until: '2027-01-31' }],
  [false, { kind: 'verordnung' }],
  [true, { kind: 'nachweis', proof: 'erste_hilfe' }],
  [false, { kind: 'nachweis', proof: 'masernschutz' }],
  [true, { kind: 'antrag', state: 'gestellt' }],
  [false, { kind: 'antrag', state: 'erledigt' }],
  [false, { kind: 'notiz', until: '2027-01-31' }],
])('promises a deadline (%j) only for what has one: %j', (expected, typed) => {
  expect(hasDeadline({ ...newEntryForm('notiz'), ...typed })).toBe(expected)
})

it('says as what a certificate counts once its title may name another', () => {
  const form = newEntryForm('nachweis')
  expect(titleHint(form)).toBeUndefined()
  expect(titleHint({ ...form, title: 'Führungszeugnis' })).toContain('„Erste-Hilfe-Fortbildung“')
})

it('leaves a begun observation out of an absence that is entered first, and keeps it', () => {
  const begun = { title: 'Abschied', note: 'Weint kurz' }
  const form = { ...newEntryForm('fehlzeit'), ...begun }
  expect(entryOfForm(form)).toMatchObject({ title: undefined, note: undefined })
  expect(clearEntry(form)).toMatchObject(begun)
})

it.each([
  ['nachweis', false],
  ['fehlzeit', false],
  ['beobachtung', true],
] as const)('after a %s of another day, the next entry begins with that day: %j', (kind, isKept) => {
  const { date } = clearEntry({ ...newEntryForm(kind), date: '2020-03-12' })
  expect(date).toBe(isKept ? '2020-03-12' : todayIso())
})

it('books no payment whose amount can’t be read', () => {
  const form = { ...newEntryForm('zahlung'), amount: 'zwölf' }
  // An empty amount is sent as 0, but an unreadable one throws, so it can't slip through as 0.
  expect(() => entryOfForm(form)).toThrow('„zwölf“ ist kein Betrag')
})

// Both ends count, and no end means one day: 1 to 3 March makes 3, the 29th adds 1. The row from
// 28 to 30 March crosses the change to summer time and still gives 3. In the last row 30 December
// is in both absences but counts once.
it.each([
  [[['2026-03-02', null]], 1],
  [
    [
      ['2026-03-01', '2026-03-03'],
      ['2026-03-29', '2026-03-29'],
    ],
    4,
  ],
  [[['2026-03-28', '2026-03-30']], 3],
  [
    [
      ['2026-12-30', '2026-12-30'],
      ['2026-12-30', '2027-01-01'],
    ],
    3,
  ],
] as [[string, string | null][], number][])('counts the days of the absences %j', (absences, days) => {
  const entries = absences.map(([date, validUntil]) => ({ kind: 'fehlzeit' as const, date, validUntil }))
  // The added note must not count: in the first row it would turn 1 into 2.
  expect(absenceDays([...entries, { kind: 'notiz', date: '2026-03-01', validUntil: null }])).toBe(days)
})

// The order of the steps is checked too. After `bescheid` another `bescheid` may follow.
it.each([
  ['gestellt', ['begutachtung', 'bescheid', 'erledigt']],
  ['begutachtung', ['bescheid', 'erledigt']],
  ['bescheid', ['widerspruch', 'bescheid', 'erledigt']],
  ['widerspruch', ['erledigt']],
  ['erledigt', []],
])('offers what may follow "%s"', (status, next) => {
  const entry: Pick<RecordEntry, 'kind' | 'status'> = { kind: 'antrag', status }
  expect(nextSteps(entry).map(({ to }) => to)).toEqual(next)
})
