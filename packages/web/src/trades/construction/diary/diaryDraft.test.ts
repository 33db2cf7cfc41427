/*
 * Follows a diary day into the form and back: draftOf fills a draft from an entry, saveBodyOf
 * turns the draft into the body to save, and addDictated and withSaved lay further input over what
 * is there. The cases share `entry`, which stays unchanged because draftOf builds new rows and
 * addDictated writes only to the draft it is given.
 */
import type { BauDiaryEntry, BauDictationFields } from '@vandrel/shared/wire/construction'
import { expect, it } from 'vitest'
import {
  addDictated,
  blankDay,
  draftOf,
  hoursTogether,
  newStaffDraft,
  saveBodyOf,
  withSaved,
} from './diaryDraft'

const measured = { text: 'Regen', source: 'station', tempMin: 3.4, tempMax: 8.6 }
const entry: BauDiaryEntry = {
  ...blankDay('case', '2026-03-12'),
  weather: measured,
  staff: [{ name: 'lindenbau', kind: 'sub', count: 2, hours: 7.5 }],
  workDone: 'Estrich',
}
const dictated: BauDictationFields = {
  staff: [],
  workDone: '',
  deliveries: '',
  hindrances: '',
  notes: '',
  weatherText: '',
  via: 'ai',
}

// Unreadable figures are replaced, not refused: 0 and "viele" both end as 1 person, "lang" as null
// hours. Only a name that is blank once trimmed drops the row.
it.each([
  ['the name is empty', { name: ' ' }, undefined],
  ['nobody is counted', { count: 0 }, { count: 1 }],
  ['the count is no number', { count: 'viele' }, { count: 1 }],
  ['hours are typed with a comma', { hours: '7,5' }, { hours: 7.5 }],
  ['hours are typed with their unit', { hours: '8,5 Std.' }, { hours: 8.5 }],
  ['hours are no number', { hours: 'lang' }, { hours: null }],
])('saves a crew when %s', (_case, typed, saved) => {
  const row = { ...newStaffDraft({ name: 'Nord', kind: 'own', count: 3, hours: 8 }), ...typed }
  const { staff } = saveBodyOf({ ...draftOf(entry), staff: [row] }, [])
  expect(staff).toEqual(saved ? [expect.objectContaining({ name: 'Nord', ...saved })] : [])
})

// 3 × 7.5 + 1 × 8 makes 30.5. Without hours on a row of several people there is no sum, and "lang"
// leaves NaN or 0, which `|| null` turns into null.
it.each([
  [[['3', '24']], 72],
  [
    [
      ['3', '7,5'],
      ['1', '8'],
    ],
    30.5,
  ],
  [
    [
      ['1', '8'],
      ['1', '6'],
    ],
    null,
  ],
  [[['3', '']], null],
  [[['3', 'lang']], null],
])('adds up the hours of crews %j to %s where several people share a row', (crews, sum) => {
  const row = newStaffDraft({ name: 'Nord', kind: 'own', count: 1, hours: null })
  expect(hoursTogether(crews.map(([count = '', hours = '']) => ({ ...row, count, hours })))).toBe(sum)
})

// 3.4 and 8.6 stay with the weather only while the text is exactly what weatherText makes of them;
// any other wording becomes a manual entry.
it.each([
  ['Regen, 3–9 °C', measured],
  ['Regen, später Schnee', { text: 'Regen, später Schnee', source: 'manual' }],
  ['  ', undefined],
])('sends the weather "%s" with what is known of it', (weatherText, weather) => {
  const body = saveBodyOf({ ...draftOf(entry), weatherText }, [])
  // `in` tells a key that was left out from one that is set to undefined.
  expect([body.weather, 'weather' in body]).toEqual([weather, weather !== undefined])
})

// Names match without regard to case, so "Lindenbau" replaces "lindenbau" and brings its count of
// 4. Its null hours become an empty field, which falls back to the 7,5 already there.
it('adds a dictation: a known crew anew but for what was not said, texts on a line of their own, weather only where none is', () => {
  const draft = draftOf(entry)
  const again = { name: 'Lindenbau', kind: 'sub' as const, count: 4, hours: null }
  addDictated(draft, { ...dictated, staff: [again], workDone: 'Putz', notes: 'Besuch', weatherText: 'Sonne' })
  expect(saveBodyOf(draft, [])).toMatchObject({
    staff: [{ ...again, hours: 7.5 }],
    workDone: 'Estrich\nPutz',
    notes: 'Besuch',
    weather: measured,
  })
})

// An empty text or staff list in the body counts as an answer and wins; only a missing key falls
// back to the entry. clientId and dictation don't get into the result.
it('lays a waiting day over the known one, whose weather stays when it has none', () => {
  const { weather: _weather, ...waiting } = saveBodyOf({ ...draftOf(entry), workDone: '' }, ['photo'])
  expect(withSaved(entry, { ...waiting, staff: [], clientId: 'id' })).toEqual({
    ...entry,
    staff: [],
    workDone: '',
    photoIds: ['photo'],
  })
})
