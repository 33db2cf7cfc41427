/*
 * Pins the three-way merge that keeps a colleague's writing: the body from here, the day the
 * server has now, and the day as it was known when writing began. Cases on lost answers take their
 * `before` from the outbox: putDiary keeps the first `known` and counts the bodies it was given,
 * the newest included, as tried. Each of them uses a date of its own, so nothing queued in one is
 * tried in another. The last case runs saveDay itself, with its loop of reading, merging and
 * saving.
 */
import type { BauDiarySave, BauStaffRow } from '@vandrel/shared/wire/construction'
import { expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { bauOutbox } from '../offline/bauOutbox'
import { blankDay, draftOf, saveBodyOf } from './diaryDraft'
import { mergedDay, saveDay } from './saveDay'

const crew = (name: string, count: number): BauStaffRow => ({ name, kind: 'own', count, hours: 8 })
/**
 * The version decides whether there is anything to merge: mergedDay returns the own body untouched
 * when `now` and `known` have the same one.
 */
const day = (version: number, workDone: string, staff: BauStaffRow[] = []) => ({
  ...blankDay('case', '2026-03-12'),
  ...{ version, workDone, staff },
})
const written = (workDone: string, staff: BauStaffRow[] = []): BauDiarySave =>
  saveBodyOf(draftOf(day(0, workDone, staff)), [])

// The columns are the text as known, as written here, as the server has it now, and as merged.
// Lines are weighed against the known text, so one taken out here stays out although the server
// still has it.
it.each([
  ['both wrote', '', 'Putz', 'Estrich', 'Putz\nEstrich'],
  [
    'both went on with the same text',
    'Estrich',
    'Estrich\nPutz',
    'Estrich\nFliesen',
    'Estrich\nPutz\nFliesen',
  ],
  ['only the other one wrote', 'Estrich', 'Estrich', 'Estrich EG', 'Estrich EG'],
  ['the line had arrived before', '', 'Putz', 'Putz', 'Putz'],
  ['a line was taken out here', 'Estrich\nPutz', 'Putz', 'Estrich\nPutz\nFliesen', 'Putz\nFliesen'],
])('keeps the texts of a day when %s', (_case, known, mine, now, merged) => {
  expect(mergedDay(written(mine), day(2, now), { known: day(1, known) })).toMatchObject({ workDone: merged })
  // With the version still at 1 nobody has saved in between, so the own body goes out whole, even
  // where the texts differ.
  expect(mergedDay(written(mine), day(1, now), { known: day(1, known) })).toEqual(written(mine))
})

// Weather is one line, joined with a comma and only if both sides changed it. The comparison takes
// whole parts between commas: "Sonne" is found in "Sonne, Regen", but "trocken" is not found in
// "nicht trocken".
it.each([
  ['both wrote', '', 'Sonne', 'Regen ab 10 Uhr', 'Sonne, Regen ab 10 Uhr'],
  ['only the other one wrote', '', '', 'Regen', 'Regen'],
  ['it was corrected here only', 'Regen', 'Schnee', 'Regen', 'Schnee'],
  ['this one had arrived before', '', 'Sonne', 'Sonne, Regen', 'Sonne, Regen'],
  ['one says the opposite', '', 'trocken', 'nicht trocken', 'trocken, nicht trocken'],
])('keeps the weather of a day when %s', (_case, known, mine, now, merged) => {
  const withWeather = (version: number, text: string) => ({
    ...day(version, String(version)),
    weather: text ? { text, source: 'manual' } : null,
  })
  const body = saveBodyOf(draftOf(withWeather(0, mine)), [])
  const { weather } = mergedDay(body, withWeather(2, now), { known: withWeather(1, known) })
  expect(weather?.text).toBe(merged)
})

// Süd is unchanged here and follows the other's 4; Ost is unchanged here and gone there, so it
// goes. West was 1 and became 6 here and 5 there, so both rows stay. The own rows come first, then
// what is left of the other's.
it('keeps the crews that both entered, and follows what only the other one changed', () => {
  const known = [crew('Süd', 2), crew('West', 1), crew('Ost', 1)]
  const mine = [crew('Eigenes Personal', 3), crew('Süd', 2), crew('West', 6), crew('Ost', 1)]
  const now = [crew('Eigenes Personal', 1), crew('Süd', 4), crew('West', 5)]
  const { staff } = mergedDay(written('', mine), day(2, '', now), { known: day(1, '', known) })
  expect(staff).toEqual([
    ...[crew('Eigenes Personal', 3), crew('Süd', 4), crew('West', 6)],
    ...[crew('Eigenes Personal', 1), crew('West', 5)],
  ])
})

// Each changed row is used up once it has replaced one of ours. Otherwise both Nord rows would
// turn into the one with 4 people.
it('keeps both rows of a crew that came in two parts', () => {
  const parts = [crew('Nord', 3), crew('Nord', 1)]
  const changed = [crew('Nord', 4), crew('Nord', 2)]
  const { staff } = mergedDay(written('', parts), day(2, '', changed), { known: day(1, '', parts) })
  expect(staff).toEqual(changed)
})

// Version 2 holds exactly what was tried, so the newer body replaces it. Merged as a stranger's
// text, "Estrich" would be a second author's line.
it('takes a text of this device that arrived without an answer for no colleague’s', () => {
  const outbox = bauOutbox()
  outbox.putDiary('case', '2026-03-12', written('Estrich'), day(1, ''))
  const { body, ...before } = outbox.putDiary('case', '2026-03-12', written('Estrich EG'))
  expect(mergedDay(body, day(2, 'Estrich'), before)).toEqual(body)
})

// "Estrich" and Nord with 2 people are found in version 3, so that attempt becomes the base of the
// merge. Against it, "EG" and the third person are changes from here, "Putz" and Ost the
// colleague's.
it('does so, too, when a colleague has written since', () => {
  const outbox = bauOutbox()
  outbox.putDiary('case', '2026-03-13', written('Estrich', [crew('Nord', 2)]), day(1, ''))
  const { body, ...before } = outbox.putDiary('case', '2026-03-13', written('Estrich EG', [crew('Nord', 3)]))
  const now = day(3, 'Estrich\nPutz', [crew('Nord', 2), crew('Ost', 1)])
  expect(mergedDay(body, now, before)).toMatchObject({
    workDone: 'Estrich EG\nPutz',
    staff: [crew('Nord', 3), crew('Ost', 1)],
  })
})

it('takes what a colleague has corrected in a day that arrived without an answer, and keeps it where they wrote their own', () => {
  const outbox = bauOutbox()
  const nord = crew('Nord', 2)
  const mine = { ...written('Estrich', [nord]), hindrances: 'keine' }
  outbox.putDiary('case', '2026-03-15', written('Beton'), day(1, ''))
  const { body, ...before } = outbox.putDiary('case', '2026-03-15', mine)
  // "keine" stands under hindrances on both sides each time. That alone doesn't prove that the day
  // arrived: all its texts and crews have to be found.
  const mergedWith = (workDone: string, staff: BauStaffRow[]) =>
    mergedDay(body, { ...day(3, workDone, staff), hindrances: 'keine' }, before)

  const corrected = { ...nord, hours: 7.5 }
  // The sent text is still part of "Estrich, EG" and only the hours of a named crew differ, so the
  // day counts as arrived and the correction replaces the row.
  expect(mergedWith('Estrich, EG', [corrected])).toMatchObject({
    workDone: 'Estrich, EG',
    staff: [corrected],
  })
  // "Estrich" is not there any more, so nothing proves an arrival, and both texts and both rows
  // stay.
  expect(mergedWith('Putz', [corrected])).toMatchObject({
    workDone: 'Estrich\nPutz',
    staff: [nord, corrected],
  })
  // Only hours may differ. With 3 people instead of 2 it may be another crew of the same name.
  const second = crew('Nord', 3)
  expect(mergedWith('Estrich, EG', [second]).staff).toEqual([nord, second])
})

it('keeps both crews without a name that worked the same hours, also after a lost answer', () => {
  const outbox = bauOutbox()
  const own = crew('Eigenes Personal', 2)
  const { body, ...before } = outbox.putDiary('case', '2026-03-16', written('Estrich', [own]), day(1, ''))
  // Version 2 is a single save after version 1, and its text is the colleague's. So the equal row
  // is theirs as well, and there are two crews.
  const merged = mergedDay(body, day(2, 'Fliesen', [own]), before)
  expect(merged).toMatchObject({ workDone: 'Estrich\nFliesen', staff: [own, own] })
  // Merging again must not add a third row, whether the joined day has reached the server, as
  // here, or is merged once more on this side, as in the next line.
  expect(mergedDay(body, day(3, merged.workDone, merged.staff), before).staff).toEqual([own, own])
  expect(mergedDay(merged, day(2, 'Fliesen', [own]), before).staff).toEqual([own, own])
  // With nothing tried, one equal row on each side is the same crew; two on the server remain two.
  expect(mergedDay(body, day(2, 'Estrich', [own]), { known: day(1, '') }).staff).toEqual([own])
  expect(mergedDay(body, day(2, '', [own, own]), { known: day(1, '', [own]) }).staff).toEqual([own, own])
  const shorter = { ...own, hours: 6 }
  expect(mergedDay(body, day(3, 'Estrich', [shorter]), before).staff).toEqual([own, shorter])
})

it('doubles no crew of a day that arrived without an answer, less the blank that a phone’s keyboard leaves', () => {
  const outbox = bauOutbox()
  const own = crew('Eigenes Personal', 2)
  const typed = written('Latten Südseite ', [own])
  const { body, ...before } = outbox.putDiary('case', '2026-03-17', typed, day(0, ''))
  // Version 1 is too close to the known 0 for hasGoneOnWith, so the texts have to count as equal
  // despite the trailing blank. Otherwise the unnamed crew would pass for one entered on both
  // sides and stand there twice.
  expect(mergedDay(body, day(1, 'Latten Südseite', [own]), before).staff).toEqual([own])
})

// The body looks just like version 1 again, but the server has the attempt in between. Measured
// against that attempt, 2 people are a change from here, and "Estrich" replaces "Putz" while
// "Fenster" stays.
it('loses no crew whose figures were changed, sent without an answer, and changed back', () => {
  const outbox = bauOutbox()
  const known = day(1, 'Estrich', [crew('Nord', 2)])
  outbox.putDiary('case', '2026-03-14', written('Putz', [crew('Nord', 3)]), known)
  const { body, ...before } = outbox.putDiary('case', '2026-03-14', written('Estrich', [crew('Nord', 2)]))
  const now = day(3, 'Putz\nFenster', [crew('Nord', 3), crew('Ost', 1)])
  expect(mergedDay(body, now, before)).toMatchObject({
    workDone: 'Estrich\nFenster',
    staff: [crew('Nord', 2), crew('Ost', 1)],
  })
})

it('merges again when a colleague was faster between reading and saving', async () => {
  let stored = day(1, '')
  const colleagues = ['Estrich', 'Estrich\nFenster']
  vi.spyOn(bauApi, 'diary').mockImplementation(() => Promise.resolve({ entry: stored }))
  // A colleague writes just before each of the first two saves is checked, so versions 1 and 2 are
  // both refused as outdated. The third round reads version 3, meets nobody and stores version 4.
  vi.spyOn(bauApi, 'saveDiary').mockImplementation((_site, _date, body) => {
    const faster = colleagues.shift()
    if (faster) stored = day(stored.version + 1, faster)
    if (body.version !== stored.version) return Promise.reject(new ApiError(409, 'version_conflict', '…'))
    stored = day(stored.version + 1, body.workDone)
    return Promise.resolve({ entry: stored, created: false })
  })
  const { isMerged } = await saveDay('case', '2026-03-12', written('Putz'), { known: day(1, '') })
  expect([stored.workDone, isMerged]).toEqual(['Putz\nEstrich\nFenster', true])
})
