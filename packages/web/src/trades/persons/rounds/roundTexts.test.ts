/*
 * Checks the edges of the school year and the sentences about mails and dates taken over, where a
 * part without content has to drop out.
 */
import { expect, it } from 'vitest'
import { recipientsText, schoolYearOf, takenOverText } from './roundTexts'

// The year turns on 1 July, not on 1 August: 2026-06-30 still starts in 2025, 2026-07-01 already
// in 2026.
it.each([
  ['2026-06-30', '2025-08-01', '2026-07-31'],
  ['2026-07-01', '2026-08-01', '2027-07-31'],
  ['2026-12-31', '2026-08-01', '2027-07-31'],
])('on %s plans the school year from %s to %s', (day, from, to) => {
  expect(schoolYearOf(day)).toEqual({ from, to })
})

it('tells which parents need a letter on paper', () => {
  const preview = { recipients: 3, children: 2, withoutEmail: [], subject: '', sample: '' }
  expect(recipientsText(preview)).toBe('3 Mails an Eltern von 2 Kindern.')
  expect(recipientsText({ ...preview, withoutEmail: ['Mia', 'Tom'] })).toBe(
    '3 Mails an Eltern von 2 Kindern. Ohne Mail: Mia, Tom – bitte auf Papier.',
  )
})

// With nothing new, the 7 known dates go unnumbered.
it.each([
  [5, 0, '5 Termine übernommen.'],
  [5, 2, '5 Termine übernommen, 2 gab es schon.'],
  [0, 7, 'Alle Termine stehen schon in den Fristen.'],
])('tells of %i new and %i known dates', (created, skipped, text) => {
  expect(takenOverText({ items: [], created, skipped })).toBe(text)
})
